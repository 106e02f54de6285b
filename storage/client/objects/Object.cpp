#include "storage/client/objects/Object.h"

#include <algorithm>

#include "storage/client/objects/ObjectLog.h"
#include "storage/client/session/ZelkError.h"
#include "storage/protocol/runtime/Assert.h"
#include "storage/protocol/wire/ErrorCode.h"

// The life of an object. Strips are in ObjectStrips.cpp, ObjectWrite.cpp and ObjectRead.cpp.
namespace Norvale::ZELK {

namespace {

// Whether the object that a server described can be used at all.
bool isUsable(const LocatedObject& object, ObjectCollectionMode mode, uint32_t objectSize) {
    const unsigned blocks = object.dataNum + object.parityNum;
    if (object.objectId == 0 || object.dataNum == 0 || object.pieceSize <= 0) return false;
    if (blocks > StripInfoNode::kMaxPieces || object.blocks.size() != blocks) return false;
    if (object.objectSize < 0 || object.objectSize > objectSize) return false;
    const int64_t stripSize = int64_t{object.pieceSize} * object.dataNum;
    return mode == ObjectCollectionRead || object.objectSize % stripSize == 0;
}

}  // namespace

CObject::CObject(std::shared_ptr<CSDKMetrics> metrics) : m_metrics(std::move(metrics)) {
    m_metrics->addObjRef();
}

CObject::~CObject() {
    ZELK_ASSERT(m_strip_list.empty() && m_garbage_list.empty());
    m_metrics->releseObj();
}

bool CObject::init(const LocatedObject& object, InitProc proc, ObjectCollectionMode mode,
                   uint32_t timeoutMs, uint32_t objectSize) {
    Lock lock(m_mutex);
    if (!isUsable(object, mode, objectSize)) {
        OBJECT_LOG(Error, kErrorMetadata, "LocatedObject is error");
        setZOSError(kErrorMetadata);
        return false;
    }
    m_located_obj = object;
    m_init_proc = std::move(proc);
    m_mode = mode;
    m_dataNum = object.dataNum;
    m_ECNum = object.parityNum;
    m_piece_size = object.pieceSize;
    m_object_size = objectSize;
    if (mode == ObjectCollectionWrite) m_cur_offset = static_cast<uint32_t>(object.objectSize);
    OBJECT_LOG(Debug, 0, "objectId=%u, m_dataNum=%u, m_ECNum=%u, mode=%d", object.objectId,
               m_dataNum, m_ECNum, int(mode));
    if (!m_erasure_code.init(m_dataNum, m_ECNum, m_piece_size, defaultAlgorithm)) {
        OBJECT_LOG(Error, kErrorErasureCode, "erasure code init failed");
        setZOSError(kErrorErasureCode);
        return false;
    }
    m_state = createBlocks(mode, timeoutMs, objectSize) ? kConnecting : error;
    return m_state == kConnecting;
}

// Starts all connections; false when not one of them could be started.
bool CObject::createBlocks(ObjectCollectionMode mode, uint32_t timeoutMs, uint32_t objectSize) {
    for (const IBlockInfo& info : m_located_obj.blocks) {
        CBlock::Place place;
        place.id = static_cast<uint8_t>(m_block.size());
        place.index.fileId = m_located_obj.fileId;
        place.index.objectId = m_located_obj.objectId;
        place.index.blockId = info.blockId;
        place.dataNode = info.dataNode;
        place.objectOffset = m_located_obj.fileOffset;
        place.dataNum = m_located_obj.dataNum;
        place.parityNum = m_located_obj.parityNum;
        place.ecType = m_located_obj.ecType;
        place.pieceSize = m_piece_size;
        place.blockSize = objectSize / m_dataNum;
        const auto& block = m_block.emplace_back(CBlock::create(std::move(place)));
        auto proc = [self = shared_from_this()](uint8_t id, bool ok) { self->initProc(id, ok); };
        if (block->init(mode, m_cur_offset / m_dataNum, timeoutMs, proc)) ++m_wait_cnt;
    }
    return m_wait_cnt > 0;
}

// One block of those that are being connected or closed has answered. True for the last one.
bool CObject::countAck(uint8_t id, bool isOk) {
    ++m_state_ack;
    if (isOk) m_state_mask |= 1u << id % 32;
    if (m_state_ack < m_wait_cnt) return false;
    m_wait_cnt = 0;
    return true;
}

void CObject::initProc(uint8_t id, bool isConnected) {
    const int reason = isConnected ? 0 : getZOSLastError();
    Lock lock(m_mutex);
    if (reason != 0) m_failure = reason;
    if (!isConnected) ++m_init_fail;
    if (!countAck(id, isConnected)) return;
    OBJECT_LOG(Debug, 0, "m_state_ack:%u m_state_mask:%u m_init_fail:%u", m_state_ack, m_state_mask,
               m_init_fail);
    const bool isReady = m_state_ack - m_init_fail >= m_dataNum;
    if (isReady) {
        m_state = ready;
        OBJECT_LOG(Info, 0, "object initial success");
    } else {
        m_last_error = lastFailure();
        OBJECT_LOG(Error, m_last_error, "object initial fail");
        setZOSError(m_last_error);
    }
    lock.unlock();
    m_init_proc(m_located_obj.objectId, m_located_obj.fileOffset, isReady);
}

void CObject::start(IoProc ioProc, StateProc stateProc, ObjectCollectType type) {
    ZELK_ASSERT(ioProc && stateProc);
    Lock lock(m_mutex);
    m_io_proc = std::move(ioProc);
    m_state_proc = std::move(stateProc);
    m_collection_type = type;
    for (const auto& block : m_block)
        block->setIoProc([self = shared_from_this()](uint8_t id, DataPiece* piece, int length,
                                                     bool isEnd, int error) {
            self->ioProc(id, piece, length, isEnd, error);
        });
}

void CObject::close(CloseProc proc) {
    Lock lock(m_mutex);
    OBJECT_LOG(Info, 0, "current state:%d", int{m_state});
    if (m_state == closing || m_state == kClosed) return;
    ZELK_ASSERT(m_strip_list.empty() && m_wait_cnt == 0);
    m_close_proc = std::move(proc);
    m_state = closing;
    if (m_garbage_list.empty())
        closeBlocks();
    else
        OBJECT_LOG(Debug, 0, "waiting for read io proc");  // garbageNode goes on
}

// Lets go of the blocks: at once of those without a connection, else when they have ended.
void CObject::closeBlocks() {
    m_state_ack = m_state_mask = 0;
    for (auto& block : m_block) {
        auto proc = [self = shared_from_this()](uint8_t id) { self->closeProc(id); };
        if (block->close(proc))
            ++m_wait_cnt;
        else
            block.reset();
    }
    if (m_wait_cnt == 0) m_state = kClosed;
}

void CObject::closeProc(uint8_t id) {
    Lock lock(m_mutex);
    m_block[id].reset();
    const bool isLast = countAck(id, true);
    OBJECT_LOG(Info, 0, "m_state_ack:%d, block id:%d", m_state_ack, id);
    if (!isLast) return;
    OBJECT_LOG(Info, 0, "all blocks have been closed");
    m_state = kClosed;
    lock.unlock();
    if (m_close_proc) m_close_proc(m_located_obj.objectId);
}

bool CObject::isConnected() {
    Lock lock(m_mutex);
    return std::all_of(m_block.begin(), m_block.end(),
                       [](const auto& block) { return block && block->isConnected(); });
}

bool CObject::setDataAttr(const char* name, uint16_t nameLength, const char* value,
                          uint16_t valueLength) {
    Lock lock(m_mutex);
    return std::count_if(m_block.begin(), m_block.end(), [&](const auto& block) {
               return block->setDataAttr(name, nameLength, value, valueLength);
           }) > 0;
}

bool CObject::getDataAttr(const char*, uint16_t, char*, uint16_t) {
    Lock lock(m_mutex);
    for (const auto& block : m_block)
        OBJECT_LOG(Warn, 0, "getDataAttr fail block:%s", block->print_string().c_str());
    return false;
}

void CObject::setSize(int64_t size) {
    Lock lock(m_mutex);
    m_located_obj.objectSize = size;
}

void CObject::setClosed() {
    Lock lock(m_mutex);
    m_located_obj.objectStatus = 1;
}

}  // namespace Norvale::ZELK
