#include "storage/base/net/ReclaimPool.h"

#include <utility>

namespace Norvale::NetFramework {

CReclaimPool::~CReclaimPool() {
    while (m_head) delete std::exchange(m_head, m_head->next);
}

SEvent* CReclaimPool::Pop() {
    {
        Infra::CGuard guard(m_lock);
        if (m_head) return std::exchange(m_head, m_head->next);
    }
    return new SEvent;
}

void CReclaimPool::Push(SEvent* event) {
    Infra::CGuard guard(m_lock);
    event->next = std::exchange(m_head, event);
}

}  // namespace Norvale::NetFramework
