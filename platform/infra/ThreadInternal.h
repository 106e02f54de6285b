#pragma once

#include <condition_variable>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

#include "platform/infra/Singleton.h"
#include "platform/infra/Thread.h"

namespace Norvale::Infra {

// The record behind a CThread. The body's last access to it is letting go of the mutex under
// which it clears `running`; whoever saw that may free the record.
class ThreadInternal {
  public:
    ThreadInternal(CThread& threadOwner, const char* threadName, int threadPriority,
                   int threadPolicy, int threadStackSize)
        : owner(threadOwner),
          priority(threadPriority),
          policy(threadPolicy),
          stackSize(threadStackSize) {
        setName(threadName);
    }

    void setName(const char* text);
    std::string copyName();
    void setDeadline(uint64_t ms);
    bool isTimeout();

    CThread& owner;
    const int priority;
    const int policy;
    const int stackSize;

    std::mutex mutex;  // guards all below
    std::condition_variable bodyLeft;
    std::string name;
    int tid = -1;
    bool running = false;    // a body executes or is about to
    bool looping = false;    // it is asked to go on
    bool destroyed = false;  // destroyThread was called since the last start
    uint64_t deadline = 0;   // on the millisecond clock; 0 is none
};

// The records of all running bodies. Lock order: this one before a record's.
class ThreadManagerInternal {
  public:
    static ThreadManagerInternal* instance();

    void addThread(ThreadInternal& thread);
    void removeThread(ThreadInternal& thread);

    // Calls `visit(thread)` for each, newest first, until it returns true; tells whether it did.
    template <class Visit>
    bool visitThreads(Visit visit) {
        std::lock_guard lock(m_mutex);
        for (auto thread = m_threads.rbegin(); thread != m_threads.rend(); ++thread)
            if (visit(**thread)) return true;
        return false;
    }

    std::atomic<int> mainThread{-1};

  private:
    friend Singleton<ThreadManagerInternal>;
    ThreadManagerInternal();

    std::mutex m_mutex;
    std::vector<ThreadInternal*> m_threads;  // oldest first
};

}  // namespace Norvale::Infra
