#include "storage/base/net/MediaRecvManager.h"

#include <algorithm>
#include <atomic>
#include <cstdlib>

#include "platform/infra/Time.h"
#include "storage/base/net/Log.h"
#include "storage/base/net/MediaStreamReceiver.h"

namespace Norvale::NetFramework {
namespace {

constexpr int64_t kWriterSlot = 40000;
constinit std::atomic<int64_t> DEFAULT_TIME_SLOT{20000};

int64_t microseconds() {
    return static_cast<int64_t>(Infra::CTime::getCurrentMicroSecond());
}

using Workers = std::vector<std::unique_ptr<CMediaRecvHandler>>;

struct AllWorkers {
    std::mutex mutex;
    Workers receivers;
    Workers writers;
};
// Never destroyed: objects that end late at process exit still call the reactor.
AllWorkers& s_workers = *new AllWorkers;

}  // namespace

CMediaRecvHandler::CMediaRecvHandler(unsigned count, unsigned index, bool writes,
                                     const SThreadSettings& settings)
    : m_count(count),
      m_index(index),
      m_writes(writes),
      m_slot(writes ? kWriterSlot : CMediaRecvManager::timeSlot()),
      m_thread({&CMediaRecvHandler::ThreadProc, this}, "stream_receiver_thread", settings.priority,
               settings.policy, settings.stackSize) {}

CMediaRecvHandler::~CMediaRecvHandler() {
    m_thread.destroyThread();
    for (CMediaStreamReceiver* receiver : m_receivers) receiver->closeNow();
}

size_t CMediaRecvHandler::Stat() const {
    std::lock_guard lock(m_mutex);
    return m_receivers.size();
}

bool CMediaRecvHandler::PushRecver(CMediaStreamReceiver* receiver) {
    std::lock_guard lock(m_mutex);
    if (!m_thread.looping() && !m_thread.createThread()) return false;
    m_receivers.push_back(receiver);  // the new thread waits for the lock
    return true;
}

// Closes the receivers that want it, and gives the others for the next turn. False when there are
// none: the thread then ends, and the next receiver starts it anew.
bool CMediaRecvHandler::beginTurn(std::vector<CMediaStreamReceiver*>& turn) {
    std::lock_guard lock(m_mutex);
    std::erase_if(m_receivers, [](CMediaStreamReceiver* receiver) {
        if (!receiver->isClosed()) return false;
        receiver->closeNow();
        return true;
    });
    turn = m_receivers;
    if (!turn.empty()) return true;
    if (m_thread.looping()) m_thread.cancelThread();
    return false;
}

// The start of the worker's slots, which is aligned to 100 ms and staggered among the workers.
int64_t CMediaRecvHandler::slotGrid() const {
    return microseconds() / 100000 * 100000 + m_index * m_slot / m_count;
}

void CMediaRecvHandler::ThreadProc(Infra::CThreadLite& thread) {
    int64_t base = slotGrid();
    int64_t slots = 0;
    std::vector<CMediaStreamReceiver*> turn;
    while (thread.looping()) {
        slots++;
        if (!beginTurn(turn)) return;
        for (CMediaStreamReceiver* receiver : turn)
            if (receiver->isRunning()) receiver->do_receive();

        const int64_t wait = (slots + 1) * m_slot + base - microseconds();
        if (std::abs(wait) <= 20 * m_slot) {
            if (wait > 999) Infra::CThread::sleep(static_cast<int>(wait / 1000));
            continue;
        }
        base = slotGrid();  // the thread was held up
        slots = m_writes ? 1 : 0;
        if (!m_writes) Infra::CThread::sleep(static_cast<int>(m_slot / 1000));
    }
}

void CMediaRecvManager::Init(int workers, const SThreadSettings& settings) {
    const unsigned count = static_cast<unsigned>(std::max(workers, 1));
    std::lock_guard lock(s_workers.mutex);
    if (!s_workers.receivers.empty()) return;
    for (unsigned i = 0; i < count; i++) {
        s_workers.receivers.push_back(
            std::make_unique<CMediaRecvHandler>(count, i, false, settings));
        s_workers.writers.push_back(std::make_unique<CMediaRecvHandler>(count, i, true, settings));
    }
}

void CMediaRecvManager::Destroy() {
    std::unique_lock lock(s_workers.mutex);
    const Workers receivers = std::move(s_workers.receivers);
    const Workers writers = std::move(s_workers.writers);
    lock.unlock();  // a receiver may be starting another one right now
}

void CMediaRecvManager::SetTimerSlot(int ms) {
    DEFAULT_TIME_SLOT = ms * 1000L;
}

int64_t CMediaRecvManager::timeSlot() {
    return DEFAULT_TIME_SLOT;
}

bool CMediaRecvManager::OpenRecver(CMediaStreamReceiver* receiver, int mode) {
    std::lock_guard lock(s_workers.mutex);
    Workers& workers =
        mode == CMediaStreamReceiver::streamWrite ? s_workers.writers : s_workers.receivers;
    if (workers.empty()) {
        NET_STATIC_ERROR("no thread pool exists, the receiver is not served!");
        return false;
    }
    const auto fewest =
        std::min_element(workers.begin(), workers.end(),
                         [](const auto& a, const auto& b) { return a->Stat() < b->Stat(); });
    return (*fewest)->PushRecver(receiver);
}

}  // namespace Norvale::NetFramework
