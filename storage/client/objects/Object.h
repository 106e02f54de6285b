#pragma once

#include <cstdint>
#include <functional>
#include <list>
#include <memory>
#include <mutex>
#include <utility>
#include <vector>

#include "storage/client/erasure/ErasureCode.h"
#include "storage/client/metadata/ObjectRecords.h"
#include "storage/client/objects/Block.h"
#include "storage/client/pools/StripInfoNode.h"
#include "storage/protocol/runtime/SdkMetrics.h"
#include "storage/protocol/wire/BlockRecords.h"

namespace Norvale::ZELK {

// One object of an open collection. It lies on dataNum data blocks and parityNum parity blocks,
// each on its own data node, and is written and read in strips: one piece on each data block, in
// turn, and one parity piece on each parity block. Lost pieces are rebuilt while enough are left.
//
// Strips may be sent without waiting. They are reported in the order in which they were sent, one
// report at a time, without a lock, and never from inside append or read; a report may send more
// strips and close the object. The pieces stay with the caller but belong to the object until
// then. A failed object reports -1 for every strip that is still under way.
//
// The object lives until close() has been called and the last callback has left it.
class CObject : public std::enable_shared_from_this<CObject> {
  public:
    // Blocks to report to the metadata server, each with the kind that reportBadBlock takes.
    using BadBlocks = std::vector<std::pair<int, Block>>;

    using InitProc = std::function<void(uint16_t objectId, int64_t fileOffset, bool isReady)>;
    // A finished strip: its offset in the object; its bytes of data, or -1 with the object's error
    // as the thread's last error. Reading only: whether the data ends with it, whether parity
    // pieces had to be read, and bad blocks or null.
    using IoProc = std::function<void(uint32_t offset, int length, bool isEnd, bool isRebuilt,
                                      const BadBlocks* badBlocks)>;
    // Writing only; before the report of each strip, with the health that it shows.
    using StateProc = std::function<void(ObjectCollectionState)>;
    using CloseProc = std::function<void(uint16_t objectId)>;

    explicit CObject(std::shared_ptr<CSDKMetrics> metrics);
    ~CObject();

    // Connects the blocks. True when the result will come through `proc`; otherwise the last error
    // is set. Either way the object has to be closed. `objectSize` is what an object can hold.
    bool init(const LocatedObject& object, InitProc proc, ObjectCollectionMode mode,
              uint32_t timeoutMs, uint32_t objectSize);
    void start(IoProc ioProc, StateProc stateProc, ObjectCollectType type);  // once it is ready

    // 0 when the strip is under way, -1 with the last error when it was refused.
    int append(const std::vector<DataPiece*>& strip);  // only the last one may be short
    int read(uint32_t offset, const std::vector<DataPiece*>& strip);  // dataNum empty pieces
    // Strips to read may wait for this, so that the requests of several leave together. It is for
    // callers without a lock, as sending takes its time.
    void flush();

    // Once every strip has been reported. `proc` may be empty; it isn't called when no block was
    // connected any more.
    void close(CloseProc proc = {});

    bool isConnected();  // to all its blocks

    // True when at least one block took the attribute.
    bool setDataAttr(const char* name, uint16_t nameLength, const char* value,
                     uint16_t valueLength);
    // Always false: blocks keep no attributes.
    bool getDataAttr(const char* name, uint16_t nameLength, char* value, uint16_t valueLength);

    // Where the object lies. Only the owner changes it, with the two operations below.
    const LocatedObject& getLocatedObject() const { return m_located_obj; }
    void setSize(int64_t size);  // the collection ends inside the object
    void setClosed();            // the size is final

  private:
    enum State : int { kNew = 0, kConnecting = 1, ready = 2, closing = 3, kClosed = 4, error = 5 };
    using Lock = std::unique_lock<std::mutex>;

    // How many pieces of a strip came back, well or not.
    struct Answers {
        unsigned okData = 0, badData = 0, okEC = 0, badEC = 0;

        unsigned bad() const { return badData + badEC; }
        unsigned all() const { return okData + okEC + bad(); }
    };

    // Life: Object.cpp.
    bool createBlocks(ObjectCollectionMode mode, uint32_t timeoutMs, uint32_t objectSize);
    bool countAck(uint8_t id, bool isOk);
    void initProc(uint8_t id, bool isConnected);
    void closeBlocks();
    void closeProc(uint8_t id);

    // All that follows needs m_mutex.
    // The strip engine: ObjectStrips.cpp.
    StripInfoNode* newStrip(const std::vector<DataPiece*>& pieces, uint32_t offset);
    void placePiece(DataPiece& piece, const StripInfoNode& node) const;
    int refuseStrip(StripInfoNode* node, const char* text);
    void fail(int code);
    int lastFailure() const;
    void ioProc(uint8_t id, DataPiece* piece, int length, bool isEnd, int error);
    void check(Lock& lock);
    void report(Lock& lock);
    Answers countAnswers(const StripInfoNode& node) const;
    uint32_t dataLength(const StripInfoNode& node) const;

    // Writing: ObjectWrite.cpp.
    unsigned writeEC(StripInfoNode& node);
    bool Strip2PieceInfo(StripInfoNode& node);
    bool checkWriteData(const StripInfoNode& node, const Answers& answers);
    void checkWriteStateIfChangeBad(const Answers& answers) const;  // without m_mutex

    // Reading: ObjectRead.cpp.
    bool readEC(StripInfoNode& node);
    void handleReadAnswer(StripInfoNode& node, uint8_t id, int length, bool isEnd, int error);
    bool isEndOfBlock(const StripInfoNode& node, uint8_t id, int length) const;
    void checkEcNode(StripInfoNode& node, uint8_t id, int length);
    unsigned checkDataNode(StripInfoNode& node);
    unsigned checkDataNodeClosed(StripInfoNode& node);
    unsigned checkDataNodeNoClosed(StripInfoNode& node);
    static void dropPiece(StripInfoNode& node, unsigned id);
    bool checkReadData(StripInfoNode& node, const Answers& answers);
    bool isWholeParity(const StripInfoNode& node, unsigned i) const;
    unsigned countWholeParity(const StripInfoNode& node) const;
    bool isWritten(const StripInfoNode& node) const;
    bool recoveryData(StripInfoNode& node, unsigned badData);
    BadBlocks findBadBlocks(const StripInfoNode& node) const;
    void garbageNode(uint8_t id, uint32_t stripSeq);

    const std::shared_ptr<CSDKMetrics> m_metrics;
    // Set before they can be called.
    InitProc m_init_proc;
    IoProc m_io_proc;
    StateProc m_state_proc;
    CloseProc m_close_proc;
    ObjectCollectionMode m_mode = ObjectCollectionRead;
    ObjectCollectType m_collection_type = SingleFileCollection;
    unsigned m_dataNum = 0;
    unsigned m_ECNum = 0;
    uint32_t m_piece_size = 0;
    uint32_t m_object_size = 0;
    LocatedObject m_located_obj;  // its size and status are guarded by m_mutex

    std::mutex m_mutex;  // guards what follows; taken before a block's own
    State m_state = kNew;
    std::vector<std::shared_ptr<CBlock>> m_block;  // by id; null once closed
    unsigned m_wait_cnt = 0;                       // blocks that are being connected or closed
    unsigned m_state_ack = 0;                      // those that have answered
    unsigned m_state_mask = 0;                     // printed only
    unsigned m_init_fail = 0;
    std::list<StripInfoNode*> m_strip_list;    // under way, oldest first
    std::list<StripInfoNode*> m_garbage_list;  // reported, but parity pieces are still to come
    bool m_is_reporting = false;               // some thread tells the owner of finished strips
    uint32_t m_strip_seq = 0;
    uint32_t m_cur_offset = 0;  // where the next strip is written
    int m_failure = 0;          // the code of the latest failed answer
    int m_last_error = 0;       // why the object failed
    CErasureCode m_erasure_code;
};

}  // namespace Norvale::ZELK
