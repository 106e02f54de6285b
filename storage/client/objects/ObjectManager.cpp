#include "storage/client/objects/ObjectManager.h"

#include <algorithm>

#include "storage/client/objects/ObjectManagerLog.h"
#include "storage/client/session/ZelkError.h"
#include "storage/protocol/runtime/Assert.h"

// Objects for the stream. What the servers know of them is looked up in LocatedObjects.cpp.
namespace Norvale::ZELK {

CObjectManager::CObjectManager(const ObjectCollectionInfo& collection,
                               std::shared_ptr<CMDSClient> mdsClient,
                               std::shared_ptr<CSDKMetrics> metrics, uint32_t timeoutMs)
    : m_collection(collection),
      m_mds_client(std::move(mdsClient)),
      m_metrics(std::move(metrics)),
      m_timeout(timeoutMs) {}

CObjectManager::~CObjectManager() {
    clearObjects();
}

int CObjectManager::allocObject(int64_t offset) {
    Lock lock(m_mutex);
    if (m_has_allocated_next_obj || offset == m_handedOver) return 1;
    m_alloc_result = allocUnknown;
    const bool isStarted = m_collection.mode == ObjectCollectionWrite ? allocObjectForWrite(offset)
                                                                      : allocObjectForRead(offset);
    if (!isStarted) {
        m_alloc_result = allocFailed;
        m_alloc_error = getZOSLastError();
        return -1;
    }
    m_has_allocated_next_obj = true;
    return 0;
}

bool CObjectManager::allocObjectForWrite(int64_t offset) {
    auto proc = [this, offset](const LocatedObject* object) {
        allocObjectForWriteCallback(object, offset);
    };
    if (m_mds_client->objectCollectionAllocStorageForWirte(
            m_collection.bucketId, m_collection.ObjectCollectionId, offset, proc) != 0) {
        MANAGER_LOG(Info, 0, "allocate object for write failed, offset=%ld.", offset);
        return false;
    }
    ++m_mdsUnackedCnt;
    MANAGER_LOG(Info, 0, "allocate object for write succeeded, offset=%ld.", offset);
    return true;
}

bool CObjectManager::allocObjectForRead(int64_t offset) {
    if (const auto known = m_located_map.find(offset); known != m_located_map.end()) {
        MANAGER_LOG(Info, 0, "located object is alreay allocated for read, offset = %ld.", offset);
        return initObject(LocatedObject(known->second), offset);
    }
    return askForObjects(offset, [this, offset](LocatedObjects* objects) {
        allocObjectForReadCallback(objects, offset);
    });
}

void CObjectManager::allocObjectForWriteCallback(const LocatedObject* object, int64_t offset) {
    Lock lock(m_mutex);
    if (!object) MANAGER_LOG(Error, getZOSLastError(), "NULL == lo, alloc failed.");
    if (!object || !initObject(*object, offset))
        objAllocResult(lock, allocFailed, getZOSLastError());
    --m_mdsUnackedCnt;
    m_changed.notify_all();
}

void CObjectManager::allocObjectForReadCallback(LocatedObjects* objects, int64_t offset) {
    Lock lock(m_mutex);
    if (!storeObjects(objects)) {
        objAllocResult(lock, allocFailed, getZOSLastError());
    } else if (objects->objects.empty()) {
        MANAGER_LOG(Info, 0, "allocObjectForReadCallback, mode:%d, no object.",
                    int(m_collection.mode));
        objAllocResult(lock, allocNoObject, 0);
    } else {
        const auto known = m_located_map.find(offset);
        const LocatedObject& object =
            known != m_located_map.end() ? known->second : objects->objects.front();
        if (!initObject(LocatedObject(object), offset))
            objAllocResult(lock, allocFailed, getZOSLastError());
    }
    --m_mdsUnackedCnt;
    m_changed.notify_all();
}

// Whether an object that a server described is the one for this offset of this collection.
bool CObjectManager::isFitting(const LocatedObject& object, int64_t offset) const {
    return object.fileOffset == offset && object.dataNum == m_collection.dataNum &&
           static_cast<uint32_t>(object.pieceSize) == m_collection.pieceSize;
}

// Connects an object. Its result comes to objectInitCallback, unless this returns false.
bool CObjectManager::initObject(const LocatedObject& located, int64_t offset) {
    auto object = std::make_shared<CObject>(m_metrics);
    auto proc = [this](uint16_t id, int64_t at, bool isReady) {
        objectInitCallback(id, at, isReady);
    };
    bool isStarted = false;
    if (isFitting(located, offset))
        isStarted =
            object->init(located, proc, m_collection.mode, m_timeout, m_collection.objectSize);
    else
        setZOSError(kErrorMetadata);
    if (!isStarted) {
        MANAGER_LOG(Error, getZOSLastError(),
                    "init object failed, fileId = %lu, objectId = %u, offset = %ld.",
                    located.fileId, located.objectId, located.fileOffset);
        m_located_map.erase(located.fileOffset);
        object->close();
        return false;
    }
    ++m_dnUnackedCnt;
    MANAGER_LOG(Info, 0,
                "init object(%p) succeeded, fileId = %lu, objectId = %u, offset = %ld,m_mode = %d, "
                "m_dnUnackedCnt=%d",
                static_cast<void*>(object.get()), located.fileId, located.objectId, offset,
                int(m_collection.mode), m_dnUnackedCnt);
    m_obj = std::move(object);
    return true;
}

void CObjectManager::objectInitCallback(uint16_t objectId, int64_t offset, bool isReady) {
    const int error = isReady ? 0 : getZOSLastError();
    Lock lock(m_mutex);
    MANAGER_LOG(Info, error, "objectId = %u, offset = %ld, m_mode = %d ,result=%d.", objectId,
                offset, int(m_collection.mode), isReady);
    m_located_map.erase(offset);
    if (!isReady) std::exchange(m_obj, nullptr)->close();
    objAllocResult(lock, isReady ? allocSuccess : allocFailed, error);
    --m_dnUnackedCnt;
    m_changed.notify_all();
}

// Hands the result over to a getObject that waits for it, or keeps it for the next one.
void CObjectManager::objAllocResult(Lock& lock, int result, int error) {
    m_alloc_result = result;
    m_alloc_error = error;
    if (result != allocSuccess) m_has_allocated_next_obj = false;
    if (!m_get_object_proc) return;

    const ObjectProc proc = std::exchange(m_get_object_proc, {});
    const ObjectPtr object = takeObject();
    const bool isWriting = m_collection.mode == ObjectCollectionWrite;
    if (object && isWriting) m_handedOver = object->getLocatedObject().fileOffset;
    lock.unlock();
    if (result == allocFailed) setZOSError(error);
    proc(object, result);
    lock.lock();
    if (object && m_handedOver == object->getLocatedObject().fileOffset) m_handedOver.reset();
}

// Gives up what is ready. The collection may have been closed since the object was located, and may
// end inside it.
CObjectManager::ObjectPtr CObjectManager::takeObject() {
    if (m_obj && m_file_closed) {
        const LocatedObject& located = m_obj->getLocatedObject();
        m_obj->setSize(std::min(located.objectSize, m_file_length - located.fileOffset));
        m_obj->setClosed();
    }
    m_has_allocated_next_obj = false;
    m_alloc_result = allocUnknown;
    return std::exchange(m_obj, nullptr);
}

int CObjectManager::getObject(ObjectPtr& object, ObjectProc proc) {
    Lock lock(m_mutex);
    const int result = m_alloc_result;
    if (result == allocUnknown) {
        ZELK_ASSERT(m_has_allocated_next_obj && !m_get_object_proc);
        MANAGER_LOG(Info, 0, "allocUnknown, wait for callback.");
        m_get_object_proc = std::move(proc);
        return result;
    }
    if (result == allocFailed) {
        MANAGER_LOG(Error, m_alloc_error,
                    "this allocation is failed, callback indicate error from MDS , or failed to "
                    "connect to DataNode.");
        setZOSError(m_alloc_error);
    }
    if (result == allocNoObject) MANAGER_LOG(Info, 0, "allocNoObject.");
    object = takeObject();
    return result;
}

void CObjectManager::putObject(const ObjectPtr& object) {
    ZELK_ASSERT(object);
    MANAGER_LOG(Info, 0, "putObject(%p), object.offset = %ld.", static_cast<void*>(object.get()),
                object->getLocatedObject().fileOffset);
    object->close();
}

bool CObjectManager::hasAllocatedNextObject() const {
    Lock lock(m_mutex);
    return m_has_allocated_next_obj;
}

void CObjectManager::waitingForAllCallback(Lock& lock) {
    MANAGER_LOG(Debug, 0, "m_mdsUnackFlag = %d, m_dnUnackedCnt = %d.", m_mdsUnackedCnt,
                m_dnUnackedCnt);
    m_changed.wait(lock, [this] { return m_mdsUnackedCnt == 0 && m_dnUnackedCnt == 0; });
}

void CObjectManager::clearObjects() {
    Lock lock(m_mutex);
    waitingForAllCallback(lock);
    m_located_map.clear();
    if (const ObjectPtr object = takeObject()) putObject(object);
}

}  // namespace Norvale::ZELK
