#include "platform/infra/Semaphore.h"

#include <cerrno>
#include <ctime>

#include "platform/infra/Assert.h"
#include "platform/infra/Log.h"

namespace Norvale::Infra {

CSemaphore::CSemaphore(int initialCount) : m_count(initialCount) {
    INFRA_ASSERT(initialCount >= 0);
    pthread_condattr_t attributes;
    int ret = pthread_condattr_init(&attributes);
    INFRA_ASSERT(ret == 0);
    ret = pthread_condattr_setclock(&attributes, CLOCK_MONOTONIC);
    INFRA_ASSERT(ret == 0);
    ret = pthread_cond_init(&m_condition, &attributes);
    INFRA_ASSERT(ret == 0);
    ret = pthread_mutex_init(&m_mutex, nullptr);
    INFRA_ASSERT(ret == 0);
    pthread_condattr_destroy(&attributes);
}

CSemaphore::~CSemaphore() {
    int ret = pthread_mutex_destroy(&m_mutex);
    INFRA_ASSERT(ret == 0);
    ret = pthread_cond_destroy(&m_condition);
    INFRA_ASSERT(ret == 0);
}

int CSemaphore::post() {
    pthread_mutex_lock(&m_mutex);
    pthread_cond_signal(&m_condition);
    int count = ++m_count;
    return pthread_mutex_unlock(&m_mutex) == 0 ? count : -1;
}

int CSemaphore::pend() {
    pthread_mutex_lock(&m_mutex);
    int failed = 0;
    while (m_count == 0 && !failed) failed = pthread_cond_wait(&m_condition, &m_mutex);
    int count = failed ? -1 : --m_count;
    pthread_mutex_unlock(&m_mutex);
    return count;
}

int CSemaphore::pend(unsigned timeoutMs) {
    timespec deadline;
    if (clock_gettime(CLOCK_MONOTONIC, &deadline) != 0) {
        LOG_OBJECT(logLevelError, "libInfra", "clock_gettime failed,errno=%d\n", errno);
        return -1;
    }
    deadline.tv_sec += timeoutMs / 1000;
    deadline.tv_nsec += timeoutMs % 1000 * 1000000L;
    if (deadline.tv_nsec >= 1000000000L) {
        deadline.tv_sec++;
        deadline.tv_nsec -= 1000000000L;
    }

    pthread_mutex_lock(&m_mutex);
    int failed = 0;
    while (m_count == 0 && !failed)
        failed = pthread_cond_timedwait(&m_condition, &m_mutex, &deadline);
    int count = failed ? -1 : --m_count;
    pthread_mutex_unlock(&m_mutex);
    return count;
}

int CSemaphore::tryPend() {
    if (pthread_mutex_trylock(&m_mutex) != 0) return -1;
    bool taken = m_count >= 1;
    if (taken) m_count--;
    pthread_mutex_unlock(&m_mutex);
    return taken ? 0 : -1;
}

}  // namespace Norvale::Infra
