#include <cstring>

#include "storage/client/ClassLog.h"
#include "storage/client/filesystem/FileSystemInternal.h"
#include "storage/client/include/ZelkFileSystem.h"
#include "storage/client/session/ZelkError.h"

#define BUCKET_LOG(level, code, text, ...) \
    CLASS_LOG(level, code, "CBucketInternal::", text __VA_OPT__(, ) __VA_ARGS__)

namespace Norvale::ZELK {

namespace {

void addFiles(const std::vector<FileInfoCatalog>& found, CFileList& files) {
    for (const FileInfoCatalog& each : found)
        files.addFile(each.fileName, each.fileLength, each.createTime, each.modifyTime);
}

}  // namespace

CBucket::CBucket(std::shared_ptr<CBucketInternal> bucket) : m_internal(std::move(bucket)) {}

bool CBucket::isValid() const {
    return m_internal && m_internal->isValid();
}

bool CBucket::isUsable() const {
    if (isValid()) return true;
    setZOSError(kErrorBucketInvalid);
    return false;
}

bool CBucket::getName(char* buffer, uint32_t length) const {
    if (!isUsable() || !buffer || length <= m_internal->name.size()) return false;
    memcpy(buffer, m_internal->name.c_str(), m_internal->name.size() + 1);
    return true;
}

// The catalog takes and gives full names.
bool CBucket::list(const char* begin, const char* end, uint32_t count, CFileList& files) {
    if (!isUsable()) return false;
    const std::string &name = m_internal->name, prefix = name + "/";
    const std::string first = begin ? prefix + begin : "", last = end ? prefix + end : "";
    std::vector<FileInfoCatalog> found;
    if (!m_internal->catalog->listBucketFile(name.c_str(), m_internal->bucket.getId(),
                                             first.c_str(), last.c_str(), count, found)) {
        BUCKET_LOG(Error, getZOSLastError(), "failed to list bucket(%s)(%lu) fileinfo",
                   name.c_str(), m_internal->bucket.getId());
        return false;
    }
    addFiles(found, files);
    return true;
}

bool CBucket::list(const char* begin, const char* end, uint32_t count, CNameList& names) {
    if (!isUsable()) return false;
    const std::string &name = m_internal->name, prefix = name + "/";
    const std::string first = begin && *begin ? prefix + begin : "";
    const std::string last = end && *end ? prefix + end : "";
    std::vector<std::string> found;
    if (!m_internal->catalog->listBucketFile(name.c_str(), m_internal->bucket.getId(),
                                             first.c_str(), last.c_str(), count, found)) {
        BUCKET_LOG(Error, getZOSLastError(), "failed to list bucket(%s)(%lu) fileinfo",
                   name.c_str(), m_internal->bucket.getId());
        return false;
    }
    for (const std::string& each : found)
        if (each.size() > prefix.size() && each.starts_with(prefix))
            names.addName(each.substr(prefix.size()));
    return true;
}

bool CBucket::list(const char* dir, const char* delimiter, const char* begin, uint32_t count,
                   CFileList& files) {
    if (!isUsable()) return false;
    const std::string directory = dir ? dir : "";
    if (!directory.ends_with('/') || !delimiter || strcmp(delimiter, "/") != 0) return false;
    const std::string &name = m_internal->name, root = name + "/";
    const std::string prefix = directory == "/" ? root : root + directory;
    const std::string first = begin && *begin ? root + begin : "";
    std::vector<FileInfoCatalog> found;
    if (!m_internal->catalog->listDirFile(name.c_str(), m_internal->bucket.getId(), prefix.c_str(),
                                          delimiter, first.c_str(), count, found)) {
        BUCKET_LOG(Error, getZOSLastError(), "failed to list bucket(%s)(%lu) ,dir (%s) fileinfo",
                   name.c_str(), m_internal->bucket.getId(), dir);
        return false;
    }
    addFiles(found, files);
    return true;
}

bool CBucket::getPrivilege(AccessPrivilege& privilege) {
    return isUsable() && m_internal->catalog->getPrivilege(m_internal->name.c_str(), privilege);
}

bool CBucket::setPrivilege(AccessPrivilege privilege) {
    return isUsable() && m_internal->catalog->setPrivilege(m_internal->name.c_str(), privilege);
}

bool CBucket::getCapacity(uint64_t& capacity, uint64_t& used) {
    return isUsable() && m_internal->catalog->getCapacity(m_internal->name.c_str(), capacity, used);
}

bool CBucket::setCapacity(uint64_t capacity) {
    return isUsable() && m_internal->catalog->setCapacity(m_internal->name.c_str(), capacity);
}

}  // namespace Norvale::ZELK
