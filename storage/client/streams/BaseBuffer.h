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

  protected:
    // A strip has `stripDepth` pieces; `slots` is raised to whole strips. All numbers are above 0.
    CBaseBuffer(uint32_t pieceSize, uint32_t stripDepth, uint32_t slots);
    ~CBaseBuffer();

    // The ring never shrinks, and is only changed while no piece is in use.
    void setMaxPieces(uint32_t slots);
    uint32_t maxPieces() const { return static_cast<uint32_t>(m_ring.size()); }
    bool bufferIsFull() const { return m_validPieceCnt == maxPieces(); }

    // The slot so many places behind the header piece; before it, if negative.
    int slot(int distance) const;
    DataPiece& piece(int distance) const { return *m_ring[slot(distance)]; }
    void swapPieces(int distance, int other) { m_ring[slot(distance)].swap(m_ring[slot(other)]); }

    void newPiece(DataPiece& piece) const;  // gives it memory
    void switchHeader(int distance);        // the pieces it passes are no longer valid, or again
    static void cleanPieceInfo(DataPiece& piece);
    static void finishPiece(DataPiece& piece);  // it came back from the object

    const uint32_t m_pieceSize;
    const uint32_t m_stripDepth;
    uint64_t m_offset = 0;         // in the collection: of the next byte put in or taken out
    uint32_t m_validPieceCnt = 0;  // in use, from the header piece on

  private:
    std::vector<std::unique_ptr<DataPiece>> m_ring;
    int m_headerPieceIndex = 0;
};

}  // namespace Norvale::ZELK
