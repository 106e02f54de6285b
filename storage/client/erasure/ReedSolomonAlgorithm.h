#pragma once

#include <cstdlib>
#include <memory>

#include "storage/client/erasure/ErasureAlgorithm.h"

namespace Norvale::ZELK {

// Reed-Solomon code over GF(2^8): any dataNum pieces give all others.
class ReedSolomonAlgorithm : public IErasureAlgorithm {
  public:
    static constexpr int kMaxPieces = 255;  // of data, and of parity

    bool init(uint16_t dataNum, uint16_t parityNum, uint32_t pieceSize) override;
    bool encode(const tagPieceInfo_t* data, const tagPieceInfo_t* parity) override;
    bool decode(const tagPieceInfo_t* data, const tagPieceInfo_t* parity) override;
    bool optimizeRecoverPieces(uint64_t rebuild, uint64_t candidate, uint64_t excluded,
                               uint64_t* result) override;

  private:
    struct Free {
        void operator()(void* memory) const { free(memory); }
    };

    int m_dataNum = 0;
    int m_parityNum = 0;
    uint32_t m_codedSize = 0;  // of a piece, raised to whole words
    std::unique_ptr<int, Free> m_matrix;
    std::unique_ptr<char, Free> m_tempBuf;  // a piece of zeros
};

}  // namespace Norvale::ZELK
