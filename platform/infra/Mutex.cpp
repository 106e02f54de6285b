#include "platform/infra/Mutex.h"

#include "platform/infra/Assert.h"

namespace Norvale::Infra {

CMutex::CMutex() {
    int ret = pthread_mutex_init(&m_mutex, nullptr);
    INFRA_ASSERT(ret == 0);
}

CMutex::~CMutex() {
    int ret = pthread_mutex_destroy(&m_mutex);
    INFRA_ASSERT(ret == 0);
}

CRecursiveMutex::CRecursiveMutex() {
    pthread_mutexattr_t attributes;
    int ret = pthread_mutexattr_init(&attributes);
    INFRA_ASSERT(ret == 0);
    ret = pthread_mutexattr_settype(&attributes, PTHREAD_MUTEX_RECURSIVE);
    INFRA_ASSERT(ret == 0);
    ret = pthread_mutex_init(&m_mutex, &attributes);
    INFRA_ASSERT(ret == 0);
    pthread_mutexattr_destroy(&attributes);
}

CRecursiveMutex::~CRecursiveMutex() {
    int ret = pthread_mutex_destroy(&m_mutex);
    INFRA_ASSERT(ret == 0);
}

}  // namespace Norvale::Infra
