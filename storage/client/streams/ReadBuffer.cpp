#include "storage/client/streams/ReadBuffer.h"

#include <algorithm>
#include <cstring>
#include <limits>

#include "platform/infra/Time.h"
#include "storage/protocol/runtime/Assert.h"
#include "storage/protocol/runtime/Log.h"

namespace Norvale::ZELK {
namespace {

constexpr uint64_t kNotCut = std::numeric_limits<uint64_t>::max();

}  // namespace

CReadBuffer::CReadBuffer(uint32_t pieceSize, uint32_t stripDepth, uint32_t slots)
    : CBaseBuffer(pieceSize, stripDepth, slots) {}

void CReadBuffer::setSize(uint32_t slots) {
    ZELK_ASSERT(m_keptPieceCnt == 0);
    setMaxPieces(slots);
}

bool CReadBuffer::getStrip(std::vector<DataPiece*>& strip) {
    ZELK_ASSERT(strip.empty());
    if (m_validPieceCnt + m_stripDepth > maxPieces()) return false;
    m_keptPieceCnt = std::min(m_keptPieceCnt, maxPieces() - m_validPieceCnt - m_stripDepth);
    const uint64_t now = Infra::CTime::getCurrentMicroSecond();
    for (uint32_t i = 0; i < m_stripDepth; i++) {
        DataPiece& next = piece(m_validPieceCnt++);
        newPiece(next);
        cleanPieceInfo(next);
        next.total = now;
        strip.push_back(&next);
    }
    m_noBackPieceCnt += m_stripDepth;
    logState(__func__);
    return true;
}

void CReadBuffer::putStrip(uint32_t bytes, bool confirmed) {
    ZELK_ASSERT(m_noBackPieceCnt >= m_stripDepth);
    ZELK_ASSERT(bytes <= uint64_t{m_pieceSize} * m_stripDepth);
    if (bytes > 0) confirmLastStrip(kNotCut);
    for (uint32_t i = 0; i < m_stripDepth; i++) {
        const uint32_t length = std::min(bytes, m_pieceSize);
        if (length > 0)
            changePieceData(length, confirmed);
        else
            removePiece(receivedPieces());
        m_noBackPieceCnt--;
        bytes -= length;
    }
    logState(__func__);
}

void CReadBuffer::changePieceData(uint32_t bytes, bool confirmed) {
    DataPiece& current = piece(receivedPieces());
    current.len = bytes;
    current.confirmed = confirmed;
    current.fileOffset = m_readOffset;
    m_readOffset += bytes;
    if (!confirmed) m_unconfirmedLen += bytes;
    finishPiece(current);
}

// Makes a piece free again; those behind it move up and keep their order.
void CReadBuffer::removePiece(int distance) {
    m_validPieceCnt--;
    for (int i = distance; i < static_cast<int>(m_validPieceCnt); i++) swapPieces(i, i + 1);
}

uint32_t CReadBuffer::getData(char* buffer, uint32_t length) {
    uint32_t taken = 0;
    while (taken < length && m_offset < m_readOffset - m_unconfirmedLen) {
        const DataPiece& head = piece(0);
        ZELK_ASSERT(receivedPieces() > 0 && head.confirmed);
        const auto position = static_cast<uint32_t>(m_offset - head.fileOffset);
        ZELK_ASSERT(position < head.len);
        const uint32_t count = std::min(length - taken, head.len - position);
        if (buffer) memcpy(buffer + taken, head.data() + position, count);
        taken += count;
        m_offset += count;
        if (position + count == head.len) readOn(1);
    }
    logState(__func__);
    return taken;
}

void CReadBuffer::readOn(int pieces) {
    switchHeader(pieces);
    m_keptPieceCnt += pieces;
}

// The unconfirmed bytes are the last ones received. What lies beyond the file's length is cut.
void CReadBuffer::confirmLastStrip(uint64_t fileLength) {
    for (int i = receivedPieces() - 1; m_unconfirmedLen > 0; i--) {
        ZELK_ASSERT(i >= 0);
        DataPiece& last = piece(i);
        ZELK_ASSERT(!last.confirmed && last.len <= m_unconfirmedLen);
        m_unconfirmedLen -= last.len;
        last.confirmed = true;
        if (last.fileOffset + last.len <= fileLength) continue;
        const uint64_t end = std::max(last.fileOffset, fileLength);
        m_readOffset -= last.fileOffset + last.len - end;
        last.len = static_cast<uint32_t>(end - last.fileOffset);
        if (last.len == 0) removePiece(i);
    }
}

void CReadBuffer::setClosed(uint64_t fileLength) {
    confirmLastStrip(fileLength);
    logState(__func__);
}

uint64_t CReadBuffer::setOffset(uint64_t offset, bool reset) {
    ZELK_ASSERT(offset % m_pieceSize == 0);
    ZELK_ASSERT(m_noBackPieceCnt == 0);
    m_offset = offset;
    const int valid = static_cast<int>(m_validPieceCnt);
    for (int i = -static_cast<int>(m_keptPieceCnt); i < valid && !reset; i++) {
        const DataPiece& held = piece(i);
        if (!held.confirmed || offset < held.fileOffset || offset - held.fileOffset >= held.len)
            continue;
        readOn(i);
        logState(__func__);
        return m_readOffset;
    }

    m_validPieceCnt = m_keptPieceCnt = m_unconfirmedLen = 0;
    m_readOffset = offset;
    logState(__func__);
    return m_readOffset;
}

void CReadBuffer::logState(const char* function) const {
    zelkLogDebug(
        "#%d,CBuffer::%s %d, %p:head=%d, current=%d, tail=%d, valid=%u, noBack=%u, offset=%lu, "
        "readOffset=%lu, unconfirmed=%u\n",
        0, function, __LINE__, static_cast<const void*>(this), slot(0), slot(receivedPieces()),
        slot(m_validPieceCnt), m_validPieceCnt, m_noBackPieceCnt, m_offset, m_readOffset,
        m_unconfirmedLen);
}

}  // namespace Norvale::ZELK
