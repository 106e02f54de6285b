#include "storage/client/erasure/ReedSolomonAlgorithm.h"

#include <jerasure.h>
#include <jerasure/reed_sol.h>

#include <cstddef>
#include <vector>

#include "storage/client/erasure/JerasureApi.h"
#include "storage/protocol/runtime/Log.h"

namespace Norvale::ZELK {

constexpr int kWordBits = 8;
// The library leaves out what lies behind the last multiple of its word. Buffers have room for
// whole multiples of this, and malloc aligns to it.
constexpr uint32_t kAlignment = 16;

static_assert(alignof(std::max_align_t) >= kAlignment);

bool ReedSolomonAlgorithm::init(uint16_t dataNum, uint16_t parityNum, uint32_t pieceSize) {
    JerasureApi::init();
    m_dataNum = dataNum;
    m_parityNum = parityNum;
    m_codedSize = (pieceSize + kAlignment - 1) / kAlignment * kAlignment;
    m_matrix.reset(reed_sol_vandermonde_coding_matrix(dataNum, parityNum, kWordBits));
    m_tempBuf.reset(static_cast<char*>(calloc(m_codedSize, 1)));
    if (!m_matrix || !m_tempBuf)
        zelkLogWarn("#%d,CErasureCode::%s %d error, %s is null!\n", 0, __func__, __LINE__,
                    m_matrix ? "m_tempBuf" : "m_matrix");
    return m_matrix && m_tempBuf;
}

bool ReedSolomonAlgorithm::encode(const tagPieceInfo_t* data, const tagPieceInfo_t* parity) {
    char* dataBuffers[kMaxPieces];
    char* parityBuffers[kMaxPieces];
    for (int i = 0; i < m_dataNum; i++)
        dataBuffers[i] = data[i].state == pieceAbsent ? m_tempBuf.get() : data[i].buffer;
    for (int i = 0; i < m_parityNum; i++) parityBuffers[i] = parity[i].buffer;
    jerasure_matrix_encode(m_dataNum, m_parityNum, kWordBits, m_matrix.get(), dataBuffers,
                           parityBuffers, static_cast<int>(m_codedSize));
    return true;
}

bool ReedSolomonAlgorithm::decode(const tagPieceInfo_t* data, const tagPieceInfo_t* parity) {
    // The library makes every piece that is not there, wanted or not. Those at the end can be
    // left out of the code.
    int parityNum = m_parityNum;
    while (parityNum > 0 && parity[parityNum - 1].state == pieceAbsent) parityNum--;

    char* buffers[2 * kMaxPieces];
    int erasures[2 * kMaxPieces + 1];
    int erasureCount = 0;
    std::vector<std::unique_ptr<char, Free>> scratch;
    for (int i = 0; i < m_dataNum + parityNum; i++) {
        const tagPieceInfo_t& piece = i < m_dataNum ? data[i] : parity[i - m_dataNum];
        buffers[i] = piece.buffer;
        if (piece.state == pieceLost || piece.state == pieceAbsent) erasures[erasureCount++] = i;
        if (piece.state != pieceAbsent) continue;
        if (piece.buffer) {
            zelkLogWarn("#%d,CErasureCode::%s %d error, i = %d!\n", 0, __func__, __LINE__, i);
            return false;
        }
        scratch.emplace_back(static_cast<char*>(malloc(m_codedSize)));
        if (!(buffers[i] = scratch.back().get())) {
            zelkLogWarn("#%d,CErasureCode::%s %d error, %s malloc fail!\n", 0, __func__, __LINE__,
                        i < m_dataNum ? "srcData" : "srcParity");
            return false;
        }
    }
    erasures[erasureCount] = -1;
    if (jerasure_matrix_decode(m_dataNum, parityNum, kWordBits, m_matrix.get(), 1, erasures,
                               buffers, buffers + m_dataNum, static_cast<int>(m_codedSize)) == -1) {
        zelkLogWarn("#%d,CErasureCode::%s %d error, jerasure_matrix_decode fail!\n", 0, __func__,
                    __LINE__);
        return false;
    }
    return true;
}

bool ReedSolomonAlgorithm::optimizeRecoverPieces(uint64_t rebuild, uint64_t candidate,
                                                 uint64_t excluded, uint64_t* result) {
    uint64_t usable = candidate & ~excluded;
    if (calPiecesCnt(rebuild) + calPiecesCnt(excluded) > m_parityNum ||
        calPiecesCnt(usable) < m_dataNum)
        return false;
    while (calPiecesCnt(usable) > m_dataNum) usable &= ~std::bit_floor(usable);  // data first
    *result = usable;
    return true;
}

}  // namespace Norvale::ZELK
