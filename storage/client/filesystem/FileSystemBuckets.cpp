#include "storage/client/filesystem/FileSystemInternal.h"
#include "storage/client/filesystem/FileSystemLog.h"
#include "storage/client/filesystem/NameChecker.h"
#include "storage/client/session/ZelkError.h"

namespace Norvale::ZELK {

namespace {

// False with the last error. `verb` begins the log line.
bool checkName(const char* name, const char* verb, NameUse use = NameUse::Existing) {
    if (name && CNameChecker::checkBucketName(name, use)) return true;
    if (name)
        FS_LOG(Error, kErrorParameter, "failed to %s(%s), name is illegal", verb, name);
    else
        FS_LOG(Error, kErrorParameter, "failed to %s, name is NULL", verb);
    setZOSError(kErrorParameter);
    return false;
}

}  // namespace

CZFileSystemInternal::BucketPtr CZFileSystemInternal::createBucketInternal(const char* name) {
    if (!isReady(__func__) || !checkName(name, "create bucket", NameUse::New)) return nullptr;
    CObjectBucket bucket = m_zos.createObjectBucket();
    if (!bucket.isValid()) return nullptr;
    if (m_catalog->createBucket(name, bucket.getId()))
        return std::make_shared<CBucketInternal>(CBucketInternal{name, m_catalog, bucket});
    const int code = getZOSLastError();
    FS_LOG(Error, code, "failed to create bucket(%s).", name);
    if (!m_zos.removeObjectBucket(bucket.getId()))
        FS_LOG(Warn, getZOSLastError(), "failed to revert objBucket(%s:%lu).", name,
               bucket.getId());
    setZOSError(code);
    return nullptr;
}

CZFileSystemInternal::BucketPtr CZFileSystemInternal::getBucketInternal(const char* name) {
    if (!isReady(__func__) || !checkName(name, "getBucket")) return nullptr;
    CObjectBucket bucket = findObjectBucket(name);
    if (!bucket.isValid()) {
        FS_LOG(Error, getZOSLastError(), "failed to get bucketId %s", name);
        return nullptr;
    }
    m_buckets.addOrUpdateBucket(name, bucket);
    return std::make_shared<CBucketInternal>(CBucketInternal{name, m_catalog, bucket});
}

bool CZFileSystemInternal::removeBucket(const char* name) {
    if (!isReady(__func__) || !checkName(name, "removeBucket")) return false;
    if (!m_catalog->removeBucket(name)) {
        FS_LOG(Error, getZOSLastError(), "failed to remove bucket(%s).", name);
        return false;
    }
    m_buckets.delBucket(name);
    return true;
}

bool CZFileSystemInternal::listBucket(uint32_t pageIndex, uint32_t count,
                                      std::vector<std::string>& names) {
    if (!isReady(__func__)) return false;
    if (m_catalog->listBucket(pageIndex, count, names)) return true;
    FS_LOG(Error, getZOSLastError(), "failed to list bucket, beginBucketName is empty.");
    return false;
}

CObjectBucket CZFileSystemInternal::findObjectBucket(const std::string& name) {
    uint64_t id = 0;
    if (!m_catalog->getBucket(name.c_str(), id)) {
        FS_LOG(Error, getZOSLastError(), "getbucket error %s from catalog, id=%lu", name.c_str(),
               id);
        return {};
    }
    CObjectBucket bucket = m_zos.getObjectBucket(id);
    if (!bucket.isValid())
        FS_LOG(Error, getZOSLastError(), "getbucket error %s from mds, id =%lu", name.c_str(), id);
    return bucket;
}

CObjectBucket CZFileSystemInternal::getObjectBucket(const std::string& name) {
    CObjectBucket bucket = m_buckets.getBucket(name);
    if (bucket.isValid()) return bucket;
    bucket = findObjectBucket(name);
    if (bucket.isValid()) m_buckets.addBucket(name, bucket);
    return bucket;
}

// After a failure that says so, the bucket may have been made anew by somebody else.
void CZFileSystemInternal::checkOldBucketAndUpdate(const std::string& name) {
    const int code = getZOSLastError();
    if (code != kErrorObjectBucketMissing && code != kErrorBucketMissing) return;
    m_buckets.delBucket(name);
    CObjectBucket bucket = findObjectBucket(name);
    if (bucket.isValid()) m_buckets.addOrUpdateBucket(name, bucket);
    setZOSError(code);
}

}  // namespace Norvale::ZELK
