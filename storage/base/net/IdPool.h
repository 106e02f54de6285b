#pragma once

#include <cstdint>
#include <deque>

#include "platform/infra/Mutex.h"

namespace Norvale::NetFramework {

// Hands out the ids of a pool's handlers and timers. A released id is used again only when
// more than 1024 wait, the oldest first, and with its low byte changed: whoever still holds it
// does not reach the next holder.
class CIdPool {
  public:
    explicit CIdPool(int pool) : m_pool(pool) {}

    long GetId();
    void ReleaseId(long id);

  private:
    const int m_pool;
    Infra::CMutex m_lock;
    std::deque<long> m_released;
    long m_serial = -100;
};

}  // namespace Norvale::NetFramework
