#pragma once

#include "storage/client/erasure/ErasureAlgorithm.h"

namespace Norvale::ZELK {

// Striping without parity: a lost piece stays lost.
class StripeNotAlgorithm : public IErasureAlgorithm {
  public:
    bool init(uint16_t, uint16_t, uint32_t) override { return true; }
    bool encode(const tagPieceInfo_t*, const tagPieceInfo_t*) override { return true; }
    bool decode(const tagPieceInfo_t*, const tagPieceInfo_t*) override { return true; }
    bool optimizeRecoverPieces(uint64_t, uint64_t, uint64_t, uint64_t*) override { return true; }
};

}  // namespace Norvale::ZELK
