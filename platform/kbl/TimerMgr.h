#pragma once

#include <memory>

namespace kbl {

// Called periodically by DTimerMgr, on its thread.
class DTimerHandler {
  public:
    virtual void OnTimeout() = 0;

  protected:
    ~DTimerHandler() = default;
};

// Periodic calls of handlers, all on one thread.
class DTimerMgr {
  public:
    DTimerMgr();
    ~DTimerMgr();  // stops every timer

    // Calls the handler every `seconds` until Stop. The handler must outlive that.
    int Start(DTimerHandler* handler, int seconds);
    // Waits for a call that is running, unless it is this thread's own.
    void Stop(DTimerHandler* handler);

  private:
    class Impl;
    std::unique_ptr<Impl> m_impl;
};

}  // namespace kbl
