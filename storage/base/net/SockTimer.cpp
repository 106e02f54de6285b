#include "storage/base/net/SockTimer.h"

#include "storage/base/net/NetThread.h"
#include "storage/base/net/ThreadPool.h"

namespace Norvale::NetFramework {

namespace {
constexpr int kTick = 200;  // milliseconds
}

CSockTimer& CSockTimer::instance() {
    static auto* timer = new CSockTimer;  // sockets may be removed late at process exit
    return *timer;
}

bool CSockTimer::Init() {
    m_clock = 0;
    m_thread = std::make_unique<Infra::CThreadLite>(
        Infra::CThreadLite::Proc(&CSockTimer::ThreadProc, this), "Sock_Timer_Thread");
    if (m_thread->createThread()) return true;
    m_thread.reset();
    return false;
}

void CSockTimer::Destory() {
    m_thread->cancelThread();
    while (!m_thread->isThreadOver()) Infra::CThread::sleep(10);
    m_thread.reset();
    m_clock = 0;
}

void CSockTimer::Set(SEvent* socket, int ms) {
    STimer& entry = socket->sock.timer;
    if (ms <= 0) {
        Delete(socket);
        return;
    }
    entry.timeout = ms;
    entry.expiry = m_clock + ms + kTick;
    if (entry.listed) return;
    entry.listed = true;
    entry.pool = poolOfId(socket->handler);
    entry.owner = socket;
    entry.previous = nullptr;
    Infra::CGuard guard(m_lock);
    entry.next = m_head;
    if (m_head) m_head->previous = &entry;
    m_head = &entry;
}

void CSockTimer::Delete(SEvent* socket) {
    if (!socket->sock.timer.listed) return;
    Infra::CGuard guard(m_lock);
    delete_internal(socket->sock.timer);
}

void CSockTimer::delete_internal(STimer& entry) {
    (entry.previous ? entry.previous->next : m_head) = entry.next;
    if (entry.next) entry.next->previous = entry.previous;
    entry = {};
}

void CSockTimer::ThreadProc(Infra::CThreadLite& thread) {
    while (thread.looping()) {
        Infra::CThread::sleep(kTick);
        m_clock += kTick;
        scan();
    }
}

void CSockTimer::scan() {
    Infra::CGuard guard(m_lock);
    for (STimer* entry = m_head; entry;) {
        STimer* next = entry->next;
        SEvent* socket = entry->owner;
        if (socket->lock.tryEnter()) {  // a busy one waits for the next tick
            bool due = entry->expiry >= 1 && entry->expiry <= m_clock;
            if (!due || !fire(socket)) socket->lock.leave();
        }
        entry = next;
    }
}

// Hands the socket, and its lock with it, to its pool. False when the pool is gone.
bool CSockTimer::fire(SEvent* socket) {
    CPoolUse pool(socket->sock.timer.pool);
    if (!pool) return false;
    SSockState& state = socket->sock;
    if (state.mask & kSockInput)
        state.pending = kInputTimeout;
    else if (state.mask & kSockOutput)
        state.pending = kOutputTimeout;
    state.inFlight = true;
    pool->poll.Remove(socket);
    delete_internal(state.timer);
    socket->next = nullptr;
    socket->lock.leave();
    pool->queue.Push(socket);
    return true;
}

void CSockTimer::DropPool(int pool) {
    Infra::CGuard guard(m_lock);
    for (STimer* entry = m_head; entry;) {
        STimer* next = entry->next;
        if (entry->pool == pool) delete_internal(*entry);
        entry = next;
    }
}

}  // namespace Norvale::NetFramework
