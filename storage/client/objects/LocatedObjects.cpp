#include <algorithm>
#include <functional>

#include "storage/client/objects/DataNodeClient.h"
#include "storage/client/objects/ObjectManager.h"
#include "storage/client/objects/ObjectManagerLog.h"
#include "storage/client/session/ZelkError.h"

// What the metadata server and the data nodes know of a collection's objects.
namespace Norvale::ZELK {

bool CObjectManager::askForObjects(int64_t offset, CMDSClient::ReadProc proc) {
    if (m_collection.objectSize == 0) {
        setZOSError(kErrorMetadata);
        return false;
    }
    MANAGER_LOG(Info, 0, "allocObjectForRead, mode:%d, offset:%ld", int(m_collection.mode), offset);
    if (m_mds_client->objectCollectionAllocStorageForRead(
            m_collection.bucketId, m_collection.ObjectCollectionId, offset, m_collection.objectSize,
            std::move(proc)) != 0) {
        MANAGER_LOG(Info, 0, "alloc object for read failed, offset=%ld.", offset);
        return false;
    }
    ++m_mdsUnackedCnt;
    MANAGER_LOG(Info, 0, "alloc object for read succeeded, offset=%ld.", offset);
    return true;
}

void CObjectManager::setLocatedObjects(const LocatedObjects& objects) {
    LocatedObjects copy = objects;
    Lock lock(m_mutex);
    storeObjects(&copy);
}

// Takes over an answer of the metadata server; null when none came. False, with the last error,
// when it can't be used.
bool CObjectManager::storeObjects(LocatedObjects* answer) {
    if (!answer) {
        MANAGER_LOG(Error, getZOSLastError(), "NULL == los, alloc failed.");
        return false;
    }
    if (!isLocatedObjectsValid(*answer)) {
        MANAGER_LOG(Error, kErrorMetadata, "LocatedObject is error");
        setZOSError(kErrorMetadata);
        return false;
    }
    m_file_length = answer->fileLength;
    m_file_closed = answer->underConstruction != 1;
    MANAGER_LOG(Info, 0, "count of LocatedObject: %zu.", answer->objects.size());
    for (const LocatedObject& object : answer->objects)
        m_located_map.emplace(object.fileOffset, object);
    return true;
}

bool CObjectManager::isLocatedObjectsValid(LocatedObjects& answer) const {
    const bool isPrinted = MANAGER_LOG(Info, 0, "ObjectsInfo:fileLength %ld, status:%d",
                                       answer.fileLength, answer.underConstruction) != 0;
    for (LocatedObject& object : answer.objects) {
        if (isPrinted) MANAGER_LOG(Info, 0, "TheObjectInfo: %s", textOf(object).c_str());
        if (!isLocatedObjectValid(object, answer)) return false;
    }
    return true;
}

// Objects have a fixed place and are full, but for the last one. Corrects size and status, which
// the server may not know yet.
bool CObjectManager::isLocatedObjectValid(LocatedObject& object, const LocatedObjects& all) const {
    const int64_t full = m_collection.objectSize;
    if (full == 0 || object.objectId == 0 || object.fileOffset != (object.objectId - 1) * full ||
        object.objectSize < 0 || object.objectSize > full) {
        MANAGER_LOG(Error, kErrorMetadata, "check object(%d) LocatedObjects error",
                    object.objectId);
        return false;
    }
    const bool isBeingWritten = all.underConstruction == 1;
    if (isBeingWritten) object.objectSize = full;
    const int64_t end = object.fileOffset + object.objectSize;
    // The last one that is counted may still be filled, or have been closed before it was full.
    const int8_t status = !isBeingWritten || end < all.fileLength;
    if (object.objectStatus != status) {
        if (isBeingWritten)
            MANAGER_LOG(Info, 0, "change object status to %d", status);
        else
            MANAGER_LOG(Info, 0, "change object(%d) status to 1", object.objectId);
        object.objectStatus = status;
    }
    if (isBeingWritten) return true;
    if (object.objectSize == 0) {
        MANAGER_LOG(Error, kErrorMetadata, "check object(%d) LocatedObjects error",
                    object.objectId);
        return false;
    }
    if (end > all.fileLength) {
        MANAGER_LOG(Error, kErrorMetadata,
                    "check LocatedObjects error id (%d) offset %ld, size %ld, fileLength %lu",
                    object.objectId, object.fileOffset, object.objectSize, all.fileLength);
        return false;
    }
    if (object.objectSize < full && end != all.fileLength) {
        MANAGER_LOG(Error, kErrorMetadata,
                    "closed file, object(%d) size(%ld < m_object_size) + object offset(%lu) != "
                    "fileLength(%lu)",
                    object.objectId, object.objectSize, object.fileOffset, all.fileLength);
        return false;
    }
    return true;
}

bool CObjectManager::fileClosed() const {
    Lock lock(m_mutex);
    return m_file_closed;
}

int64_t CObjectManager::fileLength() const {
    Lock lock(m_mutex);
    return m_file_length;
}

int CObjectManager::checkOffsetValidity(uint64_t offset, bool& isValid) {
    const uint64_t full = m_collection.objectSize;
    const uint64_t start = offset == 0 || full == 0 ? 0 : (offset - 1) / full * full;
    std::optional<LocatedObject> object;
    if (checkOffsetViaMDS(static_cast<int64_t>(start), object) != 0) return -1;
    isValid = object && object->objectStatus == 1;
    if (!object || isValid) return 0;

    const int64_t written = getWrittenSizeOfDataNodes(*object);
    if (written < 0) return -1;
    const uint64_t end = object->fileOffset + written;
    isValid = offset <= end;
    if (!isValid) MANAGER_LOG(Warn, 0, "offset %lu > total_size %lu", offset, end);
    return 0;
}

// Waits for the object at exactly this offset, or for the answer that there is none. What is being
// prepared for the stream stays as it is.
int CObjectManager::checkOffsetViaMDS(int64_t offset, std::optional<LocatedObject>& found) {
    Lock lock(m_mutex);
    waitingForAllCallback(lock);
    auto known = m_located_map.find(offset);
    if (known == m_located_map.end()) {
        int error = 0;
        auto proc = [this, &error](LocatedObjects* objects) {
            Lock answerLock(m_mutex);
            if (!storeObjects(objects)) error = getZOSLastError();
            --m_mdsUnackedCnt;
            m_changed.notify_all();
        };
        if (!askForObjects(offset, proc)) return -1;
        waitingForAllCallback(lock);
        if (error != 0) {
            setZOSError(error);
            return -1;
        }
        known = m_located_map.find(offset);
    }
    if (known != m_located_map.end())
        found = known->second;
    else
        MANAGER_LOG(Warn, 0, "no object, offset = %ld.", offset);
    return 0;
}

int64_t CObjectManager::getWrittenSizeOfDataNodes(const LocatedObject& object) {
    if (object.dataNum == 0 || object.pieceSize <= 0) {
        setZOSError(kErrorMetadata);
        return -1;
    }
    const auto pieceSize = static_cast<uint32_t>(object.pieceSize);
    std::vector<uint32_t> sizes;
    for (const IBlockInfo& block : object.blocks) {
        BlockIndex index;
        index.fileId = object.fileId;
        index.objectId = object.objectId;
        index.blockId = block.blockId;
        const DataNodeId& node = block.dataNode;
        uint32_t usedSize = 0;
        if (CDataNodeClient(node.addr, static_cast<uint16_t>(node.port))
                .getBlockInfo(index, usedSize) == 0)
            sizes.push_back(usedSize / pieceSize * pieceSize);
        else
            MANAGER_LOG(Warn, 0, "get block info failed:%s, %d", node.addr.c_str(), node.port);
    }
    if (sizes.size() < object.dataNum) {
        setZOSError(kErrorDataNodeLimit);
        return -1;
    }
    // As much as dataNum blocks hold can be rebuilt.
    const auto last = sizes.begin() + object.dataNum - 1;
    std::nth_element(sizes.begin(), last, sizes.end(), std::greater<>());
    return int64_t{object.dataNum} * *last;
}

int64_t CObjectManager::getWrittenLength(const LocatedObject& last) {
    int64_t written = getWrittenSizeOfDataNodes(last);
    if (written > 0 || last.fileOffset == 0) return written < 0 ? -1 : last.fileOffset + written;
    // The writer has only asked for it ahead, while it still fills the one before. Its blocks may
    // not be there yet.
    std::optional<LocatedObject> before;
    if (checkOffsetViaMDS(last.fileOffset - m_collection.objectSize, before) != 0 || !before)
        return -1;
    written = getWrittenSizeOfDataNodes(*before);
    return written < 0 ? -1 : before->fileOffset + written;
}

}  // namespace Norvale::ZELK
