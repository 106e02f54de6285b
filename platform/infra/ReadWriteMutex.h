#pragma once

#include <pthread.h>

namespace Norvale::Infra {

// A lock that many readers or one writer hold.
class CReadWriteMutex {
  public:
    enum RWPriority {
        priorityDefault = 0,
        priorityWriter = 1,  // new readers wait while a writer waits; a reader may not enter twice
    };

    explicit CReadWriteMutex(RWPriority priority = priorityDefault);
    ~CReadWriteMutex();
    CReadWriteMutex(const CReadWriteMutex&) = delete;
    CReadWriteMutex& operator=(const CReadWriteMutex&) = delete;

    bool enterReading() { return pthread_rwlock_rdlock(&m_lock) == 0; }
    // These two log a failure.
    bool enterWriting();
    bool leave();

  private:
    pthread_rwlock_t m_lock;
};

}  // namespace Norvale::Infra
