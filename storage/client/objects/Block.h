#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <string>

#include "storage/client/pools/DataPiece.h"
#include "storage/protocol/runtime/ObjectCollectionInfo.h"
#include "storage/protocol/transport/Stream.h"
#include "storage/protocol/wire/BlockRecords.h"

namespace Norvale::ZELK {

// The client's end of one block of one object: a connection of its own to the data node that
// holds the block. Nothing here waits for the network.
//
// The owner calls init, then append or read any number of times, and close once every piece has
// come back. It is called back without a lock, never from inside a call of its own, and with the
// reason of a failure as the thread's last error. A block that has failed refuses everything but
// close. It keeps itself alive until its connection has ended.
class CBlock : public std::enable_shared_from_this<CBlock> {
  public:
    using InitProc = std::function<void(uint8_t id, bool isConnected)>;
    // The bytes written or read, or -1. `error` is what the data node said of this very piece;
    // kErrorBlockClosed comes with the data that it still had.
    using IoProc =
        std::function<void(uint8_t id, DataPiece* piece, int length, bool isEnd, int error)>;
    using CloseProc = std::function<void(uint8_t id)>;

    // Which block this is, and how its object is striped.
    struct Place {
        uint8_t id = 0;  // in the object; data blocks come first
        BlockIndex index{};
        DataNodeId dataNode{};
        uint64_t objectOffset = 0;  // of the object in its collection
        uint8_t dataNum = 0;
        uint8_t parityNum = 0;
        uint8_t ecType = 0;
        uint32_t pieceSize = 0;
        uint64_t blockSize = 0;
    };

    static std::shared_ptr<CBlock> create(Place place);

    // Connects, twice if need be. True when the result will come through `proc`, else the last
    // error is set. Writing goes on at `offset` in the block.
    bool init(ObjectCollectionMode mode, uint32_t offset, uint32_t timeoutMs, InitProc proc);
    void setIoProc(IoProc proc);  // before the first piece

    // One piece; its record and buffer stay with the caller, untouched, until they come back
    // through the IoProc. 0, or -1 when it was not sent. Pieces are written in order.
    int append(DataPiece* piece);
    int read(DataPiece* piece, bool isMore = false);  // with isMore it may wait for flush()
    void flush();

    bool isConnected() const;

    bool setDataAttr(const char* name, uint16_t nameLength, const char* value,
                     uint16_t valueLength);
    void setBlockState();  // makes the block unusable

    // Completes what was written and ends the connection. True when `proc` will be called, as the
    // very last thing; false when there was no connection any more.
    bool close(CloseProc proc);

    Block getBlockInfo() const;
    std::string print_string() const;

    // At process exit, before the reactor ends: breaks the connections of all blocks, so that
    // their owners hear of it, and refuses new ones.
    static void closeAll();

  private:
    enum State : int {
        kInit = 0,
        kConnecting = 1,
        readWriteAble = 3,
        waitCommitAck = 4,
        kClosing = 5,
        kClosed = 6,
        error = 7,
    };
    using Lock = std::unique_lock<std::mutex>;
    using AckProc = void (CBlock::*)(PacketPtr, PacketPtr);

    // Heartbeats go out every 4.5 s, and so many may stay unanswered.
    static constexpr int kHeartbeatTicks = 8;
    static constexpr int kHeartbeatCredit = 4;

    explicit CBlock(Place place) : m_place(std::move(place)) {}

    bool connect();
    void stateProc(int event, PacketPtr packet);
    void onConnectSuccess();
    void onConnectFailed();
    void onClose();
    void heartbeatProc(long timerId);
    void dealHeartbeatAck(PacketPtr request, PacketPtr response);
    void handleClose(Lock& lock);
    void dealCommitAck(PacketPtr request, PacketPtr response);

    template <class Request>
    TSmartObjectPtr<Request> newRequest();
    bool call(const PacketPtr& request, AckProc proc, bool isMore = false);
    int sendPiece(Lock& lock, const PacketPtr& request, DataPiece* piece, AckProc proc,
                  bool isMore = false);
    bool doPrepareBlock();
    void dealPrepareAck(PacketPtr request, PacketPtr response);
    DataPiece* takeBack(const PacketPtr& request);
    void dealWriteAck(PacketPtr request, PacketPtr response);
    void dealReadAck(PacketPtr request, PacketPtr response);
    void dealSetDataAttrAck(PacketPtr request, PacketPtr response);

    // These release the lock.
    void closeStream(Lock& lock);
    void fail(Lock& lock, int code);
    void reportFailure(Lock& lock, DataPiece* piece, int errorType);

    const Place m_place;
    // Set before they can be called. They hold the owner, who lets go of the block in the end.
    InitProc m_init_proc;
    IoProc m_io_proc;
    CloseProc m_close_proc;
    ObjectCollectionMode m_mode = ObjectCollectionRead;
    uint32_t m_timeout = 0;

    mutable std::mutex m_mutex;         // guards what follows
    std::shared_ptr<CStream> m_stream;  // until it has reported its end
    std::shared_ptr<CBlock> m_self;     // set as long as m_stream, which calls the block
    State m_state = kInit;
    int m_error = 0;  // the code that made the block unusable
    uint32_t m_sequence = 1;
    uint32_t m_cur_offset = 0;  // where the next piece is written
    int m_count = 0;            // pieces under way
    bool m_close_flag = false;
    bool m_prepared = false;
    int m_prepare_error = 0;
    int m_reconnect_cnt = 1;  // attempts left after a failed one
    bool m_isInitTold = false;
    long m_timer_id = 0;
    int m_heartbeat_tick = kHeartbeatTicks;  // timer passes until the next one
    int m_heartbeat_credit = kHeartbeatCredit;
};

}  // namespace Norvale::ZELK
