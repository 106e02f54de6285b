#pragma once

#include <cerrno>

namespace Norvale::Infra {

// Leaves the system's error number as it was found: for what runs between a failed call and the
// caller's look at the number, such as logging and signal handlers.
class KeepErrno {
  public:
    KeepErrno() = default;
    ~KeepErrno() { errno = m_errno; }
    KeepErrno(const KeepErrno&) = delete;
    KeepErrno& operator=(const KeepErrno&) = delete;

  private:
    const int m_errno = errno;
};

}  // namespace Norvale::Infra
