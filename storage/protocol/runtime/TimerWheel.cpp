#include "storage/protocol/runtime/TimerWheel.h"

#include <unistd.h>

#include <map>
#include <mutex>

#include "platform/infra/AtExit.h"
#include "platform/infra/Semaphore.h"
#include "platform/infra/Thread.h"
#include "platform/infra/Time.h"
#include "storage/protocol/runtime/Assert.h"
#include "storage/protocol/runtime/Log.h"
#include "storage/protocol/runtime/LogWriter.h"

namespace Norvale::ZELK {
namespace {

using Infra::CThread;

constexpr unsigned kMaxThreads = 8;
constexpr unsigned kBuckets = 10;
constexpr unsigned kBucketMs = 50;

// A timer id holds the thread in bits 56 to 63, the bucket in 48 to 55, and below them a count
// from 1. Thread and bucket together are the bucket's index.
long threadOf(long id) {
    return id >> 56;
}
long bucketIndexOf(long id) {
    return id >> 48;
}

unsigned long long microseconds() {
    return Infra::CTime::getCurrentMicroSecond();
}

// The procs that a wheel calls in one step.
class CTimersBucket {
  public:
    void init(uint16_t index) {
        m_index = index;
        m_nextId = (static_cast<long>(index) << 48) + 1;
    }

    long attach(const CTimer::Proc& proc) {
        std::lock_guard lock(m_mutex);
        long id = m_nextId++;
        m_pending[id] = proc;
        ZELK_ASSERT(m_index == bucketIndexOf(id));
        return id;
    }

    // False when the id is not attached.
    bool detach(long id, bool wait) {
        ZELK_ASSERT(m_index == bucketIndexOf(id));
        std::unique_lock lock(m_mutex);
        if (id != m_runningId) {
            if (m_pending.erase(id) || m_done.erase(id)) return true;
            lock.unlock();
            zelkLogError("#%d,Timer::%s %d,detach error, timer id:%ld is no exist!\n", 0, "detach",
                         __LINE__, id);
            return false;
        }
        auto ret = m_done.erase(id);
        ZELK_ASSERT(ret == 1);
        if (!wait || m_threadId == CThread::getCurrentThreadID()) return true;
        while (m_runningId == id) {
            lock.unlock();
            CThread::sleep(1);
            lock.lock();
        }
        return true;
    }

    // Calls every proc once, also those that are attached meanwhile, in the order of their ids.
    void handleTimeout() {
        std::unique_lock lock(m_mutex);
        m_threadId = CThread::getCurrentThreadID();
        while (!m_pending.empty()) {
            auto entry = m_pending.extract(m_pending.begin());
            const long id = entry.key();
            const CTimer::Proc proc = entry.mapped();
            m_runningId = id;
            m_done.insert(m_done.end(), std::move(entry));
            lock.unlock();
            call(id, proc);
            lock.lock();
        }
        m_runningId = 0;
        m_pending.swap(m_done);
    }

    void clear() {
        std::lock_guard lock(m_mutex);
        m_pending.clear();
        m_done.clear();
    }

  private:
    static void call(long id, const CTimer::Proc& proc) {
        const auto start = microseconds();
        proc(id);
        const auto cost = microseconds() - start;
        if (cost <= 50000) return;
        const char* type = proc.getObjectType();
        zelkLogWarn("#%d,Timer::%s %d,timer id:%ld function:%s cost:%llu more then 50ms!\n", 0,
                    "handleTimeout", __LINE__, id, type ? type : "(null)", cost);
    }

    uint16_t m_index = 0;
    std::mutex m_mutex;  // guards what follows
    long m_nextId = 0;
    int m_threadId = 0;                      // that runs the bucket; 0 before the first pass
    std::map<long, CTimer::Proc> m_pending;  // still to be called in this pass
    std::map<long, CTimer::Proc> m_done;     // called in this pass, or being called
    long m_runningId = 0;                    // being called now; 0 for none
};

}  // namespace

// A thread that turns through its buckets, one every 50 ms.
class CTimer::Wheel : public CThread {
  public:
    Wheel() : CThread("Large-Scale Timer") {}
    ~Wheel() override { destroyThread(); }

    void init(uint8_t index) {
        m_index = index;
        for (unsigned b = 0; b < kBuckets; b++)
            m_buckets[b].init(static_cast<uint16_t>(index << 8 | b));
    }

    // Into the bucket that runs now or ran last.
    long attach(const Proc& proc) {
        long ret = m_buckets[(m_currentBucket + kBuckets - 1) % kBuckets].attach(proc);
        ZELK_ASSERT(m_index == threadOf(ret));
        return ret;
    }

    void detach(long id, bool wait) {
        ZELK_ASSERT(m_index == threadOf(id));
        const unsigned bucket = bucketIndexOf(id) & 0xff;
        ZELK_ASSERT(bucket < kBuckets);
        m_buckets[bucket].detach(id, wait);
    }

    // Ends the current wait at once.
    void askToStop() {
        cancelThread();
        m_pace.post();
    }

    void threadProc() override {
        while (looping()) {
            const auto start = microseconds();
            for (unsigned b = 0; b < kBuckets; b++) {
                m_pace.pend(kBucketMs);
                if (!looping()) break;
                m_currentBucket = static_cast<uint8_t>(b + 1);
                m_buckets[b].handleTimeout();
            }
            const auto elapsed = microseconds() - start;
            if (looping() && (elapsed < 400000 || elapsed >= 1001000))
                zelkLogWarn(
                    "#%d,Timer::%s %d, Timer Thread loops not on time, one loop "
                    "using:%llu microsecond!\n",
                    0, "threadProc", __LINE__, elapsed);
        }
        for (CTimersBucket& bucket : m_buckets) bucket.clear();
    }

  private:
    uint8_t m_index = 0;
    std::atomic<uint8_t> m_currentBucket{0};  // the running one + 1; 0 before the first
    CTimersBucket m_buckets[kBuckets];
    Infra::CSemaphore m_pace;  // posted only to stop
};

constinit std::atomic<CTimer*> CTimer::m_instance{nullptr};
constinit std::atomic<CTimer*> CTimer::m_internal_instance{nullptr};
constinit std::atomic<bool> CTimer::m_is_destroy{false};

static unsigned chooseThreadCount() {
    const long processors = sysconf(_SC_NPROCESSORS_ONLN);
    if (processors >= 0 && processors <= kMaxThreads)
        return processors ? static_cast<unsigned>(processors) : 1;
    zelkLogInfo("CTimer::CTimer %d, timer threads reach to max num:%d!\n", __LINE__, kMaxThreads);
    return kMaxThreads;
}

CTimer::CTimer() : m_threadCount(chooseThreadCount()), m_wheels(new Wheel[m_threadCount]) {
    for (unsigned t = 0; t < m_threadCount; t++) m_wheels[t].init(static_cast<uint8_t>(t));
    start();
}

bool CTimer::start() {
    std::lock_guard lock(m_startMutex);
    while (m_started < m_threadCount && m_wheels[m_started].createThread()) ++m_started;
    return m_started == m_threadCount;
}

template <class AtExit>
CTimer* CTimer::create(std::atomic<CTimer*>& service, const char* creator, AtExit end) {
    CLog::instance();  // made first, so that the log ends after the services
    auto timer = new CTimer;
    service = timer;
    Infra::atExit(end);
    zelkLogInfo("CTimer::%s %d, timer manager(%p) create!\n", creator, __LINE__,
                static_cast<void*>(timer));
    return timer;
}

CTimer* CTimer::instance() {
    static CTimer* const timer = create(m_instance, "newTimer", [] { m_instance.load()->end(); });
    return timer;
}

CTimer* CTimer::internalInstance() {
    static CTimer* const timer =
        create(m_internal_instance, "newInternalTimer", [] { m_internal_instance.load()->end(); });
    return timer;
}

// At process exit. The threads of both services stop before the first of them counts as
// destroyed: a proc that can no longer be detached must not be called either.
void CTimer::end() {
    zelkLogInfo("CTimer::~CTimer %d, timer manager(%p) destroy!\n", __LINE__,
                static_cast<void*>(this));
    if (m_is_destroy) return;
    for (bool wait : {false, true}) {
        for (CTimer* timer : {m_instance.load(), m_internal_instance.load()}) {
            for (unsigned t = 0; timer && t < timer->m_threadCount; t++) {
                if (wait)
                    timer->m_wheels[t].destroyThread();
                else
                    timer->m_wheels[t].askToStop();
            }
        }
    }
    m_is_destroy = true;
}

long CTimer::attach(const Proc& proc) {
    if (m_is_destroy) {
        zelkLogError("#%d,CTimer::%s %d, timer manager is destroyed!\n", 0, "attach", __LINE__);
        return 0;
    }
    return m_wheels[++m_attachCount & (m_threadCount - 1)].attach(proc);
}

void CTimer::detach(long id, bool wait) {
    if (m_is_destroy) {
        zelkLogError("#%d,CTimer::%s %d, timer manager is destroyed!\n", 0, "detach", __LINE__);
        return;
    }
    if (id != 0) m_wheels[threadOf(id) & (m_threadCount - 1)].detach(id, wait);
}

}  // namespace Norvale::ZELK
