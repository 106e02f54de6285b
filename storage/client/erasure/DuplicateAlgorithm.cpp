#include "storage/client/erasure/DuplicateAlgorithm.h"

#include <cstring>

#include "storage/protocol/runtime/Log.h"

namespace Norvale::ZELK {

bool DuplicateAlgorithm::init(uint16_t dataNum, uint16_t parityNum, uint32_t pieceSize) {
    if (dataNum != 1) {
        zelkLogWarn("#%d,DuplicateAlgorithm::%s %d error, n is not 1!\n", 0, __func__, __LINE__);
        return false;
    }
    m_parityNum = parityNum;
    m_pieceSize = pieceSize;
    return true;
}

bool DuplicateAlgorithm::encode(const tagPieceInfo_t* data, const tagPieceInfo_t* parity) {
    if (data[0].state != pieceValid || !data[0].buffer) {
        zelkLogWarn("#%d,DuplicateAlgorithm::%s %d error, data[0] is NULL!\n", 0, __func__,
                    __LINE__);
        return false;
    }
    for (int i = 0; i < m_parityNum; i++) {
        if (!parity[i].buffer) {
            zelkLogWarn("#%d,DuplicateAlgorithm::%s %d error, parity[%d] is NULL!\n", 0, __func__,
                        __LINE__, i);
            return false;
        }
        memcpy(parity[i].buffer, data[0].buffer, m_pieceSize);
    }
    return true;
}

bool DuplicateAlgorithm::decode(const tagPieceInfo_t* data, const tagPieceInfo_t* parity) {
    if (data[0].state == pieceLost && !data[0].buffer) {
        zelkLogWarn("#%d,DuplicateAlgorithm::%s %d,data need repair but date[0].buff is NULL!\n", 0,
                    __func__, __LINE__);
        return false;
    }
    const char* source = data[0].state == pieceValid ? data[0].buffer : nullptr;
    for (int i = 0; i < m_parityNum; i++) {
        const tagPieceInfo_t& piece = parity[i];
        const bool valid = piece.state == pieceValid;
        if ((valid || piece.state == pieceLost) && !piece.buffer) {
            zelkLogWarn(
                "#%d,DuplicateAlgorithm::%s %d,parity[%d] %s but parity[%d].buff is NULL!\n", 0,
                __func__, __LINE__, i, valid ? "is valid" : "need repaire", i);
            return false;
        }
        if (valid && !source) source = piece.buffer;
    }
    if (!source) {
        zelkLogWarn("#%d,DuplicateAlgorithm::%s %d  date and parity not valid status!\n", 0,
                    __func__, __LINE__);
        return false;
    }

    if (data[0].state == pieceLost) memcpy(data[0].buffer, source, m_pieceSize);
    for (int i = 0; i < m_parityNum; i++)
        if (parity[i].state == pieceLost) memcpy(parity[i].buffer, source, m_pieceSize);
    return true;
}

bool DuplicateAlgorithm::optimizeRecoverPieces(uint64_t /*rebuild*/, uint64_t candidate,
                                               uint64_t excluded, uint64_t* result) {
    const uint64_t usable = candidate & ~excluded;
    if (usable == 0) return false;
    *result = std::bit_floor(usable);  // the last copy
    return true;
}

}  // namespace Norvale::ZELK
