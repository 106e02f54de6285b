#include "platform/infra/ReadWriteMutex.h"

#include <cstring>

#include "platform/infra/Assert.h"
#include "platform/infra/Log.h"

namespace Norvale::Infra {

CReadWriteMutex::CReadWriteMutex(RWPriority priority) {
    if (priority != priorityDefault && priority != priorityWriter) {
        LOG_OBJECT(logLevelWarn, "libInfra",
                   "Input rwpriority level error, priorityDefault used!\n");
        priority = priorityDefault;
    }
    pthread_rwlockattr_t attributes;
    pthread_rwlockattr_init(&attributes);
    if (priority == priorityWriter)
        pthread_rwlockattr_setkind_np(&attributes, PTHREAD_RWLOCK_PREFER_WRITER_NONRECURSIVE_NP);
    int ret = pthread_rwlock_init(&m_lock, &attributes);
    INFRA_ASSERT(ret == 0);
    pthread_rwlockattr_destroy(&attributes);
}

CReadWriteMutex::~CReadWriteMutex() {
    int ret = pthread_rwlock_destroy(&m_lock);
    INFRA_ASSERT(ret == 0);
}

bool CReadWriteMutex::enterWriting() {
    int error = pthread_rwlock_wrlock(&m_lock);
    if (error == 0) return true;
    LOG_OBJECT(logLevelWarn, "libInfra", "pthread_rwlock_wrlock called failed for :%s\n",
               strerror(error));
    return false;
}

bool CReadWriteMutex::leave() {
    int error = pthread_rwlock_unlock(&m_lock);
    if (error == 0) return true;
    LOG_OBJECT(logLevelWarn, "libInfra", "pthread_rwlock_unlock called failed for :%s\n",
               strerror(error));
    return false;
}

}  // namespace Norvale::Infra
