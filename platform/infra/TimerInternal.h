#pragma once

#include <map>
#include <memory>
#include <vector>

#include "platform/infra/Mutex.h"
#include "platform/infra/Semaphore.h"
#include "platform/infra/Singleton.h"
#include "platform/infra/Thread.h"
#include "platform/infra/Timer.h"

namespace Norvale::Infra {

class CTimerThread;
class TimerInternal;

// Guards every timer's record, the schedule and the pool. Callbacks run without it. It lives
// for ever, since timers are destroyed at exit too.
CRecursiveMutex& timerMutex();

using TimerSchedule = std::multimap<uint64_t, TimerInternal*>;  // by the time of the next call

// The record behind a CTimer. Times are in ms of the scheduler's clock.
class TimerInternal {
  public:
    char name[32] = "";
    CTimer::Proc proc;
    unsigned long param = 0;
    uint64_t nextTime = 0;
    uint64_t callTime = 0;  // when the running callback was dispatched
    uint64_t period = 0;    // 0: one call only
    unsigned timeout = 0;
    uint64_t usedTime = 0;  // microseconds in callbacks while `statistics` was set
    bool statistics = false;
    bool called = false;
    bool started = false;  // in the schedule, at `position`
    TimerSchedule::iterator position;
    CTimerThread* thread = nullptr;  // runs this timer's callback now
};

// The scheduler: every 10 ms it hands the timers that are due to pooled threads. Its operations
// on timers need timerMutex.
class TimerManagerInternal : public CThread {
  public:
    static TimerManagerInternal* instance();

    // Starts the scheduler's thread if the system refused that before.
    bool ensureRunning();
    uint64_t now() const { return m_now; }
    void addTimer(TimerInternal& timer);
    void removeTimer(TimerInternal& timer);
    // Makes the timer's call. False when its last one still runs: then this one is skipped.
    bool run(TimerInternal& timer);

    // Takes back a thread that has done its callback.
    void putTimerThread(std::unique_ptr<CTimerThread> pThread);
    void limitIdlePooled(int limit);
    void dumpTimers();

    void threadProc() override;

  private:
    friend Singleton<TimerManagerInternal>;
    TimerManagerInternal();
    void stopAtExit();

    std::unique_ptr<CTimerThread> getTimerThread();  // null when the system refuses a new one

    uint64_t m_now = 0;    // read at every tick
    bool m_ended = false;  // the process exits
    TimerSchedule m_timers;
    std::vector<std::unique_ptr<CTimerThread>> m_idle;  // last used last
    size_t m_idleLimit = SIZE_MAX;
};

// Runs callbacks, one after the other. Owned by the pool while it is idle and by itself while it
// runs one.
class CTimerThread : public CThread {
  public:
    CTimerThread() : CThread("[Pooled]") {}
    ~CTimerThread() override;

    void call(TimerInternal& timer);
    void threadProc() override;

  private:
    CSemaphore m_start;  // posted for a call, or to end
    bool m_cancelled = false;
    CTimer::Proc m_proc;
    unsigned long m_param = 0;
    TimerInternal* m_timer = nullptr;
};

}  // namespace Norvale::Infra
