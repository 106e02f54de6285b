#include "platform/infra/Thread.h"

#include <poll.h>
#include <pthread.h>
#include <sched.h>
#include <sys/resource.h>

#include <cerrno>
#include <cstring>

#include "platform/infra/Assert.h"
#include "platform/infra/SignalStack.h"
#include "platform/infra/ThreadInternal.h"
#include "platform/infra/ThreadLoadingController.h"
#include "platform/infra/Time.h"

namespace Norvale::Infra {
namespace {

thread_local ThreadInternal* t_current = nullptr;

void runBody(ThreadInternal& thread) {
    if (thread.policy != CThread::policyRealTime)
        setpriority(PRIO_PROCESS, 0, thread.priority * 40 / 128 - 19);  // of this thread only
    const int tid = CThread::getCurrentThreadID();
    {
        // Waits until createThread is done with the record.
        std::lock_guard lock(thread.mutex);
        thread.tid = tid;
    }
    t_current = &thread;
    ThreadManagerInternal::instance()->addThread(thread);
    logLibName(logLevelDebug, "libInfra",
               "ThreadBody Enter name = %s, id = %d, prior = %s%d, stack = %p \n",
               thread.copyName().c_str(), tid, thread.policy == CThread::policyRealTime ? "R" : "N",
               thread.priority, static_cast<const void*>(&tid));

    thread.owner.threadProc();

    logLibName(logLevelDebug, "libInfra", "ThreadBody leave name = %s, id = %d \n",
               thread.copyName().c_str(), tid);
    ThreadManagerInternal::instance()->removeThread(thread);
    std::lock_guard lock(thread.mutex);
    thread.looping = false;
    thread.running = false;
    thread.bodyLeft.notify_all();
}

void* threadBody(void* record) {
    const SignalStack signalStack;
    runBody(*static_cast<ThreadInternal*>(record));
    return nullptr;
}

// A call that the system refused: its text, up to the error number.
struct Refusal {
    std::string text;
    int error = 0;
};

int realTimePriority(int priority) {
    int highest = sched_get_priority_max(SCHED_FIFO);
    int lowest = sched_get_priority_min(SCHED_FIFO);
    return highest - (highest - lowest) * (priority - 1) / 126;
}

Refusal setScheduling(pthread_attr_t& attributes, const ThreadInternal& thread) {
    if (thread.policy != CThread::policyRealTime)
        return {"pthread attr pthread_attr_setschedpolicy(SCHED_OTHER) failed, errno=",
                pthread_attr_setschedpolicy(&attributes, SCHED_OTHER)};
    if (int error = pthread_attr_setinheritsched(&attributes, PTHREAD_EXPLICIT_SCHED))
        return {"pthread attr setinheritsched PTHREAD_EXPLICIT_SCHED failed, errno=", error};
    if (int error = pthread_attr_setschedpolicy(&attributes, SCHED_FIFO))
        return {"pthread attr set SCHED_FIFO failed, errno=", error};
    sched_param parameters{};
    parameters.sched_priority = realTimePriority(thread.priority);
    return {"pthread attr pthread_attr_setschedparam(sched priority=" +
                std::to_string(parameters.sched_priority) + ") failed, errno=",
            pthread_attr_setschedparam(&attributes, &parameters)};
}

// Starts a detached body.
Refusal startBody(ThreadInternal& thread) {
    pthread_attr_t attributes;
    if (int error = pthread_attr_init(&attributes))
        return {"pthread attr init failed,errno=", error};
    Refusal refusal = setScheduling(attributes, thread);
    if (refusal.error == 0 && thread.stackSize > 0)
        refusal = {"pthread attr setstacksize failed, errno=",
                   pthread_attr_setstacksize(&attributes, thread.stackSize)};
    if (refusal.error == 0)
        refusal = {"pthread detach failed, errno=",
                   pthread_attr_setdetachstate(&attributes, PTHREAD_CREATE_DETACHED)};
    if (refusal.error == 0) {
        pthread_t handle;
        refusal = {"pthread create failed, errno=",
                   pthread_create(&handle, &attributes, threadBody, &thread)};
    }
    pthread_attr_destroy(&attributes);
    return refusal;
}

}  // namespace

CThread::CThread(const char* name, int priority, int policy, int stackSize)
    : m_internal(std::make_unique<ThreadInternal>(*this, name, priority, policy, stackSize)) {}

CThread::~CThread() {
    stopAndWait();
}

bool CThread::createThread() {
    ThreadInternal& thread = *m_internal;
    if (thread.policy != policyNormal && thread.policy != policyRealTime)
        LOG_OBJECT(logLevelWarn, "libInfra",
                   "CThread::CreateThread policy isn't set properly, policy = %d", thread.policy);

    std::unique_lock lock(thread.mutex);
    thread.bodyLeft.wait(lock, [&] { return thread.looping || !thread.running; });
    if (thread.looping) {
        lock.unlock();
        LOG_OBJECT(logLevelWarn, "libInfra",
                   "CThread::CreateThread() thread '%s' is still running!\n",
                   thread.copyName().c_str());
        return false;
    }

    thread.destroyed = false;
    thread.tid = -1;
    thread.deadline = 0;
    Refusal refusal = startBody(thread);
    thread.looping = thread.running = refusal.error == 0;
    lock.unlock();

    if (refusal.error == 0) return true;
    LOG_OBJECT(logLevelError, "libInfra", "%s%d\n", refusal.text.c_str(), refusal.error);
    return false;
}

bool CThread::destroyThread() {
    ThreadInternal& thread = *m_internal;
    std::unique_lock lock(thread.mutex);
    if (thread.destroyed) {
        lock.unlock();
        LOG_OBJECT(logLevelWarn, "libInfra",
                   "CThread::DestroyThread() thread '%s' has been destroyed!\n",
                   thread.copyName().c_str());
        return false;
    }
    thread.looping = false;
    thread.destroyed = true;
    if (thread.tid != getCurrentThreadID())
        thread.bodyLeft.wait(lock, [&] { return !thread.running; });
    return true;
}

void CThread::stopAndWait() {
    if (looping()) destroyThread();
    ThreadInternal& thread = *m_internal;
    std::unique_lock lock(thread.mutex);
    constexpr unsigned long long kReportMs = 100;
    unsigned long long waited = 0;
    while (!thread.bodyLeft.wait_for(lock, std::chrono::milliseconds(kReportMs),
                                     [&] { return !thread.running; })) {
        waited += kReportMs;
        lock.unlock();
        LOG_OBJECT(logLevelDebug, "libInfra",
                   "CThread::~CThread %s wait for thread over, times : %llu\n",
                   thread.copyName().c_str(), waited);
        lock.lock();
    }
}

bool CThread::cancelThread() {
    {
        std::lock_guard lock(m_internal->mutex);
        if (m_internal->looping) {
            m_internal->looping = false;
            return true;
        }
    }
    LOG_OBJECT(logLevelWarn, "libInfra", "CThread::cancelThread() thread '%s' not exist!\n",
               m_internal->copyName().c_str());
    return false;
}

bool CThread::terminateThread() {
    destroyThread();
    return false;  // a detached body cannot be ended from outside
}

bool CThread::isThreadOver() const {
    std::lock_guard lock(m_internal->mutex);
    return !m_internal->running && !m_internal->looping;
}

bool CThread::looping() const {
    std::lock_guard lock(m_internal->mutex);
    return m_internal->looping;
}

int CThread::getThreadID() const {
    std::lock_guard lock(m_internal->mutex);
    return m_internal->tid;
}

void CThread::setThreadName(const char* name) {
    m_internal->setName(name);
}

void CThread::setTimeout(int ms) {
    setTimeout(ms, CTime::getCurrentMilliSecond());
}
void CThread::setTimeout(int ms, unsigned long base) {
    m_internal->setDeadline(ms ? base + ms : 0);
}
bool CThread::isTimeout() const {
    return m_internal->isTimeout();
}

bool CThread::setCurrentTimeout(int ms) {
    if (!t_current) return false;
    t_current->owner.setTimeout(ms);
    return true;
}

int CThread::getCurrentThreadID() {
    return gettid();
}

void CThread::sleep(int ms) {
    if (ms <= 0) {
        sched_yield();
        return;
    }
    const uint64_t start = CTime::getCurrentMicroSecond();
    int rest = ms;
    while (rest > 0 && poll(nullptr, 0, rest) != 0) {
        const int error = errno;
        const long long spent = CTime::getCurrentMicroSecond() - start;
        if (error != EINTR)
            LOG_STATIC(logLevelWarn, "libInfra",
                       "CThread::sleep select time = %lld, SleepTime = %d while breaking, "
                       "errormsg : %s\n",
                       spent / 1000, ms, strerror(error));
        rest = static_cast<int>((ms * 1000LL - spent + 999) / 1000);
    }
}

void CThread::load(int percent) {
    INFRA_ASSERT(percent >= 1 && percent <= 100);
    if (percent == 100)
        CThreadLoadingController::removeCurrentThread();
    else
        CThreadLoadingController::instance()->addThread(getCurrentThreadID(), percent,
                                                        100 - percent);
}

}  // namespace Norvale::Infra
