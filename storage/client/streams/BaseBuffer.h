#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "storage/client/pools/DataPiece.h"

namespace Norvale::ZELK {

// The ring of pieces between a collection stream and its object. Pieces get their memory when
// they are first used and keep it. Not thread-safe: the stream calls it under its own lock.
class CBaseBuffer {
  public:
    CBaseBuffer(const CBaseBuffer&) = delete;
    CBaseBuffer& operator=(const CBaseBuffer&) = delete;

    // Only grows, and only while no piece holds data or is handed out.
    void setSize(uint32_t slots);

  protected:
    // A strip has `stripDepth` pieces. All numbers are above 0.
    CBaseBuffer(uint32_t pieceSize, uint32_t stripDepth, uint32_t slots, uint64_t offset);
    ~CBaseBuffer();

    uint32_t slots() const { return static_cast<uint32_t>(m_ring.size()); }
    bool bufferIsFull() const { return m_validPieceCnt == slots(); }

    // The slot that stands `distance` behind the header piece.
    std::unique_ptr<DataPiece>& slot(uint32_t distance) {
        return m_ring[(m_headerPieceIndex + distance) % slots()];
    }
    DataPiece& piece(uint32_t distance) { return *slot(distance); }

    void newPiece(DataPiece& piece) const;  // gives it memory
    void moveHeader(int distance);          // the pieces it passes are no longer valid
    void logTimeCost(const DataPiece& piece) const;

    const uint32_t m_pieceSize;
    const uint32_t m_stripDepth;
    uint64_t m_offset;             // in the collection: of the next byte put in or taken out
    uint32_t m_validPieceCnt = 0;  // in use, from the header piece on

  private:
    std::vector<std::unique_ptr<DataPiece>> m_ring;
    uint32_t m_headerPieceIndex = 0;
};

}  // namespace Norvale::ZELK
