#pragma once

#include "storage/client/streams/BaseBuffer.h"

namespace Norvale::ZELK {

// Collects the bytes that a collection is given into strips, and keeps them until the object has
// acknowledged them. In the ring: pieces handed out, full pieces, the one being filled.
class CWriteBuffer : public CBaseBuffer {
  public:
    // `offset` is where in the collection the first byte goes.
    CWriteBuffer(uint32_t pieceSize, uint32_t stripDepth, uint32_t slots, uint64_t offset = 0);
    void setSize(uint32_t slots);  // only grows, and only before the first data

    // Copies what there is room for and returns its length.
    uint32_t putData(const char* data, uint32_t length);
    void setEOF();  // no more data comes

    // Adds the next full strip to `strip`, which is empty. After setEOF the last one may hold a
    // short piece and empty ones behind it. False when there is none.
    bool getStrip(std::vector<DataPiece*>& strip);

    // The oldest strip's `bytes` have been written.
    void consume(uint32_t bytes);

    bool empty() const;  // nothing waits to be handed out, not even a part of a piece

  private:
    uint32_t putDataToPiece(const char* data, uint32_t length);
    void finishTail();

    uint32_t m_noServicePieceCnt = 0;  // full and not yet handed out
    bool m_eof = false;
};

}  // namespace Norvale::ZELK
