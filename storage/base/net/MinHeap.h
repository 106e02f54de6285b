#pragma once

#include <cstdint>
#include <vector>

#include "storage/base/net/Event.h"

namespace Norvale::NetFramework {

// Timers with the earliest at hand. Does not own them and has no lock.
class CMinHeap {
  public:
    uint64_t earliest() const { return m_timers.empty() ? 0 : m_timers.front()->timer.expiry; }
    void Push(SEvent* timer);
    SEvent* Pop(uint64_t limit);     // the earliest when it is due by `limit`, else null
    SEvent* DeleteById(long id);     // null when absent; looks at every timer
    SEvent* DeleteByPool(int pool);  // a chain of all timers of that pool, or null

  private:
    template <typename Condition>
    SEvent* deleteIf(Condition condition);

    std::vector<SEvent*> m_timers;
};

}  // namespace Norvale::NetFramework
