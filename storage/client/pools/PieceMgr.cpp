#include "storage/client/pools/PieceMgr.h"

#include <cstdlib>
#include <cstring>

#include "platform/infra/AtExit.h"
#include "storage/protocol/runtime/Assert.h"
#include "storage/protocol/runtime/Log.h"
#include "storage/protocol/runtime/LogWriter.h"

namespace Norvale::ZELK {
namespace {

constexpr unsigned char s_free = 0xF1;
constexpr unsigned char s_used = 0x1F;
constexpr size_t kGrowStep = 16;  // buffers made at a time

// Stands behind every buffer; the state byte follows.
constexpr unsigned char back_mark[15] = {0x1a, 0x2b, 0x3c, 0x4d, 0x5e, 0x3f, 0x8c, 0x7d,
                                         0xea, 0xdb, 0xfc, 0xad, 0xac, 0xe3, 0x7c};
constexpr size_t kMarkSize = sizeof back_mark + 1;

constexpr long aligned(long size) {
    return (size + CPieceMgr::kAlignment - 1) / CPieceMgr::kAlignment * CPieceMgr::kAlignment;
}

}  // namespace

CPieceData::CPieceData(long size) : m_size(size) {
    ZELK_ASSERT(size > 0 && size % CPieceMgr::kAlignment == 0);
}

CPieceData::~CPieceData() {
    logLeaks();
    reserve();
}

void CPieceData::logLeaks() const {
    const size_t used = created() - idle();
    if (used > 0)
        zelkLogError("[MEMMGR:%s:%d] mem leak %d!\n", __func__, __LINE__, static_cast<int>(used));
}

char* CPieceData::construct() const {
    void* buffer = aligned_alloc(CPieceMgr::kAlignment, m_size + kMarkSize);
    if (!buffer) return nullptr;
    auto* piece = static_cast<char*>(buffer);
    memcpy(piece + m_size, back_mark, sizeof back_mark);
    state(piece) = s_free;
    return piece;
}

unsigned char& CPieceData::state(char* piece) const {
    return reinterpret_cast<unsigned char&>(piece[m_size + sizeof back_mark]);
}

char* CPieceData::get() {
    std::unique_lock lock(m_mutex);
    if (m_free.empty()) {
        for (size_t i = 0; i < kGrowStep; i++)
            if (char* piece = construct()) m_free.push_back(piece);
        m_created += m_free.size();
        ZELK_ASSERT(!m_free.empty() && "no mem");
    }
    char* piece = m_free.back();
    m_free.pop_back();
    lock.unlock();
    state(piece) = s_used;
    return piece;
}

void CPieceData::put(char* piece) {
    ZELK_ASSERT(memcmp(piece + m_size, back_mark, sizeof back_mark) == 0 && state(piece) == s_used);
    state(piece) = s_free;
    std::lock_guard lock(m_mutex);
    m_free.push_back(piece);
}

void CPieceData::reserve() {
    std::lock_guard lock(m_mutex);
    for (char* piece : m_free) free(piece);
    m_created -= m_free.size();
    m_free.clear();
}

size_t CPieceData::created() const {
    std::lock_guard lock(m_mutex);
    return m_created;
}

size_t CPieceData::idle() const {
    std::lock_guard lock(m_mutex);
    return m_free.size();
}

CPieceMgr* CPieceMgr::instance() {
    static CPieceMgr* const manager = [] {
        CLog::instance();  // made first, so that the log ends after the pools
        Infra::atExit([] { instance()->stop(); });
        return new CPieceMgr;
    }();
    return manager;
}

CPieceMgr::CPieceMgr() : m_thread("CPieceMgr", {&CPieceMgr::reserve, this}) {}

void CPieceMgr::stop() {
    m_thread.stop();
    std::lock_guard lock(m_mutex);
    for (const auto& pool : m_pools) pool->logLeaks();
}

char* CPieceMgr::get(long size) {
    return get_mgr(aligned(size))->get();
}

void CPieceMgr::put(void* piece, long size) {
    std::unique_lock lock(m_mutex);
    CPieceData* pool = find(aligned(size));
    lock.unlock();
    ZELK_ASSERT(pool);
    pool->put(static_cast<char*>(piece));
}

CPieceData* CPieceMgr::get_mgr(long size) {
    std::lock_guard lock(m_mutex);
    if (CPieceData* pool = find(size)) return pool;
    return m_pools.emplace_back(std::make_unique<CPieceData>(size)).get();
}

CPieceData* CPieceMgr::find(long size) const {
    for (const auto& pool : m_pools)
        if (pool->size() == size) return pool.get();
    return nullptr;
}

void CPieceMgr::reserve() {
    std::lock_guard lock(m_mutex);
    for (const auto& pool : m_pools) pool->reserve();
}

}  // namespace Norvale::ZELK
