#pragma once

#include <pthread.h>

#include <cstdint>

namespace Norvale::Infra {

// One pointer-sized word per thread, 0 in a thread that has not set it. For words that belong
// to an object; what belongs to the process is a thread_local variable.
class CThreadSpecific {
  public:
    CThreadSpecific();
    ~CThreadSpecific();
    CThreadSpecific(const CThreadSpecific&) = delete;
    CThreadSpecific& operator=(const CThreadSpecific&) = delete;

    // False when the system had no key left; both operations fail then.
    bool valid() const { return m_valid; }
    bool getValue(intptr_t& value) const;
    bool setValue(intptr_t value);

  private:
    pthread_key_t m_key{};
    bool m_valid;
};

}  // namespace Norvale::Infra
