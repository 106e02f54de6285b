#include "storage/base/net/EventQueue.h"

#include <utility>

namespace Norvale::NetFramework {

namespace {
constexpr int kMaxPolling = 2;
constexpr int kEventsPerPoll = 64;  // sockets must not starve behind a flood of messages
}  // namespace

void CEventQueue::Push(SEvent* chain) {
    Infra::CGuard guard(m_lock);
    append(chain);
    wakeAnother();
}

void CEventQueue::PushToHead(SEvent* event) {
    Infra::CGuard guard(m_lock);
    if (!m_head) m_tail = event;
    event->next = m_head;
    m_head = event;
    wakeAnother();
}

void CEventQueue::append(SEvent* chain) {
    if (!chain) return;
    (m_head ? m_tail->next : m_head) = chain;
    while (chain->next) chain = chain->next;
    m_tail = chain;
}

SEvent* CEventQueue::Pop() {
    Infra::CGuard guard(m_lock);
    while (!m_stopped) {
        if (m_head && m_sincePoll < kEventsPerPoll) {
            SEvent* event = m_head;
            m_head = event->next;
            ++m_sincePoll;
            wakeAnother();
            return event;
        }
        if (m_head || m_polling < kMaxPolling) {
            bool wait = !m_head;
            m_sincePoll = 0;
            m_polling += wait;
            m_lock.leave();
            SEvent* found = m_poll.Wait(wait);
            m_lock.enter();
            m_polling -= wait;
            append(found);
        } else {
            ++m_sleeping;
            m_lock.leave();
            m_wake.pend();
            m_lock.enter();
        }
        m_waking = false;
    }
    return nullptr;
}

// Calls in one more worker when there is something left to take, or nobody in the poll set.
void CEventQueue::wakeAnother() {
    if (m_waking || (!m_head && m_polling > 0)) return;
    if (m_sleeping > 0) {
        --m_sleeping;
        m_waking = true;
        m_wake.post();
    } else if (m_polling > 0) {
        m_waking = true;
        m_poll.Wake();
    }
}

SEvent* CEventQueue::Rest() {
    return std::exchange(m_head, nullptr);
}

void CEventQueue::Stop() {
    Infra::CGuard guard(m_lock);
    m_stopped = true;
    for (; m_sleeping > 0; --m_sleeping) m_wake.post();
    m_poll.Stop();
}

}  // namespace Norvale::NetFramework
