#include "storage/base/net/FileBuffer.h"

#include <algorithm>
#include <cstring>

#include "platform/infra/Assert.h"

namespace Norvale::NetFramework {

constexpr size_t kFirstBlocks = 64;
constexpr size_t kMostBlocks = 257;

CNBufPool& CNBufPool::instance() {
    static CNBufPool& pool = *new CNBufPool;  // files may be closed until the very end
    return pool;
}

CNBufPool::CNBufPool() {
    for (size_t i = 0; i < kFirstBlocks; i++) m_free.emplace_back(new char[kBlockSize]);
}

CNBufPool::Block CNBufPool::Pop() {
    std::unique_lock lock(m_mutex);
    if (m_free.empty()) {
        lock.unlock();
        return Block(new char[kBlockSize]);
    }
    Block block = std::move(m_free.back());
    m_free.pop_back();
    return block;
}

void CNBufPool::Push(Block block) {
    std::lock_guard lock(m_mutex);
    if (m_free.size() < kMostBlocks) m_free.push_back(std::move(block));
}

int CNBufPool::Size() {
    std::lock_guard lock(m_mutex);
    return static_cast<int>(m_free.size());
}

char* CNFileBuf::Malloc() {
    if (!m_memory) m_memory = CNBufPool::instance().Pop();
    return m_memory.get();
}

void CNFileBuf::Reset() {
    if (m_memory) CNBufPool::instance().Push(std::move(m_memory));
    m_file_offset = -1;
    m_buf_offset = 0;
    dirty = endOfFile = false;
    state = idle;
}

unsigned CNFileBuf::Read(void* to, unsigned length, int64_t offset) const {
    INFRA_ASSERT(m_file_offset >= 0 && offset >= m_file_offset);
    INFRA_ASSERT(offset - m_file_offset <= m_buf_offset);
    const auto at = static_cast<unsigned>(offset - m_file_offset);
    const unsigned count = std::min(length, m_buf_offset - at);
    if (count > 0) memcpy(to, m_memory.get() + at, count);
    return count;
}

unsigned CNFileBuf::Write(const void* from, unsigned length, int64_t offset) {
    INFRA_ASSERT(m_file_offset >= 0 && offset >= m_file_offset);
    INFRA_ASSERT(offset - m_file_offset <= m_buf_offset);
    const auto at = static_cast<unsigned>(offset - m_file_offset);
    const unsigned count = std::min(length, kSize - at);
    memcpy(Malloc() + at, from, count);
    m_buf_offset = std::max(m_buf_offset, at + count);
    dirty = true;
    return count;
}

}  // namespace Norvale::NetFramework
