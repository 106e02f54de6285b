#include "storage/base/net/NetTimer.h"

#include <array>
#include <atomic>
#include <memory>

#include "platform/infra/Semaphore.h"
#include "platform/infra/Time.h"
#include "storage/base/net/Log.h"
#include "storage/base/net/MinHeap.h"
#include "storage/base/net/NetHandler.h"
#include "storage/base/net/NetThread.h"

namespace Norvale::NetFramework {

namespace {

// All times in microseconds.
constexpr uint64_t kShortest = 3000;
constexpr uint64_t kLongest = 86'400'000'000;
constexpr uint64_t kAdvance = 2000;    // timers are set that much early
constexpr uint64_t kLookAhead = 1000;  // and taken when due so soon
constexpr int kPollMs = 5;

struct Timers {
    Infra::CMutex lock;  // guards heap and running
    CMinHeap heap;
    bool running = false;
    std::atomic<uint64_t> earliest{0};  // 0: the thread sleeps until it is woken
    Infra::CSemaphore wake;
    std::unique_ptr<Infra::CThreadLite> thread;
};

Timers& timers() {
    static auto* timers = new Timers;  // never destroyed, as handlers may end late
    return *timers;
}

void recycle(SEvent* chain) {
    while (SEvent* timer = chain) {
        chain = timer->next;
        CNetThread::sm_reclaim_pool.Push(timer);
    }
}

void end(CIdPool& ids, SEvent* timer) {
    ids.ReleaseId(timer->key);
    CNetThread::sm_reclaim_pool.Push(timer);
}

void set_timer(SEvent* timer) {
    uint64_t& interval = timer->timer.interval;
    if (interval > kLongest) {
        NET_STATIC_ERROR("Set timer's value is too big,it will be reduce to 24h.");
        interval = kLongest;
    }
    if (interval < kShortest) interval = kShortest;
    timer->timer.expiry = Infra::CTime::getCurrentMicroSecond() + interval - kAdvance;
    timer->next = nullptr;

    Timers& all = timers();
    Infra::CGuard guard(all.lock);
    if (!all.running) {
        recycle(timer);
        return;
    }
    all.heap.Push(timer);
    if (all.earliest.exchange(all.heap.earliest()) == 0) all.wake.post();
}

// Hands each pool its due timers as one chain, the latest first.
void firePassed(uint64_t limit) {
    Timers& all = timers();
    std::array<SEvent*, CNetThread::kMaxPools> due{};
    // With the lock held to the end: when a pool is dropped, none of its timers is under way.
    Infra::CGuard guard(all.lock);
    while (SEvent* timer = all.heap.Pop(limit)) {
        SEvent*& chain = due[poolOfId(timer->key)];
        timer->next = chain;
        chain = timer;
    }
    for (int pool = 0; pool < CNetThread::kMaxPools; ++pool)
        if (due[pool]) CNetThread::push_event(pool, due[pool]);
    all.earliest = all.heap.earliest();
}

void ThreadProc(Infra::CThreadLite& thread) {
    Timers& all = timers();
    while (thread.looping()) {
        if (all.earliest == 0) {
            all.wake.pend();
            continue;
        }
        uint64_t now = Infra::CTime::getCurrentMicroSecond();
        if (all.earliest <= now) firePassed(now + kLookAhead);
        Infra::CThread::sleep(kPollMs);
    }
}

}  // namespace

bool CNetTimer::Init() {
    Timers& all = timers();
    all.thread = std::make_unique<Infra::CThreadLite>(ThreadProc, "Timer_Thread");
    Infra::CGuard guard(all.lock);
    all.running = all.thread->createThread();
    return all.running;
}

void CNetTimer::Destory() {
    Timers& all = timers();
    all.thread->cancelThread();
    all.wake.post();
    while (!all.thread->isThreadOver()) Infra::CThread::sleep(1);
    all.thread.reset();

    Infra::CGuard guard(all.lock);
    all.running = false;
    all.earliest = 0;
    while (SEvent* timer = all.heap.Pop(UINT64_MAX)) CNetThread::sm_reclaim_pool.Push(timer);
}

long CNetTimer::SetTimer(long handlerId, long interval) {
    CPoolUse pool(poolOfId(handlerId));
    if (!pool) return -1;
    SEvent* timer = CNetThread::sm_reclaim_pool.Pop();
    long id = pool->ids.GetId();
    timer->key = id;
    timer->handler = handlerId;
    timer->timer = {0, static_cast<uint64_t>(interval)};
    set_timer(timer);
    return id;
}

void CNetTimer::DestroyTimer(long timerId) {
    Timers& all = timers();
    SEvent* timer;
    {
        Infra::CGuard guard(all.lock);
        timer = all.heap.DeleteById(timerId);
    }
    if (!timer) return;
    CPoolUse pool(poolOfId(timerId));
    if (pool) pool->ids.ReleaseId(timerId);
    CNetThread::sm_reclaim_pool.Push(timer);
}

void CNetTimer::handle_timeout(CThreadPool& pool, SEvent* timer) {
    CNetHandler* handler = pool.FindObject(timer->handler);
    if (!handler) {
        end(pool.ids, timer);
        return;
    }
    long next = handler->handle_timeout(timer->key);
    handler->DecRef();
    if (next < 0) {
        end(pool.ids, timer);
        return;
    }
    if (next > 0) timer->timer.interval = next;
    set_timer(timer);
}

void CNetTimer::DropPool(int pool) {
    Timers& all = timers();
    Infra::CGuard guard(all.lock);
    recycle(all.heap.DeleteByPool(pool));
}

}  // namespace Norvale::NetFramework
