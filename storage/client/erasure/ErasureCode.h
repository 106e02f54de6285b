#pragma once

#include <cstdint>
#include <memory>

#include "storage/client/erasure/ErasureAlgorithm.h"

namespace Norvale::ZELK {

// What the metadata server may name. The number of pieces alone decides what is used.
enum ECAlgorithm : uint32_t { defaultAlgorithm = 1, maxAlgorithm = 4 };

// Computes the parity pieces of a strip and rebuilds lost pieces. Without parity pieces the data
// is only striped; a single data piece is copied; all else is Reed-Solomon code over GF(2^8).
// Used by one thread at a time; objects work in parallel. Failures leave a line in the log and
// set no last error.
class CErasureCode {
  public:
    // Chooses the fastest arithmetic that the processors have. Once per process, before any init.
    static void setup();

    // May be called again. Before it has succeeded the other operations fail.
    bool init(uint16_t dataNum, uint16_t parityNum, uint32_t pieceSize, ECAlgorithm algorithm);

    // `data` and `parity` have dataNum and parityNum entries; their buffers come from
    // CPieceMgr, or are aligned to 16 bytes and have room for whole multiples of that.

    // Fills the parity pieces. Absent data pieces count as zeros.
    bool encode(const tagPieceInfo_t* data, const tagPieceInfo_t* parity);

    // Rebuilds the lost pieces from the valid ones. Lost and absent pieces together may be no
    // more than parityNum.
    bool decode(const tagPieceInfo_t* data, const tagPieceInfo_t* parity);

    // Chooses which pieces to read for a rebuild: enough of `candidate` without `excluded`.
    // Bit i of a mask is piece i, the parity pieces behind the data pieces.
    bool optimizeRecoverPieces(uint64_t rebuild, uint64_t candidate, uint64_t excluded,
                               uint64_t* result);

  private:
    std::unique_ptr<IErasureAlgorithm> m_algorithm;
};

}  // namespace Norvale::ZELK
