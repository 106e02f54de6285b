#include "storage/client/erasure/ErasureCode.h"

#include "storage/client/erasure/DuplicateAlgorithm.h"
#include "storage/client/erasure/JerasureApi.h"
#include "storage/client/erasure/ReedSolomonAlgorithm.h"
#include "storage/client/erasure/StripeNotAlgorithm.h"
#include "storage/protocol/runtime/Log.h"

namespace Norvale::ZELK {

void CErasureCode::setup() {
    const bool supported = JerasureApi::isSupportJerasure_2_0();
    zelkLogInfo(supported
                    ? "cpu support jerasure2.0, so use SSE and so on\n"
                    : "cpu not support jerasure2.0 so use jerasure1.2,not use SSE and so on\n");
    JerasureApi::configureJerasureVersion(supported ? "2.0" : "1.2");
}

bool CErasureCode::init(uint16_t dataNum, uint16_t parityNum, uint32_t pieceSize,
                        ECAlgorithm algorithm) {
    m_algorithm.reset();
    if (dataNum > ReedSolomonAlgorithm::kMaxPieces ||
        parityNum > ReedSolomonAlgorithm::kMaxPieces) {
        zelkLogWarn("#%d,CErasureCode::%s %d error, data or parity bigger than 255!\n", 0, __func__,
                    __LINE__);
        return false;
    }
    if (algorithm >= maxAlgorithm) {
        zelkLogWarn("#%d,CErasureCode::%s %d algorithm(%d) is larger than maxAlgorithm!\n", 0,
                    __func__, __LINE__, static_cast<int>(algorithm));
        return false;
    }

    std::unique_ptr<IErasureAlgorithm> chosen;
    if (parityNum == 0) {
        zelkLogWarn("#%d,CErasureCode::%s %d M = 0,is stripe not parity!\n", 0, __func__, __LINE__);
        chosen = std::make_unique<StripeNotAlgorithm>();
    } else if (dataNum == 1) {
        chosen = std::make_unique<DuplicateAlgorithm>();
    } else if (dataNum < parityNum) {
        zelkLogWarn("#%d,CErasureCode::%s %d M < N,is error!\n", 0, __func__, __LINE__);
        return false;
    } else {
        chosen = std::make_unique<ReedSolomonAlgorithm>();
    }
    if (!chosen->init(dataNum, parityNum, pieceSize)) return false;
    m_algorithm = std::move(chosen);
    return true;
}

bool CErasureCode::encode(const tagPieceInfo_t* data, const tagPieceInfo_t* parity) {
    return m_algorithm && m_algorithm->encode(data, parity);
}

bool CErasureCode::decode(const tagPieceInfo_t* data, const tagPieceInfo_t* parity) {
    return m_algorithm && m_algorithm->decode(data, parity);
}

bool CErasureCode::optimizeRecoverPieces(uint64_t rebuild, uint64_t candidate, uint64_t excluded,
                                         uint64_t* result) {
    return m_algorithm && m_algorithm->optimizeRecoverPieces(rebuild, candidate, excluded, result);
}

}  // namespace Norvale::ZELK
