#pragma once

#include <mutex>

namespace Norvale::Media {

// A lock that its holder may take again.
class Mutex {
  public:
    void Lock() { m_mutex.lock(); }
    void Unlock() { m_mutex.unlock(); }

  private:
    std::recursive_mutex m_mutex;
};

// Holds a Mutex for a scope, or until Unlock.
class AutoLock {
  public:
    explicit AutoLock(Mutex& mutex) : m_mutex(mutex), m_locked(true) { m_mutex.Lock(); }
    ~AutoLock() { Unlock(); }
    AutoLock(const AutoLock&) = delete;
    AutoLock& operator=(const AutoLock&) = delete;

    void Unlock() {
        if (m_locked) m_mutex.Unlock();
        m_locked = false;
    }

  private:
    Mutex& m_mutex;
    bool m_locked;
};

}  // namespace Norvale::Media
