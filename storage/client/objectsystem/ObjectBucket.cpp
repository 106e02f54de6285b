#include "storage/client/objectsystem/ObjectBucket.h"

#include <algorithm>

#include "storage/client/ClassLog.h"
#include "storage/client/session/ZelkError.h"
#include "storage/client/streams/MultiFileColRead.h"
#include "storage/client/streams/ObjColRead.h"
#include "storage/client/streams/ObjColWrite.h"

#define BUCKET_LOG(level, code, text, ...) \
    CLASS_LOG(level, code, "CObjectBucketInternal::", text __VA_OPT__(, ) __VA_ARGS__)

namespace Norvale::ZELK {

namespace {

constexpr uint64_t kDefaultCacheStrips = 5;
constexpr uint64_t kMaxReadStrips = 20;
constexpr uint32_t kMaxPieceSize = 4194258;  // that a WriteBlock can carry

// The sizes come from the server, and everything divides by them.
bool isLayoutUsable(const ObjectCollectionInfo& info) {
    const uint64_t stripSize = uint64_t{info.pieceSize} * std::max<int>(info.dataNum, 0);
    bool isUsable = info.dataNum >= 1 && info.parityNum >= 0 &&
                    info.dataNum + info.parityNum <= static_cast<int>(StripInfoNode::kMaxPieces) &&
                    info.pieceSize >= 1 && info.pieceSize <= kMaxPieceSize &&
                    info.objectSize != 0 && info.objectSize % stripSize == 0;
    if (isUsable) return true;
    BUCKET_LOG(Error, kErrorMetadata, "layout %d+%d, piece %u, object %u", info.dataNum,
               info.parityNum, info.pieceSize, info.objectSize);
    setZOSError(kErrorMetadata);
    return false;
}

}  // namespace

bool CObjectCollection::refuse() {
    setZOSError(kErrorFileInvalid);
    return false;
}

bool CObjectBucket::isUsable() const {
    if (isValid()) return true;
    setZOSError(kErrorBucketInvalid);
    return false;
}

// Asks the server when the pair is unknown.
bool CObjectBucket::findECType(uint16_t dataNum, uint16_t parityNum, int16_t& ecType) {
    if (m_client->getECType(dataNum, parityNum, ecType)) return true;
    CZOSRedundanceCaps caps;
    if (!m_client->getRedundanceCaps(caps)) {
        BUCKET_LOG(Error, 0, "failed to getRedundanceCaps");
        return false;
    }
    if (m_client->getECType(dataNum, parityNum, ecType)) return true;
    BUCKET_LOG(Error, kErrorEcRuleUnsupported, "createObjectCollection param is error n %d, m %d.",
               dataNum, parityNum);
    setZOSError(kErrorEcRuleUnsupported);
    return false;
}

CObjColBase::Setup CObjectBucket::setup(const ObjectCollectionInfo& info) const {
    const uint64_t strip = uint64_t{info.pieceSize} * info.dataNum;
    uint64_t cache = m_options.cacheSize != 0 ? m_options.cacheSize : kDefaultCacheStrips * strip;
    if (info.mode == ObjectCollectionRead) cache = std::min(cache, kMaxReadStrips * strip);
    cache = std::min<uint64_t>(std::max(cache, strip), UINT32_MAX);
    return {.info = info,
            .mdsClient = m_client,
            .metrics = m_metrics,
            .cacheSize = static_cast<uint32_t>(cache),
            .concurrentLimit = m_options.concurrentLimit,
            .timeoutMs = m_options.timeoutMs};
}

CObjectCollection CObjectBucket::create(uint16_t dataNum, uint16_t parityNum,
                                        ObjectCollectType type) {
    int16_t ecType = 0;
    if (!isUsable() || !findECType(dataNum, parityNum, ecType)) return {};
    ObjectCollectionInfo info;
    if (m_client->createObjectCollection(m_id, type, ecType, &info) != 0) {
        BUCKET_LOG(Error, getZOSLastError(), "create ObjectCollection error");
        return {};
    }
    info.dataNum = static_cast<int16_t>(dataNum);
    info.parityNum = static_cast<int16_t>(parityNum);
    if (!isLayoutUsable(info)) return {};
    BUCKET_LOG(Info, 0,
               "create ObjectCollection success, ClusterId:%u, ObjectCollectionId:%lu,"
               "beginOffset=%lu",
               info.clusterId, info.ObjectCollectionId, info.length);
    return CObjectCollection(std::make_shared<CObjColWrite>(setup(info)));
}

CObjectCollection CObjectBucket::open(uint64_t collectionId, ObjectCollectionMode mode) {
    if (!isUsable()) return {};
    if (mode != ObjectCollectionRead) {
        BUCKET_LOG(Error, kErrorMode, "mode is error");
        setZOSError(kErrorMode);
        return {};
    }
    ObjectCollectionInfo info;
    LocatedObjects objects;
    if (m_client->openObjectCollection(m_id, collectionId, &objects, &info) != 0) {
        BUCKET_LOG(Error, getZOSLastError(),
                   "failed to open bucket file, bucketId = %lu objectCollectionId = %lu", m_id,
                   collectionId);
        return {};
    }
    if (!isLayoutUsable(info)) return {};
    BUCKET_LOG(Info, 0, "open file success, ClusterId:%d ObjectCollectionId:%lu", info.clusterId,
               info.ObjectCollectionId);
    std::shared_ptr<CObjColReadBase> stream;
    if (info.type == SmallFileContainer)
        stream = std::make_shared<CMultiFileColRead>(setup(info));
    else
        stream = std::make_shared<CObjColRead>(setup(info));
    stream->setLocatedObjects(objects);
    return CObjectCollection(std::move(stream));
}

bool CObjectBucket::remove(uint64_t collectionId) {
    if (!isUsable()) return false;
    if (m_client->deleteObjectCollection(m_id, collectionId) == 0) return true;
    BUCKET_LOG(Error, getZOSLastError(), "failed to remove file bucketId = %lu fileId = %lu", m_id,
               collectionId);
    return false;
}

bool CObjectBucket::getCapacity(uint64_t& capacity, uint64_t& used) {
    return isUsable() && m_client->getBucketCapacity(m_id, capacity, used) == 0;
}

bool CObjectBucket::setCapacity(uint64_t capacity) {
    return isUsable() && m_client->setBucketCapacity(m_id, capacity) == 0;
}

}  // namespace Norvale::ZELK
