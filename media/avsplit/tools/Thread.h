#pragma once

#include <atomic>
#include <system_error>
#include <thread>

namespace Norvale::Avsplit {

// A thread that runs InsideThreadProc once. The derived class makes its body end and calls
// CloseThread before anything that the body uses goes away.
class CSPThread {
  public:
    virtual ~CSPThread() { CloseThread(); }
    virtual int InsideThreadProc() = 0;

    bool BeginThread() {
        if (m_thread.joinable()) return false;
        m_running = true;
        try {
            m_thread = std::thread([this] { InsideThreadProc(); });
        } catch (const std::system_error&) {
            m_running = false;
        }
        return m_running;
    }
    // Waits for the body to return.
    int CloseThread() {
        m_running = false;
        if (m_thread.joinable()) m_thread.join();
        return 0;
    }
    // Between BeginThread and CloseThread.
    bool IsRuning() const { return m_running; }
    bool IsOwnThread() const { return m_thread.get_id() == std::this_thread::get_id(); }

  private:
    std::thread m_thread;
    std::atomic<bool> m_running = false;
};

}  // namespace Norvale::Avsplit
