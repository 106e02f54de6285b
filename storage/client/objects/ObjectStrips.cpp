#include <algorithm>

#include "storage/client/objects/Object.h"
#include "storage/client/objects/ObjectLog.h"
#include "storage/client/pools/StripNodeMgr.h"
#include "storage/client/session/ZelkError.h"
#include "storage/protocol/runtime/Assert.h"
#include "storage/protocol/wire/ErrorCode.h"

// The engine that both directions share: strips go out, their pieces come back on the blocks'
// threads in any order, and the strips are reported in theirs.
namespace Norvale::ZELK {

StripInfoNode* CObject::newStrip(const std::vector<DataPiece*>& pieces, uint32_t offset) {
    StripInfoNode* node = StripNodeMgr::instance()->get(static_cast<uint8_t>(m_dataNum),
                                                        static_cast<uint8_t>(m_ECNum),
                                                        static_cast<int>(m_piece_size), offset);
    node->strip = pieces;
    node->dataCnt = static_cast<uint16_t>(pieces.size());
    node->seq = m_strip_seq++;
    node->objectId = m_located_obj.objectId;
    node->fileId = m_located_obj.fileId;
    for (DataPiece* piece : pieces) placePiece(*piece, *node);
    return node;
}

// Tells a piece to which strip it belongs.
void CObject::placePiece(DataPiece& piece, const StripInfoNode& node) const {
    piece.fileId = node.fileId;
    piece.objId = node.objectId;
    piece.stripSeq = node.seq;
    piece.objOffset = node.offset / m_dataNum;
}

// No data node took a piece.
int CObject::refuseStrip(StripInfoNode* node, const char* text) {
    StripNodeMgr::instance()->put(node);
    OBJECT_LOG(Error, kErrorDataNodeLimit, "%s", text);
    fail(kErrorDataNodeLimit);
    setZOSError(kErrorDataNodeLimit);
    return -1;
}

void CObject::fail(int code) {
    m_last_error = code;
    m_state = error;
}

int CObject::lastFailure() const {
    return m_failure != 0 ? m_failure : kErrorDataNodeLimit;
}

void CObject::ioProc(uint8_t id, DataPiece* piece, int length, bool isEnd, int error) {
    const int reason = length < 0 ? getZOSLastError() : 0;
    Lock lock(m_mutex);
    OBJECT_LOG(Debug, 0, "id:%u, offset:%u, len:%d, eof:%u", id, piece->objOffset, length, isEnd);
    if (reason != 0) m_failure = reason;
    const auto found = std::find_if(m_strip_list.begin(), m_strip_list.end(),
                                    [&](const auto* node) { return node->seq == piece->stripSeq; });
    if (found == m_strip_list.end()) return garbageNode(id, piece->stripSeq);

    StripInfoNode& node = **found;
    ZELK_ASSERT(node.offset == piece->objOffset * m_dataNum && node.mask[id] == 0);
    node.mask[id] = length < 0 ? -1 : 1;
    if (m_mode == ObjectCollectionRead) handleReadAnswer(node, id, length, isEnd, error);
    check(lock);
}

// Reports the finished strips at the front. One thread at a time does so: the others leave what
// they finish to it.
void CObject::check(Lock& lock) {
    if (m_is_reporting) return;
    m_is_reporting = true;
    while (!m_strip_list.empty()) {
        StripInfoNode& node = *m_strip_list.front();
        const Answers answers = countAnswers(node);
        const bool isFinished = m_mode == ObjectCollectionWrite ? checkWriteData(node, answers)
                                                                : checkReadData(node, answers);
        if (!isFinished) break;
        report(lock);
    }
    m_is_reporting = false;
}

void CObject::report(Lock& lock) {
    StripInfoNode* node = m_strip_list.front();
    m_strip_list.pop_front();
    const Answers answers = countAnswers(*node);
    const uint32_t offset = node->offset;
    const int failure = m_state == error ? m_last_error : 0;
    const int length = failure != 0 ? -1 : static_cast<int>(dataLength(*node));
    const bool isEnd = failure == 0 && node->eofCount(m_dataNum + m_ECNum) >= int(m_dataNum);
    const bool isRebuilt = failure == 0 && node->ecRead;
    const BadBlocks badBlocks = findBadBlocks(*node);
    OBJECT_LOG(Debug, 0, "pop offset:%u length:%d", offset, length);
    if (node->ecRead && answers.all() < m_dataNum + m_ECNum)
        m_garbage_list.push_back(node);
    else
        StripNodeMgr::instance()->put(node);

    lock.unlock();
    if (m_mode == ObjectCollectionWrite) checkWriteStateIfChangeBad(answers);
    if (failure != 0) setZOSError(failure);
    m_io_proc(offset, length, isEnd, isRebuilt, badBlocks.empty() ? nullptr : &badBlocks);
    lock.lock();
}

CObject::Answers CObject::countAnswers(const StripInfoNode& node) const {
    const auto parity = node.mask.begin() + m_dataNum;
    const auto count = [](auto begin, auto end, int mask) {
        return static_cast<unsigned>(std::count(begin, end, mask));
    };
    return {.okData = count(node.mask.begin(), parity, 1),
            .badData = count(node.mask.begin(), parity, -1),
            .okEC = count(parity, parity + m_ECNum, 1),
            .badEC = count(parity, parity + m_ECNum, -1)};
}

// The bytes up to the end of the first piece that is not full.
uint32_t CObject::dataLength(const StripInfoNode& node) const {
    uint32_t length = 0;
    for (const DataPiece* piece : node.strip) {
        length += piece->len;
        if (piece->len < m_piece_size) break;
    }
    return length;
}

}  // namespace Norvale::ZELK
