#include <cstring>

#include "platform/infra/Time.h"
#include "storage/client/objects/Block.h"
#include "storage/client/objects/BlockLog.h"
#include "storage/client/session/Answer.h"
#include "storage/client/session/ZelkError.h"
#include "storage/messages/Oc2dnPrepareBlockMessage.h"
#include "storage/messages/Oc2dnReadBlockMessage.h"
#include "storage/messages/Oc2dnWriteBlockMessage.h"
#include "storage/protocol/runtime/Assert.h"

// Pieces and attributes on their way to the data node and back.
namespace Norvale::ZELK {

namespace {

enum PushDataMode : uint8_t { kNewBlock = 0, kContinueBlock = 2 };

uint64_t now() {
    return Infra::CTime::getCurrentMicroSecond();
}

}  // namespace

template <class Request>
TSmartObjectPtr<Request> CBlock::newRequest() {
    TSmartObjectPtr request(new Request(m_sequence++));
    request->setBlockIndex(m_place.index);
    return request;
}

int CBlock::append(DataPiece* piece) {
    ZELK_ASSERT(m_mode == ObjectCollectionWrite && piece && piece->len <= m_place.pieceSize);
    Lock lock(m_mutex);
    if (m_state != readWriteAble) return -1;
    if (!doPrepareBlock()) {
        fail(lock, kErrorDataNodeNetwork);
        return -1;
    }
    ZELK_ASSERT(m_cur_offset % m_place.pieceSize == 0 && piece->objOffset == m_cur_offset);
    auto request = newRequest<COc2dnWriteBlockMessage>();
    request->setBuffer(piece->buf, static_cast<int>(piece->len), piece->objOffset, false);
    request->getData();  // copies the piece: the request may wait longer than its buffer lives
    const uint32_t length = piece->len;
    if (sendPiece(lock, request, piece, &CBlock::dealWriteAck) != 0) return -1;
    BLOCK_LOG(Debug, 0, "append success offset:%d len:%u, count:%u", m_cur_offset, length, m_count);
    m_cur_offset += length;
    return 0;
}

int CBlock::read(DataPiece* piece, bool isMore) {
    ZELK_ASSERT(m_mode == ObjectCollectionRead && piece && piece->buf);
    ZELK_ASSERT(piece->objOffset % m_place.pieceSize == 0);
    Lock lock(m_mutex);
    if (m_state != readWriteAble) return -1;
    auto request = newRequest<COc2dnReadBlockMessage>();
    request->setReadLen(static_cast<int>(m_place.pieceSize));
    request->setStartOffset(piece->objOffset);
    if (sendPiece(lock, request, piece, &CBlock::dealReadAck, isMore) != 0) return -1;
    BLOCK_LOG(Debug, 0, "read, requesting offset:%u", piece->objOffset);
    return 0;
}

void CBlock::flush() {
    Lock lock(m_mutex);
    const std::shared_ptr<CStream> stream = m_stream;
    lock.unlock();
    if (stream) stream->flush();
}

// The piece travels with its request. Its owner may have it back as soon as the lock is released.
int CBlock::sendPiece(Lock& lock, const PacketPtr& request, DataPiece* piece, AckProc proc,
                      bool isMore) {
    const uint64_t start = now();
    request->setPriData(piece);
    const bool isSent = call(request, proc, isMore);
    piece->dnReceive = now();
    piece->dnSend = piece->dnReceive - start;
    if (isSent) {
        ++m_count;
        return 0;
    }
    BLOCK_LOG(Error, kErrorDataNodeNetwork, "%s",
              m_mode == ObjectCollectionWrite ? "append fail" : "block read fail");
    fail(lock, kErrorDataNodeNetwork);
    return -1;
}

// Announces the block, once. What is written follows without waiting for the answer: if the data
// node refuses the block, it refuses that too.
bool CBlock::doPrepareBlock() {
    if (std::exchange(m_prepared, true)) return true;
    const PushDataMode mode = m_cur_offset != 0 ? kContinueBlock : kNewBlock;
    auto request = newRequest<COc2dnPrepareBlockMessage>();
    request->setDataNodeId(m_place.dataNode.storageId);
    request->setRuleInfo(m_place.dataNum, m_place.parityNum, m_place.ecType, m_place.pieceSize);
    request->setObjectOffset(m_place.objectOffset);
    request->setBlockSize(m_place.blockSize);
    request->setPushDataMode(mode);
    request->setBlockOffset(m_cur_offset);
    if (!call(request, &CBlock::dealPrepareAck)) {
        BLOCK_LOG(Error, kErrorDataNodeNetwork, "send prepare failed");
        return false;
    }
    BLOCK_LOG(Info, 0, "block request prepare block success,,m_curent_offset=%u, writemod=%d",
              m_cur_offset, int{mode});
    return true;
}

void CBlock::dealPrepareAck(PacketPtr, PacketPtr response) {
    Lock lock(m_mutex);
    m_prepare_error = errorOf<CResOc2dnPrepareBlockMessage>(response, kErrorDataNodeNetwork);
    if (!response)
        BLOCK_LOG(Error, m_prepare_error, "deal prepare block rsp == NULL");
    else if (m_prepare_error != 0)
        BLOCK_LOG(Error, m_prepare_error, "deal prepare block");
    else
        BLOCK_LOG(Info, 0, "prepare block, get ack");
}

DataPiece* CBlock::takeBack(const PacketPtr& request) {
    void* data = nullptr;
    request->getPriData(&data);
    auto* piece = static_cast<DataPiece*>(data);
    piece->dnReceive = now() - piece->dnReceive;
    --m_count;
    return piece;
}

void CBlock::reportFailure(Lock& lock, DataPiece* piece, int errorType) {
    const int reason = m_error;
    closeStream(lock);
    setZOSError(reason);
    m_io_proc(m_place.id, piece, -1, false, errorType);
}

void CBlock::dealWriteAck(PacketPtr request, PacketPtr response) {
    Lock lock(m_mutex);
    DataPiece* piece = takeBack(request);
    if (m_state != readWriteAble) {
        BLOCK_LOG(Debug, m_error, "deal write ack state is error, offset:%u", piece->objOffset);
        return reportFailure(lock, piece, 0);
    }
    int code = errorOf<CResOc2dnWriteBlockMessage>(response, kErrorDataNodeNetwork);
    if (code == 0) {
        BLOCK_LOG(Debug, 0, "deal write get ack, offset:%u,  len:%u", piece->objOffset, piece->len);
        lock.unlock();
        return m_io_proc(m_place.id, piece, static_cast<int>(piece->len), false, 0);
    }
    if (!response) {
        BLOCK_LOG(Error, code, "deal write offset:%u not get ack rsp == NULL", piece->objOffset);
    } else if (m_prepare_error == 0) {
        BLOCK_LOG(Error, code, "write block error offset:%u", piece->objOffset);
    } else {
        code = m_prepare_error;
        BLOCK_LOG(Error, code, "write block error because of prepare error :%d", code);
    }
    m_error = code;
    m_state = error;
    reportFailure(lock, piece, 0);
}

namespace {

// The code of an answer to a read, or 0. One that can't be the piece never counts as data.
int errorOfRead(const PacketPtr& response, uint32_t pieceSize) {
    const int code = errorOf<CResOc2dnReadBlockMessage>(response, kErrorDataNodeNetwork);
    if (code != 0 && code != kErrorBlockClosed) return code;
    const auto& answer = static_cast<const CResOc2dnReadBlockMessage&>(*response);
    const bool isPiece = !answer.isUndecodable() && answer.getBufferLen() >= 0 &&
                         static_cast<uint32_t>(answer.getBufferLen()) <= pieceSize;
    return isPiece ? code : kErrorMessageParse;
}

}  // namespace

void CBlock::dealReadAck(PacketPtr request, PacketPtr response) {
    const int code = errorOfRead(response, m_place.pieceSize);
    Lock lock(m_mutex);
    DataPiece* piece = takeBack(request);
    if (m_state != readWriteAble) return reportFailure(lock, piece, 0);
    if (code == 0 || code == kErrorBlockClosed) {  // which still gives what it has
        const auto& answer = static_cast<const CResOc2dnReadBlockMessage&>(*response);
        const int length = answer.getBufferLen();
        const bool isEnd = answer.isEOF();
        BLOCK_LOG(Debug, 0, "deal read get ack, offset:%u, count:%u, len:%u, eof:%d erroType:%d",
                  piece->objOffset, m_count, length, isEnd, code);
        lock.unlock();
        if (length > 0) {
            piece->answered = answer.getBuffer();
            piece->answer = std::move(response);
        }
        return m_io_proc(m_place.id, piece, length, isEnd, code);
    }
    if (!response)
        BLOCK_LOG(Error, code, "read error,NULL == rsp,offset:%u", piece->objOffset);
    else
        BLOCK_LOG(Error, code, "read error, offset:%u", piece->objOffset);
    m_error = code;
    m_state = error;
    const bool isFromDataNode = response && code != kErrorMessageParse;
    reportFailure(lock, piece, isFromDataNode ? code : 0);
}

bool CBlock::setDataAttr(const char* name, uint16_t nameLength, const char* value,
                         uint16_t valueLength) {
    Lock lock(m_mutex);
    if (m_state != readWriteAble) return false;
    if (!doPrepareBlock()) {  // a data node knows no attributes of unknown blocks
        fail(lock, kErrorDataNodeNetwork);
        return false;
    }
    auto request = newRequest<COc2dnWriteBlockMessage>();
    request->setBuffer("", 0, m_cur_offset, false);
    request->setOptionalAttr(name, nameLength, value, valueLength);
    request->getData();  // copies the attribute
    if (call(request, &CBlock::dealSetDataAttrAck)) return true;
    BLOCK_LOG(Error, kErrorDataNodeNetwork, "send setDataAttr error");
    return false;
}

void CBlock::dealSetDataAttrAck(PacketPtr, PacketPtr response) {
    Lock lock(m_mutex);
    if (m_state == error) return;
    const int code = errorOf<CResOc2dnWriteBlockMessage>(response, kErrorDataNodeNetwork);
    if (code == 0) {
        BLOCK_LOG(Debug, 0, "setDataAttr ok");
        return;
    }
    if (!response)
        BLOCK_LOG(Error, code, "setDataAttr return null");
    else
        BLOCK_LOG(Error, code, "setDataAttr error ");
    if (m_state == readWriteAble) fail(lock, code);  // else the block is being completed
}

}  // namespace Norvale::ZELK
