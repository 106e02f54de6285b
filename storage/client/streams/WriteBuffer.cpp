#include "storage/client/streams/WriteBuffer.h"

#include <algorithm>
#include <cstring>

#include "platform/infra/Time.h"
#include "storage/protocol/runtime/Assert.h"
#include "storage/protocol/runtime/Log.h"

namespace Norvale::ZELK {

CWriteBuffer::CWriteBuffer(uint32_t pieceSize, uint32_t stripDepth, uint32_t slots, uint64_t offset)
    : CBaseBuffer(pieceSize, stripDepth, slots) {
    m_offset = offset;
}

void CWriteBuffer::setSize(uint32_t slots) {
    ZELK_ASSERT(empty());
    setMaxPieces(slots);
}

uint32_t CWriteBuffer::putData(const char* data, uint32_t length) {
    ZELK_ASSERT(data);
    uint32_t done = 0;
    while (done < length && !bufferIsFull()) done += putDataToPiece(data + done, length - done);
    zelkLogDebug("#%d,CBuffer::%s %d, %p:tail=%d, noService=%u, valid=%u, offset=%lu\n", 0,
                 __func__, __LINE__, static_cast<const void*>(this), slot(m_validPieceCnt),
                 m_noServicePieceCnt, m_validPieceCnt, m_offset);
    return done;
}

uint32_t CWriteBuffer::putDataToPiece(const char* data, uint32_t length) {
    DataPiece& tail = piece(m_validPieceCnt);
    if (tail.len == 0) {
        newPiece(tail);
        tail.fileOffset = m_offset;
        tail.buffeFree = Infra::CTime::getCurrentMicroSecond();
    }
    const uint32_t count = std::min(m_pieceSize - tail.len, length);
    memcpy(tail.buf + tail.len, data, count);
    tail.len += count;
    m_offset += count;
    if (tail.len == m_pieceSize) finishTail();
    return count;
}

void CWriteBuffer::finishTail() {
    m_validPieceCnt++;
    m_noServicePieceCnt++;
}

void CWriteBuffer::setEOF() {
    if (!m_eof && !bufferIsFull() && piece(m_validPieceCnt).len > 0) finishTail();
    m_eof = true;
}

bool CWriteBuffer::getStrip(std::vector<DataPiece*>& strip) {
    ZELK_ASSERT(strip.empty());
    if (m_noServicePieceCnt == 0 || (m_noServicePieceCnt < m_stripDepth && !m_eof)) return false;
    const uint32_t current = m_validPieceCnt - m_noServicePieceCnt;
    if (current + m_stripDepth > maxPieces()) return false;  // no room for the empty pieces yet

    const uint64_t now = Infra::CTime::getCurrentMicroSecond();
    for (uint32_t i = 0; i < m_stripDepth; i++) {
        DataPiece& next = piece(current + i);
        newPiece(next);
        next.total = now;
        next.buffeFree = next.len > 0 ? now - next.buffeFree : 0;
        strip.push_back(&next);
    }
    m_noServicePieceCnt -= std::min(m_noServicePieceCnt, m_stripDepth);
    return true;
}

void CWriteBuffer::consume(uint32_t bytes) {
    const uint32_t pieceCnt = bytes / m_pieceSize + (bytes % m_pieceSize != 0);
    ZELK_ASSERT(pieceCnt <= m_stripDepth);
    ZELK_ASSERT(pieceCnt <= m_validPieceCnt - m_noServicePieceCnt);
    for (uint32_t i = 0; i < pieceCnt; i++) {
        finishPiece(piece(0));
        cleanPieceInfo(piece(0));
        switchHeader(1);
    }
    zelkLogDebug("#%d,CBuffer::%s %d, %p:after header=%d, valid=%u\n", 0, __func__, __LINE__,
                 static_cast<const void*>(this), slot(0), m_validPieceCnt);
}

bool CWriteBuffer::empty() const {
    return m_noServicePieceCnt == 0 && (bufferIsFull() || piece(m_validPieceCnt).len == 0);
}

}  // namespace Norvale::ZELK
