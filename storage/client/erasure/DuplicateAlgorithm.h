#pragma once

#include "storage/client/erasure/ErasureAlgorithm.h"

namespace Norvale::ZELK {

// One data piece; every parity piece is a copy of it.
class DuplicateAlgorithm : public IErasureAlgorithm {
  public:
    bool init(uint16_t dataNum, uint16_t parityNum, uint32_t pieceSize) override;
    bool encode(const tagPieceInfo_t* data, const tagPieceInfo_t* parity) override;
    bool decode(const tagPieceInfo_t* data, const tagPieceInfo_t* parity) override;
    bool optimizeRecoverPieces(uint64_t rebuild, uint64_t candidate, uint64_t excluded,
                               uint64_t* result) override;

  private:
    uint16_t m_parityNum = 0;
    uint32_t m_pieceSize = 0;
};

}  // namespace Norvale::ZELK
