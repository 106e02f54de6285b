#include "platform/infra/Timer.h"

#include <cstdio>

#include "platform/infra/Log.h"
#include "platform/infra/TimerInternal.h"

namespace Norvale::Infra {

CTimer::CTimer(const char* name) : m_internal(std::make_unique<TimerInternal>()) {
    setName(name);
}

CTimer::~CTimer() {
    if (isStarted() || isRunning()) stopAndWait();
}

void CTimer::setName(const char* name) {
    CRecursiveGuard guard(timerMutex());
    snprintf(m_internal->name, sizeof m_internal->name, "%s", name);
}

const char* CTimer::getName() const {
    return m_internal->name;
}

bool CTimer::start(const Proc& proc, unsigned delayMs, unsigned periodMs, unsigned long param,
                   unsigned timeoutMs) {
    TimerManagerInternal& manager = *TimerManagerInternal::instance();
    TimerInternal& timer = *m_internal;
    CRecursiveGuard guard(timerMutex());
    if (!manager.ensureRunning()) return false;
    manager.removeTimer(timer);
    timer.proc = proc;
    timer.nextTime = manager.now() + delayMs;
    timer.period = periodMs;
    timer.timeout = timeoutMs;
    timer.param = param;
    timer.called = false;
    timer.statistics = false;
    manager.addTimer(timer);
    return delayMs != 0 || manager.run(timer);
}

bool CTimer::stop(bool callNow) {
    TimerManagerInternal& manager = *TimerManagerInternal::instance();
    TimerInternal& timer = *m_internal;
    CRecursiveGuard guard(timerMutex());
    if (!timer.started) return false;
    manager.removeTimer(timer);
    return timer.period != 0 || !callNow || manager.run(timer);
}

bool CTimer::stopAndWait() {
    stop(false);
    for (int waits = 0;; waits++) {
        {
            CRecursiveGuard guard(timerMutex());
            const CTimerThread* thread = m_internal->thread;
            if (!thread || thread->getThreadID() == CThread::getCurrentThreadID()) return true;
        }
        if (waits % 500 == 0)
            LOG_OBJECT(logLevelInfo, "libInfra", "CTimer::Stop '%s' wait callback exit!\n",
                       m_internal->name);
        CThread::sleep(10);
    }
}

bool CTimer::setPeriodTime(unsigned periodMs) {
    TimerManagerInternal& manager = *TimerManagerInternal::instance();
    TimerInternal& timer = *m_internal;
    CRecursiveGuard guard(timerMutex());
    const bool started = timer.started;
    manager.removeTimer(timer);
    // A call that should have been made before the clock's begin is due now.
    const uint64_t next = timer.nextTime + periodMs;
    timer.nextTime = next > timer.period ? next - timer.period : 0;
    timer.period = periodMs;
    if (started) manager.addTimer(timer);
    return true;
}

void CTimer::enableStat(bool enable) {
    CRecursiveGuard guard(timerMutex());
    m_internal->statistics = enable;
}

bool CTimer::isStarted() const {
    CRecursiveGuard guard(timerMutex());
    return m_internal->started;
}

bool CTimer::isCalled() const {
    CRecursiveGuard guard(timerMutex());
    return m_internal->called;
}

bool CTimer::isRunning() const {
    CRecursiveGuard guard(timerMutex());
    return m_internal->thread != nullptr;
}

}  // namespace Norvale::Infra
