#pragma once

#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <string>

#include "storage/client/metadata/ObjectRecords.h"
#include "storage/client/session/ServerSession.h"
#include "storage/protocol/wire/BlockRecords.h"

namespace Norvale::ZELK {

// The client of the metadata server, which keeps object buckets and collections and knows on which
// data nodes their objects lie. Everyone who uses it shares it; after close() every operation
// fails.
//
// Operations may run on many threads. Those that return int or bool wait for the answer, give 0 or
// true on success, and set the last error otherwise.
class CMDSClient final : public ServerSession {
  public:
    // Get null when nothing was allocated, with the reason as last error. The records are valid
    // during the call only. Called once, from a thread of the library, without a lock.
    using ReadProc = std::function<void(LocatedObjects*)>;
    using WriteProc = std::function<void(LocatedObject*)>;

    CMDSClient();
    ~CMDSClient() override { end(); }

    // Once. Connects and logs in; may be called again when the connection failed.
    bool initialize(const ObjectSystemConfig& config, uint32_t timeoutMs);

    int createBucket(uint64_t& bucketId);
    int findBucket(uint64_t bucketId);
    int removeBucket(uint64_t bucketId);
    int setBucketCapacity(uint64_t bucketId, uint64_t capacity);
    int getBucketCapacity(uint64_t bucketId, uint64_t& capacity, uint64_t& used);

    // `rule` is an EC type. Tries again while the data nodes are not ready, for the session's
    // time-out.
    int createObjectCollection(uint64_t bucketId, ObjectCollectType type, int16_t rule,
                               ObjectCollectionInfo* info);
    int openObjectCollection(uint64_t bucketId, uint64_t id, LocatedObjects* objects,
                             ObjectCollectionInfo* info);
    // One that isn't answered is sent again later, though it returns -1.
    int closeObjectCollection(uint64_t bucketId, uint64_t id, ObjectCollectType type,
                              uint16_t lastObjectId, uint16_t mode, int64_t length);
    int deleteObjectCollection(uint64_t bucketId, uint64_t id);
    int getObjectCollectionInfo(uint64_t id, ObjectCollectionStat& stat);
    int getObjectCollectionLastObjectInfo(uint64_t bucketId, uint64_t id, LocatedObject& object);

    int getSystemInfo(ObjectSystemInfo& info);
    bool getRedundanceCaps(CZOSRedundanceCaps& caps);
    // From what the server announced last; without asking it.
    bool getECType(uint16_t dataNum, uint16_t parityNum, int16_t& ecType);

    // Without waiting, and never lost while the session lives. Always 0.
    int reportBadBlock(int badType, const Block& block);

    // Ask without waiting: 0 when the procedure will be called, -1 when it won't.
    int objectCollectionAllocStorageForRead(uint64_t bucketId, uint64_t id, int64_t offset,
                                            uint32_t objectSize, ReadProc proc);
    int objectCollectionAllocStorageForWirte(uint64_t bucketId, uint64_t id, int64_t offset,
                                             WriteProc proc);

  private:
    // Travels with an allocation request until its one callback.
    struct PendingAlloc;

    PacketPtr makeLoginRequest(int step) override;
    int onLoginAnswer(int step, const PacketPtr& response) override;
    void onLoggedIn() override;
    void onClosing() override { m_renewTimer.stopAndWait(); }
    PacketPtr makeHeartbeat() override;
    bool isHeartbeatAnswer(const CPacketBase& response) const override;
    void onLateAnswer(const PacketPtr& request, const PacketPtr& response) override;
    bool isExpired(const PacketPtr& request) const override;
    Resending whenToResend(const PacketPtr& request) const override;

    void renewProc(unsigned long);
    std::vector<uint32_t> setECTypes(const std::vector<ErasureMapping>& supported);

    template <class Request, class Response>
    int createOnce(uint64_t bucketId, int16_t rule, const char* name, ObjectCollectionInfo* info);
    int createContainer(uint64_t bucketId, int16_t rule, ObjectCollectionInfo* info);
    void settleClosing(const PacketPtr& closing, bool isAnswered);

    int allocate(const PacketPtr& request, std::unique_ptr<PendingAlloc> pending);
    void onObjectCollectionAllocStorageForRead(const PacketPtr& request, const PacketPtr& response);
    void onObjectCollectionAllocStorageForWrite(const PacketPtr& request,
                                                const PacketPtr& response);

    struct Closing {
        PacketPtr request;
        bool isOfContainer;
    };
    // Guarded by m_retryMutex.
    int m_containerCreations = 0;            // that are under way
    std::map<uint64_t, Closing> m_closings;  // not answered yet, by collection

    // Written before the connection starts, then used by the login only.
    uint32_t m_userId = 0;
    std::string m_token;
    std::string m_tokenEncry;  // the proof that the second step sends
    const std::string m_clientName;

    Infra::CTimer m_renewTimer;

    std::mutex m_ecMutex;
    std::map<uint32_t, int16_t> m_ecTypeMap;  // EC types, by dataNum << 16 | parityNum
};

}  // namespace Norvale::ZELK
