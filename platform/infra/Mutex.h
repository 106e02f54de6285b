#pragma once

#include <pthread.h>

namespace Norvale::Infra {

// A lock that its owner may not enter twice.
class CMutex {
  public:
    CMutex();
    ~CMutex();
    CMutex(const CMutex&) = delete;
    CMutex& operator=(const CMutex&) = delete;

    bool enter() { return pthread_mutex_lock(&m_mutex) == 0; }
    bool leave() { return pthread_mutex_unlock(&m_mutex) == 0; }
    bool tryEnter() { return pthread_mutex_trylock(&m_mutex) == 0; }

  private:
    pthread_mutex_t m_mutex;
};

// A lock that its owner may enter again; each enter needs its leave.
class CRecursiveMutex {
  public:
    CRecursiveMutex();
    ~CRecursiveMutex();
    CRecursiveMutex(const CRecursiveMutex&) = delete;
    CRecursiveMutex& operator=(const CRecursiveMutex&) = delete;

    bool enter() { return pthread_mutex_lock(&m_mutex) == 0; }
    bool leave() { return pthread_mutex_unlock(&m_mutex) == 0; }

  private:
    pthread_mutex_t m_mutex;
};

// Holds a lock for the length of a scope.
template <class Mutex>
class TGuard {
  public:
    explicit TGuard(Mutex& mutex) : m_mutex(mutex) { m_mutex.enter(); }
    ~TGuard() { m_mutex.leave(); }
    TGuard(const TGuard&) = delete;
    TGuard& operator=(const TGuard&) = delete;

  private:
    Mutex& m_mutex;
};

using CGuard = TGuard<CMutex>;
using CRecursiveGuard = TGuard<CRecursiveMutex>;

}  // namespace Norvale::Infra
