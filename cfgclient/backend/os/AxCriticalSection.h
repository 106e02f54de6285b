#pragma once

#include <pthread.h>

// A lock that its holder may take again. Both return 0.
inline int AX_CriticalSectionInit(pthread_mutex_t* section) {
    pthread_mutexattr_t attributes;
    pthread_mutexattr_init(&attributes);
    pthread_mutexattr_settype(&attributes, PTHREAD_MUTEX_RECURSIVE);
    pthread_mutex_init(section, &attributes);
    pthread_mutexattr_destroy(&attributes);
    return 0;
}
inline int AX_CriticalSectionDelete(pthread_mutex_t* section) {
    pthread_mutex_destroy(section);
    return 0;
}

// The same as an object, for std::lock_guard.
class AxCriticalSection {
  public:
    AxCriticalSection() { AX_CriticalSectionInit(&m_section); }
    ~AxCriticalSection() { Delete(); }
    AxCriticalSection(const AxCriticalSection&) = delete;
    AxCriticalSection& operator=(const AxCriticalSection&) = delete;

    void lock() { pthread_mutex_lock(&m_section); }
    void unlock() { pthread_mutex_unlock(&m_section); }

    // Ends the use of the section before its destruction; again: no effect.
    void Delete() {
        if (!m_deleted) AX_CriticalSectionDelete(&m_section);
        m_deleted = true;
    }

  private:
    pthread_mutex_t m_section;
    bool m_deleted = false;
};
