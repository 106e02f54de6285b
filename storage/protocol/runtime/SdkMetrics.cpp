#include "storage/protocol/runtime/SdkMetrics.h"

#include "storage/protocol/runtime/Assert.h"
#include "storage/protocol/runtime/TimerWheel.h"

namespace Norvale::ZELK {

constexpr unsigned kErrorPasses = 10;  // of the timer, 500 ms each

CSDKMetrics::~CSDKMetrics() {
    if (m_timer_id != 0) CTimer::instance()->detach(m_timer_id, true);
    ZELK_ASSERT(m_total == 0);
    ZELK_ASSERT(m_read_file_map.empty());
    ZELK_ASSERT(m_write_file_map.empty());
    ZELK_ASSERT(m_object_cnt == 0);
    ZELK_ASSERT(m_sem == nullptr);
}

uint64_t CSDKMetrics::addObjectCollection(const ObjectCollectionInfo& file) {
    std::lock_guard lock(m_mutex);
    if (file.mode == ObjectCollectionRead) {
        m_read_file_map[m_nextKey] = file;
    } else {
        ZELK_ASSERT(file.mode == ObjectCollectionWrite);
        m_write_file_map[m_nextKey] = file;
    }
    m_total++;
    return m_nextKey++;
}

void CSDKMetrics::delObjectCollection(uint32_t mode, uint64_t key) {
    std::lock_guard lock(m_mutex);
    if (mode == ObjectCollectionRead) {
        auto it = m_read_file_map.find(key);
        ZELK_ASSERT(it != m_read_file_map.end());
        m_read_file_map.erase(it);
    } else {
        ZELK_ASSERT(mode == ObjectCollectionWrite);
        auto it = m_write_file_map.find(key);
        ZELK_ASSERT(it != m_write_file_map.end());
        m_write_file_map.erase(it);
    }
    m_total--;
}

int CSDKMetrics::size(uint32_t mode) const {
    std::lock_guard lock(m_mutex);
    const Collections& files = mode == ObjectCollectionRead ? m_read_file_map : m_write_file_map;
    return static_cast<int>(files.size());
}

void CSDKMetrics::addBucket(const std::string& name) {
    std::lock_guard lock(m_mutex);
    m_buckets.insert(name);
}

void CSDKMetrics::delBucket(const std::string& name) {
    std::lock_guard lock(m_mutex);
    m_buckets.erase(name);
}

bool CSDKMetrics::isEmpty() const {
    std::lock_guard lock(m_mutex);
    return m_read_file_map.empty() && m_write_file_map.empty() && m_buckets.empty();
}

void CSDKMetrics::addErrorDN(const DataNodeId& node) {
    std::lock_guard lock(m_mutex);
    if (m_timer_id == 0)
        m_timer_id = CTimer::instance()->attach({&CSDKMetrics::time_slot_proc, this});
    m_errorNodes.push_back({kErrorPasses, node});
}

void CSDKMetrics::getErrorDN(std::vector<DataNodeId>& out) const {
    std::lock_guard lock(m_mutex);
    for (const ErrorDN& error : m_errorNodes) out.push_back(error.node);
}

void CSDKMetrics::time_slot_proc(long id) {
    std::lock_guard lock(m_mutex);
    ZELK_ASSERT(id == m_timer_id);
    m_errorNodes.remove_if([](ErrorDN& error) { return --error.countdown == 0; });
}

void CSDKMetrics::addObjRef() {
    std::lock_guard lock(m_mutex);
    m_object_cnt++;
}

void CSDKMetrics::releseObj() {
    std::lock_guard lock(m_mutex);
    if (--m_object_cnt == 0 && m_sem) m_sem->post();
}

void CSDKMetrics::releaseMetrics() {
    std::unique_lock lock(m_mutex);
    if (m_object_cnt == 0) return;
    ZELK_ASSERT(m_sem == nullptr);
    m_sem = std::make_unique<Infra::CSemaphore>(0);
    lock.unlock();
    m_sem->pend();
    lock.lock();
    m_sem.reset();
}

}  // namespace Norvale::ZELK
