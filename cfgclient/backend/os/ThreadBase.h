#pragma once

#include <atomic>
#include <mutex>

#include "cfgclient/backend/os/AxThread.h"

// An object with a thread of its own that calls `run` again and again. Every class that
// implements `run` calls Stop in its own destructor, before its members go.
class ThreadBase {
  public:
    explicit ThreadBase(unsigned stackSize = 0) : m_stackSize(stackSize) {}
    virtual ~ThreadBase();
    ThreadBase(const ThreadBase&) = delete;
    ThreadBase& operator=(const ThreadBase&) = delete;

    // True when the thread runs, also when it did before.
    virtual bool Start();
    // Ends the thread after its current `run` and waits for that. From the thread itself:
    // false, and no wait.
    virtual bool Stop();

  protected:
    // A negative result ends the thread.
    virtual int run() = 0;
    // Called by Stop, to end a wait inside `run`.
    virtual void wake() {}
    bool isRunning() const { return m_state == kRunning; }

  private:
    enum State { kIdle, kRunning, kStopping };

    static unsigned ThreadProc(void* object);

    const unsigned m_stackSize;
    std::atomic<State> m_state{kIdle};
    std::atomic<unsigned> m_threadId{0};
    std::mutex m_lock;  // held while the thread is created or joined
    AX_ThreadHandle m_handle = nullptr;
};
