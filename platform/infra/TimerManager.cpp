#include "platform/infra/TimerManager.h"

#include <string>

#include "platform/infra/Assert.h"
#include "platform/infra/Log.h"
#include "platform/infra/Time.h"
#include "platform/infra/TimerInternal.h"

namespace Norvale::Infra {

CRecursiveMutex& timerMutex() {
    static CRecursiveMutex& mutex = *new CRecursiveMutex;
    return mutex;
}

TimerManagerInternal* TimerManagerInternal::instance() {
    static constinit Singleton<TimerManagerInternal> s_timermanager;
    return s_timermanager.instance([] { s_timermanager.existing()->stopAtExit(); });
}

TimerManagerInternal::TimerManagerInternal() : CThread("TimerManager", kPriorityHighest) {
    ensureRunning();
}

bool TimerManagerInternal::ensureRunning() {
    if (m_ended || !isThreadOver()) return true;
    m_now = CTime::getCurrentMilliSecond();
    return createThread();
}

// Callbacks that still run are not waited for: one of them may have called exit.
void TimerManagerInternal::stopAtExit() {
    {
        CRecursiveGuard guard(timerMutex());
        m_ended = true;
    }
    destroyThread();
    decltype(m_idle) idle;
    CRecursiveGuard guard(timerMutex());
    idle.swap(m_idle);
}

void TimerManagerInternal::threadProc() {
    constexpr int kTickMs = 10;
    constexpr int kStuckMs = 10000;
    while (looping()) {
        sleep(kTickMs);
        CRecursiveGuard guard(timerMutex());
        const uint64_t now = CTime::getCurrentMilliSecond();
        if (now < m_now) INFRA_ASSERT(0);  // the clock went backwards
        m_now = now;
        setTimeout(kStuckMs, m_now);
        while (!m_timers.empty() && m_timers.begin()->first < m_now) run(*m_timers.begin()->second);
    }
}

void TimerManagerInternal::addTimer(TimerInternal& timer) {
    timer.position = m_timers.emplace_hint(m_timers.lower_bound(timer.nextTime), timer.nextTime,
                                           &timer);  // ahead of those due at the same time
    timer.started = true;
}

void TimerManagerInternal::removeTimer(TimerInternal& timer) {
    if (timer.started) m_timers.erase(timer.position);
    timer.started = false;
}

bool TimerManagerInternal::run(TimerInternal& timer) {
    removeTimer(timer);
    if (timer.period > 0) {
        if (timer.nextTime <= m_now)
            timer.nextTime += ((m_now - timer.nextTime) / timer.period + 1) * timer.period;
        addTimer(timer);
    } else {
        timer.called = true;
    }
    if (timer.thread) return false;

    std::unique_ptr<CTimerThread> thread = getTimerThread();
    if (!thread) {
        if (timer.period > 0) return false;
        // The only call of this timer is made as soon as there is a thread for it.
        timer.called = false;
        timer.nextTime = m_now;
        addTimer(timer);
        return true;
    }
    timer.callTime = m_now;
    timer.thread = thread.get();
    thread.release()->call(timer);
    return true;
}

std::unique_ptr<CTimerThread> TimerManagerInternal::getTimerThread() {
    std::unique_ptr<CTimerThread> thread;
    if (m_idle.empty()) {
        thread = std::make_unique<CTimerThread>();
        if (!thread->createThread()) thread = nullptr;
    } else {
        thread = std::move(m_idle.back());
        m_idle.pop_back();
    }
    return thread;
}

void TimerManagerInternal::putTimerThread(std::unique_ptr<CTimerThread> pThread) {
    INFRA_ASSERT(pThread);
    decltype(m_idle) surplus;  // ends without the lock
    CRecursiveGuard guard(timerMutex());
    m_idle.push_back(std::move(pThread));
    while (m_idle.size() > m_idleLimit) {
        surplus.push_back(std::move(m_idle.front()));
        m_idle.erase(m_idle.begin());
    }
}

void TimerManagerInternal::limitIdlePooled(int limit) {
    CRecursiveGuard guard(timerMutex());
    m_idleLimit = limit > 0 ? limit : SIZE_MAX;
}

void TimerManagerInternal::dumpTimers() {
    CRecursiveGuard guard(timerMutex());
    auto print = [](const char* format, auto... values) {
        logLibName(logLevelInfo, "libInfra", format, values...);
    };
    print("Timers: ( %lu Milli-Seconds Elapsed )\n", m_now);
    print("%s", "            Name            NextTime RunningTime Period   Used/Timeout State\n");
    print("%s", "____________________________________________________________________________\n");
    for (const auto& [time, timer] : m_timers) {
        const int running = timer->thread ? static_cast<int>(m_now - timer->callTime) : 0;
        print("%24s %11lu %11lu %6lu %6d/%6lu %s\n", timer->name, time, timer->usedTime / 1000,
              timer->period, running, static_cast<unsigned long>(timer->timeout),
              timer->thread ? "Running" : "Idle");
    }
    print("%s", "\n");
}

CTimerThread::~CTimerThread() {
    m_cancelled = true;
    m_start.post();
    stopAndWait();
}

void CTimerThread::call(TimerInternal& timer) {
    setThreadName(timer.name);
    setTimeout(static_cast<int>(timer.timeout));
    m_proc = timer.proc;
    m_param = timer.param;
    m_timer = &timer;
    m_start.post();
}

void CTimerThread::threadProc() {
    while (looping()) {
        m_start.pend();
        if (m_cancelled) return;
        const uint64_t start = CTime::getCurrentMicroSecond();
        m_proc(m_param);
        setTimeout(0);
        setThreadName("[Pooled]");
        {
            CRecursiveGuard guard(timerMutex());
            if (m_timer->statistics) m_timer->usedTime += CTime::getCurrentMicroSecond() - start;
            m_timer->thread = nullptr;
        }
        TimerManagerInternal::instance()->putTimerThread(std::unique_ptr<CTimerThread>(this));
    }
}

CTimerManager* CTimerManager::instance() {
    static constinit Singleton<CTimerManager> s_instance;
    return s_instance.instance();
}

CTimerManager::CTimerManager() {
    LOG_OBJECT(logLevelTrace, "libInfra", "CTimerManager::CTimerManager()>>>>>>>>>\n");
    TimerManagerInternal::instance();
}

void CTimerManager::dumpTimers() {
    TimerManagerInternal::instance()->dumpTimers();
}

bool CTimerManager::limitIdlePooled(int limit) {
    TimerManagerInternal::instance()->limitIdlePooled(limit);
    return true;
}

}  // namespace Norvale::Infra
