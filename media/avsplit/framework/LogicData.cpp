#include "media/avsplit/framework/LogicData.h"

#include <algorithm>
#include <climits>
#include <cstring>
#include <new>
#include <utility>

#include "media/avsplit/include/avsplit.h"
#include "media/common/Annexb.h"
#include "media/common/Bytes.h"

namespace Norvale::Avsplit {
namespace {
constexpr int kFirstCapacity = 16384;
}

int CLogicData::Init(int) {
    ClearBuffer();
    for (Bytes* bytes : {&m_kept, &m_saved}) {
        if (bytes->capacity) continue;
        bytes->storage.reset(new (std::nothrow) unsigned char[kFirstCapacity]);
        if (!bytes->storage) return SP_ERROR_SYSTEM_OUT_OF_MEMORY;
        bytes->capacity = kFirstCapacity;
    }
    return SP_SUCCESS;
}

// Never moves bytes within their storage: frames may point at them.
bool CLogicData::append(Bytes& to, const unsigned char* data, int length) {
    if (length == 0) return true;
    if (length > to.capacity - to.head - to.size) {
        const int64_t needed = int64_t{to.size} + length;
        if (needed > INT_MAX) return false;
        Bytes grown = std::exchange(m_spare, {});
        if (needed > grown.capacity) {
            int64_t capacity = std::max<int64_t>({needed, int64_t{to.size} * 2, kFirstCapacity});
            grown.capacity = static_cast<int>(std::min<int64_t>(capacity, INT_MAX));
            grown.storage.reset(
                new (std::nothrow) unsigned char[static_cast<size_t>(grown.capacity)]);
            if (!grown.storage) return false;
        }
        if (to.size) std::memcpy(grown.storage.get(), to.data(), static_cast<size_t>(to.size));
        grown.size = to.size;
        m_replaced.push_back(std::exchange(to, std::move(grown)));
    }
    std::memcpy(to.data() + to.size, data, static_cast<size_t>(length));
    to.size += length;
    return true;
}

// Keeps one: fresh memory costs more than all else here.
void CLogicData::freeReplaced() {
    for (Bytes& bytes : m_replaced)
        if (bytes.capacity > m_spare.capacity) m_spare = std::move(bytes);
    m_spare.clear();
    m_replaced.clear();
}

bool CLogicData::takeFromBlock(int length) {
    if (!append(m_kept, m_block, length)) return false;
    m_block += length;
    m_blockSize -= length;
    return true;
}

unsigned char* CLogicData::GetData(int index, int length) {
    if (IsParameterValid(index, length) && index >= m_kept.size)
        return m_block + (index - m_kept.size);
    return GetOwnData(index, length);
}

unsigned char* CLogicData::GetOwnData(int index, int length) {
    if (!IsParameterValid(index, length)) return nullptr;
    int missing = index + length - m_kept.size;
    if (missing > 0 && !takeFromBlock(missing)) return nullptr;
    return m_kept.data() + index;
}

bool CLogicData::GetShortValue(int index, unsigned short& value) const {
    if (!IsParameterValid(index, 2)) return false;
    value = static_cast<unsigned short>(GetByte(index) << 8 | GetByte(index + 1));
    return true;
}

std::span<const unsigned char> CLogicData::GetRun(int index) const {
    if (!IsIndexValid(index)) return {};
    if (index < m_kept.size)
        return {m_kept.data() + index, static_cast<size_t>(m_kept.size - index)};
    return {m_block + (index - m_kept.size), static_cast<size_t>(Size() - index)};
}

// Makes the saved bytes the window. Leaves m_replaced to the caller.
void CLogicData::beginPass() {
    int consumed = m_savedFrom < 0 ? Size() : m_savedFrom;
    m_nHasDeletedDataLen += consumed;
    m_delivered = m_savedFrom < 0 ? 0 : std::max(0, m_delivered - consumed);
    m_searched = m_savedFrom < 0 ? 0 : std::max(0, m_searched - consumed);
    if (m_savedFrom < 0)
        m_kept.clear();
    else if (m_savedInPlace)
        m_kept.dropFront(m_savedFrom);
    else
        std::swap(m_kept, m_saved);
    m_savedFrom = -1;
    m_block = nullptr;
    m_blockSize = 0;
    m_attached = true;
    m_atEnd = false;
}

int CLogicData::JoinData(unsigned char* block, int length) {
    if (!block) return SP_ERROR_SYSTEM_OUT_OF_MEMORY;
    if (length < 0) return SP_ERROR_PARAMETER;
    beginPass();
    if (length > INT_MAX - m_kept.size) {  // the kept bytes stay for a later call
        SetCurParseIndex(0);
        return SP_ERROR_SYSTEM_OUT_OF_MEMORY;
    }
    freeReplaced();
    if (m_kept.head >= m_kept.size) {  // wins back more room than it copies
        if (m_kept.size)
            std::memcpy(m_kept.storage.get(), m_kept.data(), static_cast<size_t>(m_kept.size));
        m_kept.head = 0;
    }
    m_block = block;
    m_blockSize = length;
    return SP_SUCCESS;
}

void CLogicData::JoinSaved() {
    beginPass();
    if (m_saved.storage) {  // the window of the pass before: not to be written again
        m_replaced.push_back(std::exchange(m_saved, {}));
    }
    m_atEnd = true;
}

int CLogicData::SetCurParseIndex(int index) {
    if (!m_attached) return SP_ERROR_SYSTEM_OUT_OF_MEMORY;
    m_savedFrom = -1;
    if (!IsIndexValid(index)) return SP_ERROR_PARAMETER;
    m_savedInPlace = index < m_kept.size;
    if (m_savedInPlace) {
        if (!takeFromBlock(m_blockSize)) return SP_ERROR_SYSTEM_OUT_OF_MEMORY;
    } else {
        m_saved.clear();
        int consumed = index - m_kept.size;
        if (!append(m_saved, m_block + consumed, m_blockSize - consumed))
            return SP_ERROR_SYSTEM_OUT_OF_MEMORY;
    }
    m_savedFrom = index;
    return SP_SUCCESS;
}

void CLogicData::DropSaved() {
    m_savedFrom = -1;
}

int CLogicData::GetRemainData(unsigned char** data, int* size) {
    if (!data || !size) return SP_ERROR_PARAMETER;
    *data = nullptr;
    *size = 0;
    if (m_savedFrom < 0) return SP_SUCCESS;
    *data = m_savedInPlace ? m_kept.data() + m_savedFrom : m_saved.data();
    *size = m_savedInPlace ? m_kept.size - m_savedFrom : m_saved.size;
    return SP_SUCCESS;
}

void CLogicData::SetKeyPos(int64_t streamStart, int64_t frameStart) {
    m_nStreamStartPos = streamStart;
    m_nFrameStartPos = frameStart;
}

void CLogicData::GetKeyPos(int64_t& streamStart, int64_t& frameStart) const {
    streamStart = m_nStreamStartPos + m_nHasDeletedDataLen;
    frameStart = m_nFrameStartPos + m_nHasDeletedDataLen;
}

void CLogicData::ClearBuffer() {
    m_kept.clear();
    m_saved.clear();
    freeReplaced();
    m_block = nullptr;
    m_blockSize = 0;
    m_attached = m_atEnd = false;
    m_savedFrom = -1;
    m_delivered = m_searched = 0;
    m_nHasDeletedDataLen = m_nFrameStartPos = m_nStreamStartPos = 0;
}

int findStartCode(const CLogicData& window, int from) {
    while (from < window.Size()) {
        std::span<const unsigned char> run = window.GetRun(from);
        size_t found = Media::findStartCode(run);
        if (found < run.size()) return from + static_cast<int>(found);
        // A start code may lie across the end of the run.
        int end = from + static_cast<int>(run.size());
        for (int i = std::max(from, end - 2); i < end && i + 3 <= window.Size(); ++i)
            if (!window[i] && !window[i + 1] && window[i + 2] == 1) return i;
        from = end;
    }
    return window.Size();
}

int findByte(const CLogicData& window, int from, unsigned char byte) {
    while (from < window.Size()) {
        const std::span<const unsigned char> run = window.GetRun(from);
        const void* found = std::memchr(run.data(), byte, run.size());
        if (found)
            return from + static_cast<int>(static_cast<const unsigned char*>(found) - run.data());
        from += static_cast<int>(run.size());
    }
    return window.Size();
}

int findNonZero(const CLogicData& window, int from) {
    while (from < window.Size()) {
        const std::span<const unsigned char> run = window.GetRun(from);
        const size_t zeros = Media::countZeros(run);
        from += static_cast<int>(zeros);
        if (zeros < run.size()) break;
    }
    return from;
}

}  // namespace Norvale::Avsplit
