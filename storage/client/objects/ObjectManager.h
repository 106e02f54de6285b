#pragma once

#include <condition_variable>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <optional>

#include "storage/client/metadata/MdsClient.h"
#include "storage/client/objects/Object.h"

namespace Norvale::ZELK {

// Finds the object that a collection's stream needs next, and connects it while the stream still
// works on the current one. The stream calls allocObject, then getObject, and allocObject again
// once it has the result of that.
//
// Nothing waits but clearObjects, the destructor, checkOffsetValidity, getWrittenSizeOfDataNodes
// and getWrittenLength: not to be called on a thread of the library.
class CObjectManager {
  public:
    enum AllocResult : int {
        allocFailed = -1,   // with the last error
        allocSuccess = 0,   // here is the object
        allocNoObject = 1,  // the collection has none at this offset
        allocUnknown = 2,   // the result comes later
    };
    using ObjectPtr = std::shared_ptr<CObject>;
    // The object or null, and one of the first three results. Called without a lock.
    using ObjectProc = std::function<void(ObjectPtr object, int result)>;

    // `collection` tells mode, ids, sizes and layout.
    CObjectManager(const ObjectCollectionInfo& collection, std::shared_ptr<CMDSClient> mdsClient,
                   std::shared_ptr<CSDKMetrics> metrics, uint32_t timeoutMs);
    ~CObjectManager();
    CObjectManager(const CObjectManager&) = delete;
    CObjectManager& operator=(const CObjectManager&) = delete;

    // Prepares the object at an offset: 0, or 1 when one is being prepared already, or -1.
    int allocObject(int64_t offset);
    // `proc` is called after allocUnknown, and only then.
    int getObject(ObjectPtr& object, ObjectProc proc);
    void putObject(const ObjectPtr& object);  // closes it
    bool hasAllocatedNextObject() const;      // a result of allocObject waits for getObject
    // Waits for what is being prepared, and drops it and all that is known of objects.
    void clearObjects();

    // What the metadata server said when the collection was opened.
    void setLocatedObjects(const LocatedObjects& objects);
    // The newest that it said of the collection.
    bool fileClosed() const;
    int64_t fileLength() const;

    // Whether there is data up to `offset`: 0, or -1 when that can't be found out.
    int checkOffsetValidity(uint64_t offset, bool& isValid);
    // How much of an object that is being written is safe, by asking its data nodes; or -1.
    int64_t getWrittenSizeOfDataNodes(const LocatedObject& object);
    // The same for the whole collection, whose last object this is.
    int64_t getWrittenLength(const LocatedObject& last);

  private:
    using Lock = std::unique_lock<std::mutex>;

    // With m_mutex held.
    bool allocObjectForWrite(int64_t offset);
    bool allocObjectForRead(int64_t offset);
    bool initObject(const LocatedObject& located, int64_t offset);
    bool isFitting(const LocatedObject& object, int64_t offset) const;
    void objAllocResult(Lock& lock, int result, int error);
    ObjectPtr takeObject();
    void waitingForAllCallback(Lock& lock);
    bool askForObjects(int64_t offset, CMDSClient::ReadProc proc);
    bool storeObjects(LocatedObjects* answer);
    bool isLocatedObjectsValid(LocatedObjects& answer) const;
    bool isLocatedObjectValid(LocatedObject& object, const LocatedObjects& all) const;

    void allocObjectForWriteCallback(const LocatedObject* object, int64_t offset);
    void allocObjectForReadCallback(LocatedObjects* objects, int64_t offset);
    void objectInitCallback(uint16_t objectId, int64_t offset, bool isReady);
    int checkOffsetViaMDS(int64_t offset, std::optional<LocatedObject>& found);

    const ObjectCollectionInfo m_collection;
    const std::shared_ptr<CMDSClient> m_mds_client;
    const std::shared_ptr<CSDKMetrics> m_metrics;
    const uint32_t m_timeout;

    mutable std::mutex m_mutex;  // guards what follows; taken before an object's own
    std::condition_variable m_changed;
    // Callbacks of the metadata server and of objects that are due or still running.
    int m_mdsUnackedCnt = 0;
    int m_dnUnackedCnt = 0;
    std::map<int64_t, LocatedObject> m_located_map;  // by offset in the collection
    ObjectPtr m_obj;                                 // being prepared, or ready for getObject
    bool m_has_allocated_next_obj = false;           // allocObject's result is still to be fetched
    int m_alloc_result = allocUnknown;
    int m_alloc_error = 0;         // with allocFailed
    ObjectProc m_get_object_proc;  // of a getObject that waits for the result
    // The offset of the object that is given to it right now. Another thread of a writer may not
    // know yet and ask for the same one. A reader that does so has moved and needs it anew.
    std::optional<int64_t> m_handedOver;
    bool m_file_closed = false;
    int64_t m_file_length = 0;
};

}  // namespace Norvale::ZELK
