#include "storage/base/net/MinHeap.h"

#include <algorithm>

namespace Norvale::NetFramework {

namespace {
bool later(const SEvent* a, const SEvent* b) {
    return a->timer.expiry > b->timer.expiry;
}
}  // namespace

void CMinHeap::Push(SEvent* timer) {
    m_timers.push_back(timer);
    std::push_heap(m_timers.begin(), m_timers.end(), later);
}

SEvent* CMinHeap::Pop(uint64_t limit) {
    if (m_timers.empty() || earliest() > limit) return nullptr;
    std::pop_heap(m_timers.begin(), m_timers.end(), later);
    SEvent* timer = m_timers.back();
    m_timers.pop_back();
    return timer;
}

template <typename Condition>
SEvent* CMinHeap::deleteIf(Condition condition) {
    auto removed = std::partition(m_timers.begin(), m_timers.end(),
                                  [&](const SEvent* timer) { return !condition(timer); });
    if (removed == m_timers.end()) return nullptr;
    SEvent* chain = nullptr;
    for (auto i = removed; i != m_timers.end(); ++i) {
        (*i)->next = chain;
        chain = *i;
    }
    m_timers.erase(removed, m_timers.end());
    std::make_heap(m_timers.begin(), m_timers.end(), later);
    return chain;
}

SEvent* CMinHeap::DeleteById(long id) {
    return deleteIf([id](const SEvent* timer) { return timer->key == id; });
}

SEvent* CMinHeap::DeleteByPool(int pool) {
    return deleteIf([pool](const SEvent* timer) { return poolOfId(timer->key) == pool; });
}

}  // namespace Norvale::NetFramework
