#include "storage/client/objects/Block.h"

#include <algorithm>
#include <cerrno>
#include <condition_variable>
#include <cstring>
#include <set>
#include <vector>

#include "storage/base/net/SockAddrStorage.h"
#include "storage/client/objects/BlockLog.h"
#include "storage/client/session/Answer.h"
#include "storage/client/session/ZelkError.h"
#include "storage/messages/Oc2dnHeartBeatMessage.h"
#include "storage/messages/Oc2dnWriteBlockMessage.h"
#include "storage/protocol/runtime/Assert.h"
#include "storage/protocol/runtime/SdkStat.h"
#include "storage/protocol/runtime/TimerWheel.h"

// The life of a block: connection, heartbeat, end. Its pieces are in BlockPieces.cpp.
namespace Norvale::ZELK {

namespace {

constexpr uint32_t kConnectTimeout = 2500;  // milliseconds

// The kernel drops answers that don't fit in, which costs a fifth of a second each time.
constexpr uint32_t kMinReceiveBuffer = 65536;

// The blocks of the process that have a connection.
struct ConnectedBlocks {
    std::mutex mutex;  // taken after a block's own
    std::condition_variable left;
    std::set<CBlock*> blocks;
    bool isOver = false;
};
ConnectedBlocks& connectedBlocks() {
    static ConnectedBlocks& leaked = *new ConnectedBlocks;  // blocks may end after static objects
    return leaked;
}

bool enter(CBlock* block) {
    ConnectedBlocks& all = connectedBlocks();
    std::lock_guard lock(all.mutex);
    if (!all.isOver) all.blocks.insert(block);
    return !all.isOver;
}

void leave(CBlock* block) {
    ConnectedBlocks& all = connectedBlocks();
    std::lock_guard lock(all.mutex);
    all.blocks.erase(block);
    all.left.notify_all();
}

}  // namespace

std::shared_ptr<CBlock> CBlock::create(Place place) {
    return std::shared_ptr<CBlock>(new CBlock(std::move(place)));
}

void CBlock::closeAll() {
    ConnectedBlocks& all = connectedBlocks();
    std::unique_lock lock(all.mutex);
    all.isOver = true;
    std::vector<std::shared_ptr<CBlock>> blocks;
    for (CBlock* block : all.blocks) blocks.push_back(block->shared_from_this());
    lock.unlock();
    for (const auto& block : blocks) {
        Lock blockLock(block->m_mutex);
        if (block->m_stream) block->fail(blockLock, kErrorDataNodeNetwork);
    }
    lock.lock();
    all.left.wait(lock, [&] { return all.blocks.empty(); });
}

bool CBlock::init(ObjectCollectionMode mode, uint32_t offset, uint32_t timeoutMs, InitProc proc) {
    ZELK_ASSERT(proc);
    Lock lock(m_mutex);
    m_mode = mode;
    m_cur_offset = offset;
    m_timeout = timeoutMs;
    if (!connect()) {
        setZOSError(m_error);
        return false;
    }
    m_init_proc = std::move(proc);
    return true;
}

void CBlock::setIoProc(IoProc proc) {
    Lock lock(m_mutex);
    m_io_proc = std::move(proc);
}

// Starts a connection; false with m_error set when that fails.
bool CBlock::connect() {
    m_state = kInit;
    m_error = 0;
    const DataNodeId& node = m_place.dataNode;
    if (node.addr.empty() || node.addr == "0.0.0.0" || node.port <= 0 || node.port > UINT16_MAX) {
        m_error = kErrorMetadata;
        BLOCK_LOG(Error, m_error, "daId addr is invalid");
        return false;
    }
    auto stream = std::make_shared<CStream>();
    if (stream->setConnectOption(kConnectTimeout, false) != 1) {
        m_error = kErrorDataNodeNetwork;
        BLOCK_LOG(Error, m_error, "set connect time out error");
        return false;
    }
    const uint32_t stripSize = m_place.dataNum * m_place.pieceSize;
    if (m_mode == ObjectCollectionRead &&
        stream->setRecvBufSize(std::max(stripSize, kMinReceiveBuffer)) != 1)
        BLOCK_LOG(Warn, 0, "set RecvBufSize failed");
    if (m_mode == ObjectCollectionWrite && stream->setSendBufSize(stripSize) != 1)
        BLOCK_LOG(Warn, 0, "set setSendBufSize failed");

    NetFramework::CSockAddrStorage address(node.addr.c_str(), static_cast<uint16_t>(node.port));
    errno = 0;
    if (!enter(this) || stream->connect({&CBlock::stateProc, this}, &address) < 0) {
        const int reason = errno;
        leave(this);
        m_error = reason == EMFILE ? kErrorDescriptorsLimited : kErrorDataNodeNetwork;
        if (reason == EMFILE) BLOCK_LOG(Error, reason, "local system fd limited");
        BLOCK_LOG(Error, reason, "init error, connect error %s", strerror(reason));
        return false;
    }
    m_stream = std::move(stream);
    m_self = shared_from_this();
    m_state = kConnecting;
    BLOCK_LOG(Info, 0, "init success, fileId:%lu, objId:%d, blockId:%d", m_place.index.fileId,
              m_place.index.objectId, m_place.index.blockId);
    return true;
}

void CBlock::stateProc(int event, PacketPtr) {
    switch (event) {
        case StreamConnected:
            return onConnectSuccess();
        case StreamLinkError:
            onConnectFailed();
            return CSdkStat::instance()->incDnReconnectCnt();
        case StreamClosed:
            return onClose();
        default:;  // what a data node sends on its own has no meaning here
    }
}

void CBlock::onConnectSuccess() {
    Lock lock(m_mutex);
    if (m_state != kConnecting) return;  // it is being closed
    m_timer_id = CTimer::instance()->attach({&CBlock::heartbeatProc, this});
    BLOCK_LOG(Info, 0, "connect success timerid:%ld", m_timer_id);
    m_state = readWriteAble;
    m_isInitTold = true;
    lock.unlock();
    m_init_proc(m_place.id, true);
}

// The owner learns of a broken link from its pieces, and of a failed attempt in onClose.
void CBlock::onConnectFailed() {
    Lock lock(m_mutex);
    BLOCK_LOG(Error, kErrorDataNodeNetwork, "on connect failed");
    fail(lock, kErrorDataNodeNetwork);
}

void CBlock::onClose() {
    Lock lock(m_mutex);
    BLOCK_LOG(Info, 0, "on closed");
    if (m_timer_id != 0) {
        BLOCK_LOG(Info, 0, "destroy timer id:%ld", m_timer_id);
        lock.unlock();
        CTimer::instance()->detach(m_timer_id, true);
        lock.lock();
        m_timer_id = 0;
    }
    m_state = kClosed;
    const std::shared_ptr<CStream> stream = std::move(m_stream);
    const std::shared_ptr<CBlock> self = std::move(m_self);  // until the end of this function
    leave(this);
    if (m_close_flag) {
        lock.unlock();
        return m_close_proc(m_place.id);
    }
    if (m_isInitTold) return;
    if (m_reconnect_cnt-- > 0) {
        BLOCK_LOG(Info, 0, "try to reconnect dn(%s:%d), reconnect_cnt = %d",
                  m_place.dataNode.addr.c_str(), m_place.dataNode.port, m_reconnect_cnt);
        if (connect()) return;
    }
    m_isInitTold = true;
    setZOSError(m_error);
    lock.unlock();
    m_init_proc(m_place.id, false);
}

void CBlock::heartbeatProc(long) {
    Lock lock(m_mutex);
    if (m_heartbeat_tick-- > 0) return;
    m_heartbeat_tick = kHeartbeatTicks;
    if (m_state != readWriteAble) return;
    if (m_heartbeat_credit == 0) {
        BLOCK_LOG(Error, kErrorDataNodeNetwork, "heartbeat to datanode over");
        return fail(lock, kErrorDataNodeNetwork);
    }
    --m_heartbeat_credit;
    if (!call(PacketPtr(new COc2dnHeartBeatMessage(m_sequence++)), &CBlock::dealHeartbeatAck))
        BLOCK_LOG(Error, kErrorDataNodeNetwork, "send heartbeat fail");
}

void CBlock::dealHeartbeatAck(PacketPtr, PacketPtr response) {
    Lock lock(m_mutex);
    if (dynamic_cast<CResOc2dnHeartBeatMessage*>(response.get()))
        m_heartbeat_credit = kHeartbeatCredit;
    else if (m_state == readWriteAble)
        BLOCK_LOG(Error, kErrorDataNodeNetwork, " receive heartbeat response == NULL");
}

bool CBlock::isConnected() const {
    Lock lock(m_mutex);
    return m_state == readWriteAble;
}

bool CBlock::close(CloseProc proc) {
    Lock lock(m_mutex);
    BLOCK_LOG(Debug, 0, "enter close");
    ZELK_ASSERT(proc && m_count == 0 && !m_close_flag);
    if (m_state == kInit || m_state == kClosed) return false;
    ZELK_ASSERT(m_state == readWriteAble || m_state == error);
    m_close_flag = true;
    m_close_proc = std::move(proc);
    if (m_state == readWriteAble)
        handleClose(lock);
    else
        closeStream(lock);
    return true;
}

// Tells the data node that the block is complete, when something was written.
void CBlock::handleClose(Lock& lock) {
    if (m_mode == ObjectCollectionWrite && m_prepared) {
        TSmartObjectPtr request(new COc2dnWriteBlockMessage(m_sequence++));
        request->setBlockIndex(m_place.index);
        request->setBuffer(nullptr, 0, m_cur_offset, true);
        if (call(request, &CBlock::dealCommitAck)) {
            m_state = waitCommitAck;
            return lock.unlock();
        }
        BLOCK_LOG(Error, kErrorDataNodeNetwork, "send error");
    }
    m_state = kClosing;
    closeStream(lock);
}

void CBlock::dealCommitAck(PacketPtr, PacketPtr response) {
    Lock lock(m_mutex);
    m_state = kClosing;
    const int code = errorOf<CResOc2dnWriteBlockMessage>(response, kErrorDataNodeNetwork);
    if (!response)
        BLOCK_LOG(Error, code, "commit not get response");
    else if (code != 0)
        BLOCK_LOG(Error, code, "commit file error");
    else
        BLOCK_LOG(Info, 0, "commit get ack ok");
    closeStream(lock);
}

void CBlock::closeStream(Lock& lock) {
    const std::shared_ptr<CStream> stream = m_stream;
    lock.unlock();
    if (stream) stream->close();
}

void CBlock::fail(Lock& lock, int code) {
    m_state = error;
    if (m_error == 0) m_error = code;
    closeStream(lock);
}

void CBlock::setBlockState() {
    Lock lock(m_mutex);
    if (m_state != readWriteAble) {
        BLOCK_LOG(Debug, 0, "block is already not readWriteAble");
        return;
    }
    BLOCK_LOG(Debug, 0, "block is not readWriteAble");
    fail(lock, kErrorErasureCode);
}

// Under the lock. False, and counted, when the response will not come.
bool CBlock::call(const PacketPtr& request, AckProc proc, bool isMore) {
    if (m_stream->call(request, {proc, this}, m_timeout, isMore) > 0) return true;
    CSdkStat::instance()->incDnTimeoutCnt();
    return false;
}

Block CBlock::getBlockInfo() const {
    Block block;
    block.blockIndex = m_place.index;
    block.objectOffset = m_place.objectOffset;
    return block;
}

std::string CBlock::print_string() const {
    const std::string node = textOf(m_place.dataNode);
    return node + "id:" + std::to_string(m_place.id) + " blockIndex:" + textOf(m_place.index) +
           " DnInfo:" + node;
}

}  // namespace Norvale::ZELK
