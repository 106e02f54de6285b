#pragma once

#include <bit>
#include <cstdint>

namespace Norvale::ZELK {

enum PieceState : int32_t {
    pieceUnset = 0,
    pieceValid = 1,   // a source
    pieceLost = 2,    // to be made, into its buffer
    pieceAbsent = 3,  // neither there nor wanted; has no buffer
};

struct tagPieceInfo_t {
    char* buffer = nullptr;
    PieceState state = pieceUnset;
};

// One way to protect a strip; see CErasureCode for its operations.
class IErasureAlgorithm {
  public:
    virtual ~IErasureAlgorithm() = default;

    virtual bool init(uint16_t dataNum, uint16_t parityNum, uint32_t pieceSize) = 0;
    virtual bool encode(const tagPieceInfo_t* data, const tagPieceInfo_t* parity) = 0;
    virtual bool decode(const tagPieceInfo_t* data, const tagPieceInfo_t* parity) = 0;
    virtual bool optimizeRecoverPieces(uint64_t rebuild, uint64_t candidate, uint64_t excluded,
                                       uint64_t* result) = 0;

  protected:
    static int calPiecesCnt(uint64_t mask) { return std::popcount(mask); }
};

}  // namespace Norvale::ZELK
