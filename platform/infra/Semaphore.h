#pragma once

#include <pthread.h>

namespace Norvale::Infra {

// A counting semaphore. Timed waits run on the monotonic clock, so setting the system's time
// does not change them.
class CSemaphore {
  public:
    explicit CSemaphore(int initialCount = 0);
    ~CSemaphore();
    CSemaphore(const CSemaphore&) = delete;
    CSemaphore& operator=(const CSemaphore&) = delete;

    // Each returns the new count, or -1 for a failure.
    int post();
    int pend();
    int pend(unsigned timeoutMs);  // -1 also when the time is over

    // 0 when one was taken, else -1: also when another thread uses the semaphore right now.
    int tryPend();

  private:
    pthread_mutex_t m_mutex;
    pthread_cond_t m_condition;
    int m_count;  // guarded by m_mutex
};

}  // namespace Norvale::Infra
