#include "storage/base/net/EventQueue.h"

#include <utility>

#include "platform/infra/Thread.h"

namespace Norvale::NetFramework {

namespace {
constexpr int kMaxPolling = 2;
constexpr int kEventsPerPoll = 64;  // sockets must not starve behind a flood of messages
constexpr int kLaterMs = 1;
}  // namespace

void CEventQueue::Push(SEvent* chain) {
    Infra::CGuard guard(m_lock);
    append(chain);
    call(true);
}

void CEventQueue::PushToHead(SEvent* event) {
    Infra::CGuard guard(m_lock);
    if (!m_head) m_tail = event;
    event->next = m_head;
    m_head = event;
    call(true);
}

void CEventQueue::append(SEvent* chain) {
    if (!chain) return;
    (m_head ? m_tail->next : m_head) = chain;
    while (chain->next) chain = chain->next;
    m_tail = chain;
}

SEvent* CEventQueue::Pop() {
    Infra::CGuard guard(m_lock);
    bool slept = false;
    while (!m_stopped) {
        if (m_head && m_sincePoll < kEventsPerPoll) {
            SEvent* event = m_head;
            m_head = event->next;
            ++m_sincePoll;
            if (undone() && !m_called) call(false);
            return event;
        }
        // The second place in the poll set is for workers that are awake, once one is asleep.
        if (undone() || (!slept && m_sleeping > 0 && m_polling < kMaxPolling)) {
            waitForSockets(!m_head);
        } else {
            sleep();
            slept = true;
        }
    }
    m_poll.Wake();  // the next one
    return nullptr;
}

void CEventQueue::waitForSockets(bool block) {
    m_sincePoll = 0;
    m_polling += block;
    m_lock.leave();
    SEvent* found = m_poll.Wait(block);
    m_lock.enter();
    m_polling -= block;
    m_called = false;
    append(found);
}

void CEventQueue::sleep() {
    ++m_sleeping;
    m_lock.leave();
    m_wake.pend();
    m_lock.enter();
    if (std::exchange(m_later, false)) {
        m_lock.leave();
        Infra::CThread::sleep(kLaterMs);
        m_lock.enter();
    }
    m_called = false;
}

void CEventQueue::call(bool now) {
    if (m_sleeping > 0) {
        --m_sleeping;
        m_later = !now;
        m_called = true;
        m_wake.post();
    } else if (m_head && m_polling > 0) {
        m_called = true;
        m_poll.Wake();
    }
}

void CEventQueue::Stop() {
    Infra::CGuard guard(m_lock);
    m_stopped = true;
    for (; m_sleeping > 0; --m_sleeping) m_wake.post();
    m_poll.Wake();
}

SEvent* CEventQueue::Rest() {
    return std::exchange(m_head, nullptr);
}

}  // namespace Norvale::NetFramework
