#include <algorithm>
#include <cstring>
#include <numeric>

#include "storage/client/objects/Object.h"
#include "storage/client/objects/ObjectLog.h"
#include "storage/client/pools/PieceMgr.h"
#include "storage/client/session/ZelkError.h"
#include "storage/protocol/runtime/Assert.h"
#include "storage/protocol/wire/ErrorCode.h"

namespace Norvale::ZELK {

int CObject::append(const std::vector<DataPiece*>& strip) {
    Lock lock(m_mutex);
    if (m_state == error) {
        setZOSError(m_last_error);
        return -1;
    }
    ZELK_ASSERT(m_state == ready && strip.size() <= m_dataNum);
    ZELK_ASSERT(m_cur_offset <= m_object_size && m_cur_offset % (m_piece_size * m_dataNum) == 0);
    StripInfoNode* node = newStrip(strip, m_cur_offset);
    unsigned failed = 0;
    for (unsigned i = 0; i < strip.size(); ++i) {
        m_cur_offset += strip[i]->len;
        if (m_block[i]->append(strip[i]) == 0) continue;
        node->mask[i] = -1;
        ++failed;
    }
    failed += writeEC(*node);
    const auto sent = static_cast<unsigned>(strip.size()) + m_ECNum;
    if (failed == sent) return refuseStrip(node, "object append error, all block append fail");
    OBJECT_LOG(Debug, 0, "push offset:%u length:%u, total_cnt:%d, failed_cnt:%d", node->offset,
               m_cur_offset - node->offset, sent, failed);
    m_strip_list.push_back(node);
    return 0;
}

// Sends the parity pieces. Returns how many of them failed.
unsigned CObject::writeEC(StripInfoNode& node) {
    const bool isEncoded = Strip2PieceInfo(node);
    unsigned failed = 0;
    for (unsigned i = 0; i < m_ECNum; ++i) {
        CBlock& block = *m_block[m_dataNum + i];
        if (isEncoded && block.append(&node.ecInfo[i]) == 0) continue;
        if (!isEncoded) block.setBlockState();  // its pieces have no gaps
        node.mask[m_dataNum + i] = -1;
        ++failed;
    }
    return failed;
}

// Computes the parity pieces.
bool CObject::Strip2PieceInfo(StripInfoNode& node) {
    tagPieceInfo_t data[StripInfoNode::kMaxPieces], parity[StripInfoNode::kMaxPieces];
    for (unsigned i = 0; i < m_dataNum; ++i) {
        data[i].state = pieceAbsent;  // counts as zeros
        if (i >= node.strip.size()) continue;
        DataPiece& piece = *node.strip[i];
        memset(piece.buf + piece.len, 0, m_piece_size - piece.len);
        data[i] = {piece.buf, pieceValid};
    }
    for (unsigned i = 0; i < m_ECNum; ++i) {
        DataPiece& piece = node.ecInfo[i];
        piece.buf = CPieceMgr::instance()->get(m_piece_size);
        piece.len = m_piece_size;
        placePiece(piece, node);
        parity[i] = {piece.buf, pieceLost};
    }
    if (m_erasure_code.encode(data, parity)) return true;
    OBJECT_LOG(Error, kErrorErasureCode, "encode is error, node size is %u ", node.dataCnt);
    return false;
}

// Whether every piece has been answered. The object fails with more bad pieces than parity ones.
bool CObject::checkWriteData(const StripInfoNode& node, const Answers& answers) {
    if (answers.all() < node.dataCnt + m_ECNum) return false;
    if (m_state == error) return true;
    if (answers.bad() > m_ECNum) {
        fail(lastFailure());
        OBJECT_LOG(Error, m_last_error, "strip append failed");
    } else {
        OBJECT_LOG(Debug, 0, "strip write pass");
    }
    return true;
}

void CObject::checkWriteStateIfChangeBad(const Answers& answers) const {
    if (answers.bad() == 0) return m_state_proc(ObjectCollectionHealthy);
    if (answers.bad() <= m_ECNum) return m_state_proc(ObjectCollectionDegraded);
    zelkLogWarn("#0,CObject::%s %d, %p:fileId(%lu) bad_data: %u/%u; bad_ec: %u/%u. Exception!\n",
                __func__, __LINE__, static_cast<const void*>(this), m_located_obj.fileId,
                answers.badData, m_dataNum, answers.badEC, m_ECNum);
    m_state_proc(ObjectCollectionBroken);
}

}  // namespace Norvale::ZELK
