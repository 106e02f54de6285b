#pragma once

#include "storage/client/streams/BaseBuffer.h"

namespace Norvale::ZELK {

// Hands out strips of free pieces for an object to fill, and gives their bytes to the reader in
// order. Pieces that have been read stay for short seeks back until their slots are needed.
// In the ring: kept pieces, unread ones (the header piece is the first), those handed out.
class CReadBuffer : public CBaseBuffer {
  public:
    CReadBuffer(uint32_t pieceSize, uint32_t stripDepth, uint32_t slots);
    void setSize(uint32_t slots);  // only grows, and only before the first strip

    uint32_t maxStrips() const { return maxPieces() / m_stripDepth; }
    uint32_t freeStrips() const { return (maxPieces() - m_validPieceCnt) / m_stripDepth; }

    // Adds the pieces of one strip to `strip`, which is empty. False when the ring is full.
    bool getStrip(std::vector<DataPiece*>& strip);

    // The answer to the strip that was handed out first: `bytes` of it were filled, without a
    // gap. 0 gives it back. Bytes that are not confirmed are held back until later ones come or
    // setClosed is called.
    void putStrip(uint32_t bytes, bool confirmed);

    // Copies up to `length` bytes and returns their number. A null buffer drops them.
    uint32_t getData(char* buffer, uint32_t length);

    // Moves the reader to `offset`, a multiple of the piece size, while no strip is handed out.
    // What the buffer holds stays if `offset` lies in it, unless `reset`. Returns the offset from
    // which the next strip must be read.
    uint64_t setOffset(uint64_t offset, bool reset);

    // The collection has its final length: unconfirmed bytes beyond it are dropped.
    void setClosed(uint64_t fileLength);

  private:
    int receivedPieces() const { return static_cast<int>(m_validPieceCnt - m_noBackPieceCnt); }
    void changePieceData(uint32_t bytes, bool confirmed);
    void removePiece(int distance);
    void confirmLastStrip(uint64_t fileLength);
    void readOn(int pieces);  // moves the reader's piece; back, if negative
    void logState(const char* function) const;

    uint64_t m_readOffset = 0;      // in the collection: behind the last byte received
    uint32_t m_unconfirmedLen = 0;  // bytes received that are not confirmed
    uint32_t m_noBackPieceCnt = 0;  // handed out
    uint32_t m_keptPieceCnt = 0;    // read, before the header piece
};

}  // namespace Norvale::ZELK
