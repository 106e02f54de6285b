#pragma once

namespace Norvale::NetFramework {

class CSockAddr;

// Owns one socket descriptor and its blocking mode. Results are 0 or -1.
class CSock {
  public:
    CSock() = default;
    CSock(int fd, unsigned type) : m_fd(fd), m_type(type) {}
    virtual ~CSock();
    CSock(const CSock&) = delete;
    CSock& operator=(const CSock&) = delete;

    int GetType() const { return m_type; }
    int GetHandle() const { return m_fd; }
    bool IsValid() const { return m_fd >= 0; }

    int Attach(int fd);  // only when none is held
    int Detach();        // the descriptor, not closed
    int Close();

    bool GetBlockOpt() const { return m_block; }
    void SetBlockOpt(bool block);

    int GetRemoteAddr(CSockAddr* out) const;
    int GetLocalAddr(CSockAddr* out) const;

  protected:
    int set_block_opt();

    int m_fd = -1;
    int m_type = 6;
    bool m_block = false;
};

}  // namespace Norvale::NetFramework
