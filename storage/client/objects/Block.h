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
    ~CBlock();

    // Connects, twice if need be. True when the result will come through `proc`. Writing goes on
    // at `offset` in the block.
    bool init(ObjectCollectionMode mode, uint32_t offset, uint32_t timeoutMs, InitProc proc);
    void setIoProc(IoProc proc);  // before the first piece

    // One piece; its record and buffer stay with the caller, untouched, until they come back
    // through the IoProc. 0, or -1 when it was not sent. Pieces are written in order.
    int append(DataPiece* piece);
    int read(DataPiece* piece);

    bool setDataAttr(const char* name, uint16_t nameLength, const char* value,
                     uint16_t valueLength);
    void setBlockState();  // makes the block unusable

    // Completes what was written and ends the connection. True when `proc` will be called, as the
    // very last thing; false when there was no connection any more.
    bool close(CloseProc proc);

    Block getBlockInfo() const;
    std::string print_string() const;

  private:
    enum State {
        kInit = 0,
        kConnecting = 1,
        readWriteAble = 3,
        waitCommitAck = 4,
        kClosing = 5,
        kClosed = 6,
        error = 7,
    };
    using Lock = std::unique_lock<std::mutex>;

    explicit CBlock(Place place) : m_place(std::move(place)) {}

    bool connect(Lock& lock);
    void stateProc(int event, PacketPtr packet);
    void onConnectSuccess();
    void onConnectFailed();
    void onClose();
    void heartbeatProc(long timerId);

    template <class Proc>
    int call(const PacketPtr& request, Proc proc);
    int sendPiece(Lock& lock, const PacketPtr& request, DataPiece* piece,
                  void (CBlock::*proc)(PacketPtr, PacketPtr));
    bool doPrepareBlock();
    bool handleClose(Lock& lock);
    void fail(Lock& lock, int code);
    void closeStream(Lock& lock);
    void giveBack(DataPiece* piece, int code, int errorType);

    void dealPrepareAck(PacketPtr request, PacketPtr response);
    void dealWriteAck(PacketPtr request, PacketPtr response);
    void dealReadAck(PacketPtr request, PacketPtr response);
    void dealSetDataAttrAck(PacketPtr request, PacketPtr response);
    void dealCommitAck(PacketPtr request, PacketPtr response);
    void dealHeartbeatAck(PacketPtr request, PacketPtr response);

    const Place m_place;
    InitProc m_init_proc;
    IoProc m_io_proc;
    CloseProc m_close_proc;
    ObjectCollectionMode m_mode = ObjectCollectionRead;
    uint32_t m_timeout = 10000;

    mutable std::mutex m_mutex;         // guards what follows
    std::shared_ptr<CStream> m_stream;  // until it has reported its end
    std::shared_ptr<CBlock> m_self;     // set as long as m_stream
    State m_state = kInit;
    int m_error = 0;  // the code that made the block unusable
    uint32_t m_sequence = 1;
    uint32_t m_cur_offset = 0;  // where the next piece is written
    int m_count = 0;            // pieces under way
    bool m_close_flag = false;
    bool m_prepared = false;
    int m_prepare_error = 0;
    int m_reconnect_cnt = 1;
    bool m_reconnecting = false;
    bool m_connected_once = false;
    long m_timer_id = 0;
    int m_heartbeat_tick = 8;    // timer passes until the next heartbeat
    int m_heartbeat_credit = 4;  // heartbeats that may still go unanswered
};

}  // namespace Norvale::ZELK
