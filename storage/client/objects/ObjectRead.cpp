#include <algorithm>
#include <cstring>

#include "storage/client/objects/Object.h"
#include "storage/client/objects/ObjectLog.h"
#include "storage/client/pools/PieceMgr.h"
#include "storage/client/pools/StripNodeMgr.h"
#include "storage/client/session/ZelkError.h"
#include "storage/protocol/runtime/Assert.h"
#include "storage/protocol/wire/ErrorCode.h"

// Data pieces are read first. When one of them fails, or hasn't the length that it must have, the
// parity pieces are read too and the strip is rebuilt, as soon as enough of them are there.
namespace Norvale::ZELK {

int CObject::read(uint32_t offset, const std::vector<DataPiece*>& strip) {
    Lock lock(m_mutex);
    if (m_state == error) {
        setZOSError(m_last_error);
        return -1;
    }
    ZELK_ASSERT(m_state == ready && strip.size() == m_dataNum);
    ZELK_ASSERT(offset <= m_object_size && offset % (m_piece_size * m_dataNum) == 0);
    StripInfoNode* node = newStrip(strip, offset);
    bool isUnderWay = false;
    for (unsigned i = 0; i < m_dataNum; ++i) {
        if (m_block[i]->read(strip[i], true) == 0) {
            isUnderWay = true;
            continue;
        }
        OBJECT_LOG(Debug, 0, "ready to read EC,offset=%u", offset);
        node->mask[i] = -1;
        isUnderWay |= readEC(*node);
    }
    if (!isUnderWay) return refuseStrip(node, "object read error, all block read fail");
    m_strip_list.push_back(node);
    OBJECT_LOG(Debug, 0, "read push offset:%d", offset);
    return 0;
}

void CObject::flush() {
    Lock lock(m_mutex);
    const std::vector<std::shared_ptr<CBlock>> blocks(m_block);
    lock.unlock();
    for (unsigned i = 0; i < m_dataNum; ++i)
        if (blocks[i]) blocks[i]->flush();
}

// Asks for the parity pieces, once for a strip. True when at least one will be answered.
bool CObject::readEC(StripInfoNode& node) {
    if (std::exchange(node.ecRead, true)) return false;
    OBJECT_LOG(Debug, 0, "readEC, offset=%u", node.offset);
    bool isSent = false;
    for (unsigned i = 0; i < m_ECNum; ++i) {
        DataPiece& piece = node.ecInfo[i];
        piece.buf = CPieceMgr::instance()->get(m_piece_size);
        placePiece(piece, node);
        if (m_block[m_dataNum + i]->read(&piece) == 0)
            isSent = true;
        else
            node.mask[m_dataNum + i] = -1;
    }
    return isSent;
}

void CObject::handleReadAnswer(StripInfoNode& node, uint8_t id, int length, bool isEnd, int error) {
    node.result[id] = error;
    if (length >= 0)
        node.eof[id] = m_located_obj.objectStatus == 1 ? isEndOfBlock(node, id, length) : isEnd;
    if (id >= m_dataNum) return length >= 0 ? checkEcNode(node, id, length) : void();

    node.strip[id]->len = std::max(length, 0);
    const unsigned bad = checkDataNode(node);
    if (bad > 0) OBJECT_LOG(Warn, 0, "checkNode error");
    if (bad > 0 || length < 0) readEC(node);
}

// Whether a piece reaches the end that its block must have in a closed object.
bool CObject::isEndOfBlock(const StripInfoNode& node, uint8_t id, int length) const {
    const int64_t size = m_located_obj.objectSize;
    const int64_t stripSize = int64_t{m_piece_size} * m_dataNum;
    // What the last, partial strip leaves for this block. Parity pieces are always full.
    const int64_t before = id < m_dataNum ? int64_t{id} * m_piece_size : 0;
    const int64_t left = std::clamp<int64_t>(size % stripSize - before, 0, m_piece_size);
    const int64_t last = id < m_dataNum || left == 0 ? left : m_piece_size;
    return node.offset / m_dataNum + length >= size / stripSize * m_piece_size + last;
}

// A parity piece is whole, or its block has nothing of this strip yet.
void CObject::checkEcNode(StripInfoNode& node, uint8_t id, int length) {
    DataPiece& piece = node.ecInfo[id - m_dataNum];
    piece.len = length;
    const bool mustBeThere =
        m_located_obj.objectStatus == 1 && node.offset < m_located_obj.objectSize;
    const bool isMissing = mustBeThere || node.result[id] == kErrorBlockClosed;
    if (piece.len == m_piece_size || (length == 0 && !isMissing)) return;
    OBJECT_LOG(Warn, 0, "invalid ec data len: %d", length);
    piece.len = 0;
    node.mask[id] = -1;
    node.eof[id] = 0;
}

// Once all data pieces have been answered: drops those that can't be right. Returns their number.
unsigned CObject::checkDataNode(StripInfoNode& node) {
    const auto dataEnd = node.mask.begin() + m_dataNum;
    if (node.lenChecked || std::find(node.mask.begin(), dataEnd, 0) != dataEnd) return 0;
    node.lenChecked = true;
    return m_located_obj.objectStatus == 1 ? checkDataNodeClosed(node)
                                           : checkDataNodeNoClosed(node);
}

unsigned CObject::checkDataNodeClosed(StripInfoNode& node) {
    int64_t left = std::max<int64_t>(m_located_obj.objectSize - node.offset, 0);
    unsigned bad = 0;
    for (unsigned i = 0; i < m_dataNum && left > 0; ++i) {
        const auto expected = static_cast<uint32_t>(std::min<int64_t>(left, m_piece_size));
        left -= expected;
        if (node.mask[i] != 1 || node.strip[i]->len == expected) continue;
        OBJECT_LOG(Warn, 0, "closed id %u, len %u, offset %u", i, node.strip[i]->len, node.offset);
        dropPiece(node, i);
        ++bad;
    }
    return bad;
}

// A block that was closed while it was being written is known to have lost data, but for the whole
// pieces that it still has. A container has whole strips only, so that a few short pieces are lost
// too. If they are still to come, so is the parity, and the strip stays empty.
unsigned CObject::checkDataNodeNoClosed(StripInfoNode& node) {
    const bool isContainer = m_collection_type == SmallFileContainer;
    const auto isShort = [this](const DataPiece* piece) { return piece->len < m_piece_size; };
    const bool isRebuildable =
        isContainer && std::ranges::count_if(node.strip, isShort) <= static_cast<int>(m_ECNum);
    unsigned bad = 0;
    for (unsigned i = 0; i < m_dataNum; ++i) {
        const uint32_t length = node.strip[i]->len;
        const bool isBlockClosed = node.result[i] == kErrorBlockClosed;
        if ((isContainer || isBlockClosed) && length == m_piece_size) {
            node.eof[i] = 0;
        } else if (isBlockClosed || isRebuildable) {
            if (isBlockClosed)
                OBJECT_LOG(Warn, 0,
                           "no closed check block %d fail zelkBlockExceptionClosed, len = %u, "
                           "offset = %u",
                           i, length, node.offset);
            dropPiece(node, i);
            ++bad;
        }
    }
    return bad;
}

void CObject::dropPiece(StripInfoNode& node, unsigned id) {
    node.mask[id] = -1;
    node.eof[id] = 0;
    node.strip[id]->len = 0;
}

// Whether the strip is finished, well or not; rebuilds it when that is needed and possible.
bool CObject::checkReadData(StripInfoNode& node, const Answers& answers) {
    OBJECT_LOG(Debug, 0, "okDataAck=%d, badDataAck=%d, okECAck=%d, badECAck=%d", answers.okData,
               answers.badData, answers.okEC, answers.badEC);
    if (!node.ecRead) return answers.okData == m_dataNum;
    if (m_state == error) return answers.all() == m_dataNum + m_ECNum;
    if (answers.okData + answers.badData < m_dataNum) return false;

    const unsigned whole = countWholeParity(node);
    if (answers.badData > whole && answers.okEC + answers.badEC < m_ECNum) return false;
    if (answers.badData > answers.okEC) {
        fail(lastFailure());
    } else if (answers.badData > whole || !isWritten(node)) {
        for (DataPiece* piece : node.strip) piece->len = 0;
    } else if (!recoveryData(node, answers.badData)) {
        OBJECT_LOG(Error, kErrorErasureCode, "strip can not be repaired");
        fail(kErrorErasureCode);
    }
    return true;
}

bool CObject::isWholeParity(const StripInfoNode& node, unsigned i) const {
    return node.mask[m_dataNum + i] == 1 && node.ecInfo[i].len == m_piece_size;
}

unsigned CObject::countWholeParity(const StripInfoNode& node) const {
    unsigned count = 0;
    for (unsigned i = 0; i < m_ECNum; ++i) count += isWholeParity(node, i);
    return count;
}

// False when the blocks hold no data of this strip yet.
bool CObject::isWritten(const StripInfoNode& node) const {
    for (unsigned i = 0; i < m_dataNum; ++i)
        if (node.mask[i] == 1 && node.strip[i]->len == 0 && !node.eof[i]) return false;
    return true;
}

bool CObject::recoveryData(StripInfoNode& node, unsigned badData) {
    OBJECT_LOG(Debug, 0, "recoveryData");
    tagPieceInfo_t data[StripInfoNode::kMaxPieces], parity[StripInfoNode::kMaxPieces];
    for (unsigned i = 0; i < m_dataNum; ++i) {
        DataPiece& piece = *node.strip[i];
        memset(piece.dataInBuf() + piece.len, 0, m_piece_size - piece.len);
        data[i] = {piece.buf, node.mask[i] == 1 ? pieceValid : pieceLost};
    }
    for (unsigned i = 0; i < m_ECNum; ++i) {
        const bool isUsed = badData > 0 && isWholeParity(node, i);
        parity[i] = isUsed ? tagPieceInfo_t{node.ecInfo[i].dataInBuf(), pieceValid}
                           : tagPieceInfo_t{nullptr, pieceAbsent};
        if (isUsed) --badData;
    }
    if (!m_erasure_code.decode(data, parity)) {
        OBJECT_LOG(Error, kErrorErasureCode, "decode is error");
        return false;
    }
    for (unsigned i = 0; i < m_dataNum; ++i) {
        if (node.mask[i] == 1) continue;
        node.mask[i] = 1;
        node.strip[i]->len = m_piece_size;
    }
    OBJECT_LOG(Debug, 0, "recoveryData is ok");
    return true;
}

// Blocks of a closed object that are missing (kind 0) or too short (kind 1).
CObject::BadBlocks CObject::findBadBlocks(const StripInfoNode& node) const {
    BadBlocks bad;
    if (m_mode != ObjectCollectionRead || m_located_obj.objectStatus != 1) return bad;
    for (unsigned i = 0; i < m_dataNum + m_ECNum; ++i)
        if (node.result[i] == kErrorReadOffset || node.result[i] == kErrorBlockMissing)
            bad.emplace_back(node.result[i] == kErrorReadOffset, m_block[i]->getBlockInfo());
    return bad;
}

// A parity piece came back after its strip was reported. With the last one of them a close that
// waits for it goes on.
void CObject::garbageNode(uint8_t id, uint32_t stripSeq) {
    const auto found = std::find_if(m_garbage_list.begin(), m_garbage_list.end(),
                                    [&](const auto* node) { return node->seq == stripSeq; });
    ZELK_ASSERT(found != m_garbage_list.end() && (*found)->mask[id] == 0);
    (*found)->mask[id] = 1;
    if (countAnswers(**found).all() < m_dataNum + m_ECNum) return;
    StripNodeMgr::instance()->put(*found);
    m_garbage_list.erase(found);
    if (m_garbage_list.empty() && m_state == closing) closeBlocks();
}

}  // namespace Norvale::ZELK
