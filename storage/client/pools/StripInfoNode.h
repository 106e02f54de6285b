#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "storage/client/pools/DataPiece.h"

namespace Norvale::ZELK {

// One strip under way in one object: a piece for each data block, then one for each parity block.
// The arrays are indexed by block id. Taken from and given back to StripNodeMgr.
struct StripInfoNode {
    static constexpr unsigned kMaxPieces = 128;  // data and parity blocks of an object

    std::array<int8_t, kMaxPieces> mask{};  // 0 pending, 1 done, -1 failed
    uint16_t dataCnt = 0;                   // data pieces; fewer only in the last strip
    uint16_t objectId = 0;
    uint32_t offset = 0;  // of the strip's data in the object's
    int32_t pieceSize = 0;
    int32_t alignedPieceSize = 0;              // raised to a multiple of 16
    std::array<uint8_t, kMaxPieces> eof{};     // read: the block's data ends with this piece
    std::array<int32_t, kMaxPieces> result{};  // read: the error code that came with the piece
    uint64_t beginTime = 0;                    // microseconds
    std::vector<DataPiece*> strip;             // data pieces, not owned
    std::vector<DataPiece> ecInfo;             // parity pieces; fini gives their buffers back
    bool lenChecked = false;                   // read: the data lengths have been verified
    bool ecRead = false;                       // read: the parity pieces have been requested
    uint32_t seq = 0;                          // of the strip in its object
    uint64_t fileId = 0;

    // Clears everything and makes ECNum parity records without buffers. The object sets dataCnt,
    // objectId, strip, seq and fileId afterwards.
    void init(uint8_t dataNum, uint8_t ECNum, int pieceSize, uint32_t offset);
    void fini();

    // How many of the first `checkWidth` blocks ended with this strip.
    int eofCount(unsigned checkWidth) const;
};

}  // namespace Norvale::ZELK
