#include "storage/base/net/EventQueue.h"

#include "storage/base/net/Log.h"
#include "storage/base/net/NetThread.h"

namespace Norvale::NetFramework {

CEventQueue::~CEventQueue() {
    while (SEvent* event = m_head) {
        m_head = event->next;
        if (event->key < 0) CNetThread::sm_reclaim_pool.Push(event);
    }
}

void CEventQueue::Push(SEvent* chain) {
    int added = 1;
    SEvent* last = chain;
    for (; last->next; last = last->next) ++added;
    {
        Infra::CGuard guard(m_lock);
        (m_head ? m_tail->next : m_head) = chain;
        m_tail = last;
    }
    while (added--) m_count.post();
}

void CEventQueue::PushToHead(SEvent* event) {
    {
        Infra::CGuard guard(m_lock);
        if (!m_head) m_tail = event;
        event->next = m_head;
        m_head = event;
    }
    m_count.post();
}

SEvent* CEventQueue::Pop() {
    m_count.pend();
    Infra::CGuard guard(m_lock);
    SEvent* event = m_head;
    if (!event) {
        NET_ERROR("sem_wait error unexpected!!");
        return nullptr;
    }
    m_head = event->next;
    event->next = nullptr;
    return event;
}

}  // namespace Norvale::NetFramework
