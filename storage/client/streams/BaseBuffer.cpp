#include "storage/client/streams/BaseBuffer.h"

#include "platform/infra/Time.h"
#include "storage/client/pools/PieceMgr.h"
#include "storage/client/pools/TimeCost.h"
#include "storage/protocol/runtime/Assert.h"
#include "storage/protocol/runtime/Log.h"

namespace Norvale::ZELK {

CBaseBuffer::CBaseBuffer(uint32_t pieceSize, uint32_t stripDepth, uint32_t slots)
    : m_pieceSize(pieceSize), m_stripDepth(stripDepth) {
    ZELK_ASSERT(pieceSize > 0 && stripDepth > 0 && slots > 0);
    setMaxPieces(slots);
}

CBaseBuffer::~CBaseBuffer() {
    for (const auto& piece : m_ring)
        if (piece->buf) CPieceMgr::instance()->put(piece->buf, m_pieceSize);
}

void CBaseBuffer::setMaxPieces(uint32_t slots) {
    slots = (slots + m_stripDepth - 1) / m_stripDepth * m_stripDepth;
    ZELK_ASSERT(maxPieces() <= slots);
    ZELK_ASSERT(m_validPieceCnt == 0);
    while (maxPieces() < slots) m_ring.push_back(std::make_unique<DataPiece>());
}

int CBaseBuffer::slot(int distance) const {
    const int slots = static_cast<int>(maxPieces());
    return (m_headerPieceIndex + distance + slots) % slots;
}

void CBaseBuffer::newPiece(DataPiece& piece) const {
    if (!piece.buf) piece.buf = CPieceMgr::instance()->get(m_pieceSize);
}

void CBaseBuffer::switchHeader(int distance) {
    m_headerPieceIndex = slot(distance);
    m_validPieceCnt -= distance;
}

void CBaseBuffer::cleanPieceInfo(DataPiece& piece) {
    piece.fileOffset = 0;
    piece.len = 0;
    piece.answer = nullptr;
    piece.confirmed = true;
}

void CBaseBuffer::finishPiece(DataPiece& piece) {
    piece.total = Infra::CTime::getCurrentMicroSecond() - piece.total;
    if (isTimeCostLogged())
        zelkLogError(
            "TimeCost[Piece]:fileId=%lu,objId=%u,objOffset=%u,fileOffset=%lu,buffeFree=%lu,"
            "dnSend=%lu,dnReceive=%lu,total=%lu\n",
            piece.fileId, piece.objId, piece.objOffset, piece.fileOffset, piece.buffeFree,
            piece.dnSend, piece.dnReceive, piece.total);
}

}  // namespace Norvale::ZELK
