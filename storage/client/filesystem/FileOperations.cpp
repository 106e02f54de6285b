#include "platform/infra/Time.h"
#include "storage/client/filesystem/BigFile.h"
#include "storage/client/filesystem/FileSystemInternal.h"
#include "storage/client/filesystem/FileSystemLog.h"
#include "storage/client/filesystem/NameChecker.h"
#include "storage/client/filesystem/SmallFile.h"
#include "storage/client/pools/TimeCost.h"
#include "storage/client/session/ZelkError.h"
#include "storage/client/setup/GlobalEvent.h"

namespace Norvale::ZELK {

using Infra::CTime;
using FilePtr = CZFileSystemInternal::FilePtr;

struct CZFileSystemInternal::Place {
    const char* bucket() const { return info.bucketName.c_str(); }
    const char* file() const { return info.fileName.c_str(); }

    // The time since the last lap, in microseconds.
    uint64_t lap() {
        uint64_t before = std::exchange(last, CTime::getCurrentMicroSecond());
        return last - before;
    }
    void logCost(const char* what) const {
        if (isTimeCostLogged())
            FS_LOG(Error, 0,
                   "TimeCost[%s]:bucketName=%s,fileName=%s,fileId=%lu,bucket=%lu,MDS=%lu,CS=%lu, "
                   "total=%lu",
                   what, bucket(), file(), info.fileId, bucketTime, mdsTime, catalogTime,
                   CTime::getCurrentMicroSecond() - start);
    }

    FileInfoCatalog info{};
    CObjectBucket objects{};
    const uint64_t start = CTime::getCurrentMicroSecond();
    uint64_t last = start;
    uint64_t bucketTime = 0, mdsTime = 0, catalogTime = 0;
};

namespace {

std::nullptr_t refuse(int code, const char* text) {
    FS_LOG(Error, code, "%s", text);
    setZOSError(code);
    return nullptr;
}

template <class File, class... Arguments>
std::shared_ptr<File> makeFile(Arguments&&... arguments) {
    return {new File(std::forward<Arguments>(arguments)...), [](File* file) {
                if (!CGlobalEvent::instance()->isForkedChild()) delete file;
            }};
}

}  // namespace

FilePtr CZFileSystemInternal::create(const char* path, uint16_t dataNum, uint16_t parityNum,
                                     bool bigFile) {
    if (!isReady(__func__)) return nullptr;
    m_containerMgr->makeRoom();
    Place place;
    if (!parseAndCheckBucketFileName(path, place.info.bucketName, place.info.fileName,
                                     NameUse::New))
        return refuse(kErrorParameter, "failed to create file");
    place.objects = getObjectBucket(place.info.bucketName);
    if (!place.objects.isValid()) return nullptr;
    place.info.bucketId = place.objects.getId();
    place.info.isBigFile = bigFile;
    place.bucketTime = place.lap();
    return bigFile ? createBigFile(place, dataNum, parityNum)
                   : createSmallFile(place, dataNum, parityNum);
}

FilePtr CZFileSystemInternal::createBigFile(Place& place, uint16_t dataNum, uint16_t parityNum) {
    CObjectCollection collection = place.objects.create(dataNum, parityNum, SingleFileCollection);
    if (!collection.isValid()) {
        checkOldBucketAndUpdate(place.info.bucketName);
        return nullptr;
    }
    const uint64_t id = place.info.fileId = collection.getId();
    place.mdsTime = place.lap();
    if (!m_catalog->createBigFile(place.bucket(), place.file(), place.info.bucketId, id)) {
        const int code = getZOSLastError();
        FS_LOG(Error, code, "failed to create file from catalog, pathName=%s/%s,", place.bucket(),
               place.file());
        checkOldBucketAndUpdate(place.info.bucketName);
        collection.close();
        if (!place.objects.remove(id))
            FS_LOG(Warn, getZOSLastError(), "failed to remove(revert) objectCollection Id(%lu)",
                   id);
        setZOSError(code);
        return nullptr;
    }
    place.catalogTime = place.lap();
    place.logCost("BigFileCreate");
    FS_LOG(Info, 0,
           "create big file is success, bucketname=%s, bucketid=%lufilename=%s, "
           "objCollectionID=%lu",
           place.bucket(), place.info.bucketId, place.file(), id);
    return makeFile<CBigFile>(originOf(place, FileModeWrite, dataNum, parityNum),
                              std::move(collection));
}

FilePtr CZFileSystemInternal::createSmallFile(Place& place, uint16_t dataNum, uint16_t parityNum) {
    ContainerPtr container = getWriteContainer(place, dataNum, parityNum);
    if (!container) {
        checkOldBucketAndUpdate(place.info.bucketName);
        return refuse(getZOSLastError(), "get write container error");
    }
    place.info.fileId = container->getId();
    place.info.offset = container->getOffset();
    place.mdsTime = place.lap();
    if (!m_catalog->createSmallFile(place.bucket(), place.file(), place.info.bucketId,
                                    place.info.fileId, place.info.offset)) {
        const int code = getZOSLastError();
        checkOldBucketAndUpdate(place.info.bucketName);
        const bool isUnknown = code == kErrorFileMissing;  // the container, to the catalog
        FS_LOG(Error, code, "failed to create small file from catalog, pathName=%s/%s,%s",
               place.bucket(), place.file(), isUnknown ? " remove invalid container" : "");
        if (isUnknown)
            m_containerMgr->deleteContainer(std::move(container));
        else
            m_containerMgr->addWriteContainer(place.info.bucketName, dataNum, parityNum,
                                              std::move(container));
        setZOSError(code);
        return nullptr;
    }
    place.catalogTime = place.lap();
    place.logCost("SmallFileCreate");
    FS_LOG(Info, 0,
           "create small file is success, bucketName=%s, bucketID=%lu,fileName=%s, "
           "objCollectionID=%lu",
           place.bucket(), place.info.bucketId, place.file(), place.info.fileId);
    return makeFile<CSmallFile>(originOf(place, FileModeWrite, dataNum, parityNum),
                                std::move(container), m_containerMgr);
}

FilePtr CZFileSystemInternal::open(const char* path, FileMode mode) {
    if (!isReady(__func__)) return nullptr;
    m_containerMgr->makeRoom();
    if (mode != FileModeRead) return refuse(kErrorMode, "mode is error.");
    Place place;
    std::string bucket, file;
    if (!parseAndCheckBucketFileName(path, bucket, file, NameUse::Existing))
        return refuse(kErrorParameter, "failed to open file");
    place.objects = getObjectBucket(bucket);
    if (!place.objects.isValid()) return nullptr;
    place.bucketTime = place.lap();
    FS_LOG(Info, 0, "bucket name is %s, file name is %s", bucket.c_str(), file.c_str());
    if (!m_catalog->openFile(bucket.c_str(), file.c_str(), place.info)) {
        FS_LOG(Error, getZOSLastError(), "failed to open file from catalog,path=%s", path);
        return nullptr;
    }
    place.catalogTime = place.lap();
    return place.info.isBigFile ? openBigFile(place) : openSmallFile(place);
}

FilePtr CZFileSystemInternal::openBigFile(Place& place) {
    CObjectCollection collection = place.objects.open(place.info.fileId, ObjectCollectionRead);
    if (!collection.isValid()) {
        checkOldBucketAndUpdate(place.info.bucketName);
        FS_LOG(Error, getZOSLastError(), "failed to open file from zos, objCollectionId=%lu",
               place.info.fileId);
        return nullptr;
    }
    place.mdsTime = place.lap();
    ObjectCollectionStat status;
    status.query = ObjectCollectionStat::kOnlyLength;
    bool isStale =
        collection.stat(status) && status.isWriting == 0 && status.length != place.info.fileLength;
    if (isStale && !updateCatalog(place, collection)) return nullptr;

    ObjectCollectionAttr attribute;
    collection.getAttribute(attribute);
    FS_LOG(Info, 0, "open bigFile ok %s/%s", place.bucket(), place.file());
    place.logCost("BigFileOpen");
    return makeFile<CBigFile>(originOf(place, FileModeRead, attribute.dataNum, attribute.parityNum),
                              std::move(collection));
}

// A writer that went away has closed the collection, but not the file.
bool CZFileSystemInternal::updateCatalog(Place& place, CObjectCollection& collection) {
    const std::string bucket = place.info.bucketName, file = place.info.fileName;
    ObjectCollectionStat status;
    if (!collection.stat(status)) {
        FS_LOG(Error, getZOSLastError(), "sync file info stat failed");
        return false;
    }
    if (!m_catalog->updateAndCloseBigFile(bucket.c_str(), file.c_str(), place.info.bucketId,
                                          collection.getId(), status.length, true,
                                          status.modifyTime)) {
        FS_LOG(Error, getZOSLastError(), "sync update failed");
        return false;
    }
    if (!m_catalog->openFile(bucket.c_str(), file.c_str(), place.info)) {
        FS_LOG(Error, getZOSLastError(), "sync failed to open file from catalog,path=%s/%s",
               bucket.c_str(), file.c_str());
        return false;
    }
    if (place.info.fileClosed && place.info.fileLength == status.length) {
        FS_LOG(Warn, 0, "sync catalog and mds info ok %s %s", bucket.c_str(), file.c_str());
        return true;
    }
    FS_LOG(Error, kErrorMetadata, "sync catalog and mds info failed %s %s", bucket.c_str(),
           file.c_str());
    setZOSError(kErrorMetadata);
    return false;
}

FilePtr CZFileSystemInternal::openSmallFile(Place& place) {
    // A container from the cache may have expired; a new one is tried then.
    for (int attempt = 0; attempt < 2; ++attempt) {
        ContainerPtr container = getReadContainer(place, attempt > 0);
        if (!container) {
            checkOldBucketAndUpdate(place.info.bucketName);
            return refuse(getZOSLastError(), "get read container error");
        }
        place.mdsTime = place.lap();
        if (container->openFile(place.info.offset, place.info.fileLength)) {
            ObjectCollectionAttr attribute;
            container->collection().getAttribute(attribute);
            place.logCost("SmallFileOpen");
            auto file = makeFile<CSmallFile>(
                originOf(place, FileModeRead, attribute.dataNum, attribute.parityNum),
                std::move(container), m_containerMgr);
            FS_LOG(Info, 0, "open SmallFile %d ok %s", attempt, file->to_string().c_str());
            return file;
        }
        const int code = getZOSLastError();
        m_containerMgr->deleteContainer(std::move(container));
        FS_LOG(Error, code, "open small file null retry count %d", attempt);
        setZOSError(code);
    }
    return nullptr;
}

ContainerPtr CZFileSystemInternal::getWriteContainer(const Place& place, int dataNum,
                                                     int parityNum) {
    if (ContainerPtr idle =
            m_containerMgr->getWriteContainer(place.info.bucketName, dataNum, parityNum))
        return idle;
    if (m_containerMgr->isWriteContainerFull())
        return refuse(kErrorContainersLimited, "containters is full");
    CObjectBucket objects = place.objects;
    CObjectCollection collection = objects.create(
        static_cast<uint16_t>(dataNum), static_cast<uint16_t>(parityNum), SmallFileContainer);
    ObjectCollectionAttr attribute;
    if (!collection.isValid() || !collection.getAttribute(attribute)) return nullptr;
    if (attribute.objectSize < kMaxSmallFile)
        FS_LOG(Warn, 0, "object_size %u < maxSmallFileLen %lu", attribute.objectSize,
               kMaxSmallFile);
    if (collection.getOffset() >= attribute.objectSize)
        return refuse(kErrorMetadata, "create small file null, a new container is full");
    setCacheSize(collection);
    return m_containerMgr->newContainer(FileModeWrite, std::move(collection), attribute.objectSize);
}

ContainerPtr CZFileSystemInternal::getReadContainer(const Place& place, bool isNew) {
    if (!isNew)
        if (ContainerPtr idle =
                m_containerMgr->getReadContainer(place.info.bucketName, place.info.fileId))
            return idle;
    CObjectBucket objects = place.objects;
    CObjectCollection collection = objects.open(place.info.fileId, ObjectCollectionRead);
    if (!collection.isValid()) return nullptr;
    setCacheSize(collection);
    return m_containerMgr->newContainer(FileModeRead, std::move(collection));
}

void CZFileSystemInternal::setCacheSize(CObjectCollection& collection) const {
    const uint32_t size = m_smallFileCacheSize;
    if (m_hasSmallFileCacheSize) collection.setOption(zosOptCacheSize, &size, sizeof size);
}

CFileInternal::Origin CZFileSystemInternal::originOf(const Place& place, FileMode mode, int dataNum,
                                                     int parityNum) const {
    return {.catalog = m_catalog,
            .info = place.info,
            .mode = mode,
            .dataNum = static_cast<uint8_t>(dataNum),
            .parityNum = static_cast<uint8_t>(parityNum),
            .syncWrite = m_syncWrite};
}

bool CZFileSystemInternal::remove(const char* path) {
    if (!isReady(__func__)) return false;
    std::string bucket, file;
    if (!parseAndCheckBucketFileName(path, bucket, file, NameUse::Existing))
        return refuse(kErrorParameter, "failed to remove file") != nullptr;
    if (m_catalog->removeFile(bucket.c_str(), file.c_str())) return true;
    FS_LOG(Error, getZOSLastError(), "failed to remove file(%s)", path);
    return false;
}

bool CZFileSystemInternal::rename(const char* oldPath, const char* newPath) {
    if (!isReady(__func__)) return false;
    std::string bucket, file, newBucket, newFile;
    if (!parseAndCheckBucketFileName(oldPath, bucket, file, NameUse::Existing) ||
        !parseAndCheckBucketFileName(newPath, newBucket, newFile, NameUse::New))
        return refuse(kErrorParameter, "failed to rename bucket file") != nullptr;
    if (bucket != newBucket || file == newFile)
        setZOSError(kErrorUnsupported);
    else if (m_catalog->rename(bucket.c_str(), file.c_str(), newFile.c_str()))
        return true;
    FS_LOG(Error, getZOSLastError(), "failed to rename bucket file, old = %s, new = %s", oldPath,
           newPath);
    return false;
}

}  // namespace Norvale::ZELK
