#include "storage/client/filesystem/NameChecker.h"

#include <algorithm>
#include <cstring>

#include "platform/infra/CharsetConvert.h"
#include "storage/client/filesystem/FileSystemLog.h"
#include "storage/protocol/wire/ErrorCode.h"

namespace Norvale::ZELK {

namespace {

constexpr size_t kMaxBucketName = 63;
constexpr size_t kMaxPath = 255;
constexpr char kForbidden[] = "\\*?\"<>|";

}  // namespace

bool CNameChecker::parseName(const std::string& path, std::string& bucket, std::string& file) {
    size_t split = path.find('/');
    if (split == path.npos) split = path.find('\\');
    if (split == path.npos) return false;
    bucket = path.substr(0, split);
    file = path.substr(split + 1);
    return true;
}

bool CNameChecker::isUtf8Encoding(const std::string& name, NameUse use) {
    auto isContinuation = [](char byte) { return (byte & 0xC0) == 0x80; };
    const char* const end = name.c_str() + strlen(name.c_str());
    for (const char* next = name.c_str(); next < end;) {
        int length = 0;
        if (Utils::GetUnicodeFromUtf8(next, &length) == 0) return false;
        // The decoder overlooks missing bytes; the name may end before them.
        if (use == NameUse::New && !std::all_of(next + 1, next + length, isContinuation))
            return false;
        next += length;
    }
    return true;
}

bool CNameChecker::checkBucketName(const std::string& bucket, NameUse use) {
    if (bucket.empty() || bucket.size() > kMaxBucketName) {
        FS_LOG(Warn, kErrorParameter, "bucketName length error %zu %s", bucket.size(),
               bucket.c_str());
        return false;
    }
    if (size_t bad = bucket.find_first_of(std::string(kForbidden) + "/"); bad != bucket.npos) {
        FS_LOG(Warn, kErrorParameter, "bucketName invalid char %c %s", bucket[bad], bucket.c_str());
        return false;
    }
    if (isUtf8Encoding(bucket, use)) return true;
    FS_LOG(Warn, kErrorParameter, "bucketName is not utf8 %s", bucket.c_str());
    return false;
}

bool CNameChecker::checkBucketFileName(const std::string& bucket, const std::string& file,
                                       NameUse use) {
    if (!checkBucketName(bucket, NameUse::Existing)) return false;
    if (file.empty() || bucket.size() + 1 + file.size() > kMaxPath) {
        FS_LOG(Warn, kErrorParameter, "bucketFileName length error %zu %zu %s %s", bucket.size(),
               file.size(), bucket.c_str(), file.c_str());
        return false;
    }
    if (size_t bad = file.find_first_of(kForbidden); bad != file.npos) {
        FS_LOG(Warn, kErrorParameter, "fileName invalid char %c %s", file[bad], file.c_str());
        return false;
    }
    if (isUtf8Encoding(file, use)) return true;
    FS_LOG(Warn, kErrorParameter, "fileName is not utf8 %s", file.c_str());
    return false;
}

bool parseAndCheckBucketFileName(const char* path, std::string& bucket, std::string& file,
                                 NameUse use) {
    if (!path) {
        FS_LOG(Warn, kErrorParameter, "pathName is NULL");
        return false;
    }
    if (!CNameChecker::parseName(path, bucket, file)) {
        FS_LOG(Warn, kErrorParameter, "parse pathName error %s", path);
        return false;
    }
    if (CNameChecker::checkBucketFileName(bucket, file, use)) return true;
    FS_LOG(Warn, kErrorParameter, "bucketFileName error %s %s", bucket.c_str(), file.c_str());
    return false;
}

}  // namespace Norvale::ZELK
