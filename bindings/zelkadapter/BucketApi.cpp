#include <algorithm>

#include "bindings/zelkadapter/Handles.h"

using namespace Norvale;
using namespace Norvale::ZelkAdapter;

int isZELKBucketHandleValid(ZELKBucketHandle handle) {
    return find(handle) != nullptr;
}

int zelkCloseBucket(ZELKBucketHandle bucket) {
    return BucketRecord::release(bucket) != nullptr;
}

int zelkGetBucketName(ZELKBucketHandle bucket, char* buffer, uint32_t length) {
    ZELK::CBucket* found = find(bucket);
    return found && found->getName(buffer, length);
}

int zelkGetBucketCapacity(ZELKBucketHandle bucket, uint64_t* capacity, uint64_t* used) {
    ZELK::CBucket* found = find(bucket);
    return found && capacity && used && found->getCapacity(*capacity, *used);
}

int zelkSetBucketCapacity(ZELKBucketHandle bucket, uint64_t capacity) {
    ZELK::CBucket* found = find(bucket);
    return found && found->setCapacity(capacity);
}

int zelkGetBucketPrivilege(ZELKBucketHandle bucket, uint8_t* privilege) {
    ZELK::CBucket* found = find(bucket);
    ZELK::AccessPrivilege result;
    if (!found || !privilege || !found->getPrivilege(result)) return 0;
    *privilege = result;
    return 1;
}

int zelkSetBucketPrivilege(ZELKBucketHandle bucket, uint8_t privilege) {
    ZELK::CBucket* found = find(bucket);
    return found && found->setPrivilege(static_cast<ZELK::AccessPrivilege>(privilege));
}

int zelklistBucketFile(ZELKBucketHandle bucket, const char* begin, const char* end, uint32_t count,
                       char (*names)[256]) {
    ZELK::CBucket* found = find(bucket);
    ZELK::CNameList list;
    if (!found || !found->list(begin, end, count, list)) return -1;
    // The server may send more than it was asked for.
    const int copied = static_cast<int>(std::min<int64_t>(list.size(), count));
    for (int i = 0; i < copied; ++i) copyText(list.getName(i), names[i]);
    return copied;
}

static int copyFiles(const ZELK::CFileList& list, uint32_t count, ZELKFileInfo* files) {
    const int copied = static_cast<int>(std::min<int64_t>(list.size(), count));
    for (int i = 0; i < copied; ++i) {
        copyText(list.getName(i), files[i].name);
        files[i].size = list.getFileSize(i);
        files[i].createTime = list.getCTime(i);
        files[i].modifyTime = list.getMTime(i);
    }
    return copied;
}

int zelkListBucketFileInfo(ZELKBucketHandle bucket, const char* begin, const char* end,
                           uint32_t count, ZELKFileInfo* files) {
    ZELK::CBucket* found = find(bucket);
    ZELK::CFileList list;
    return found && found->list(begin, end, count, list) ? copyFiles(list, count, files) : -1;
}

int zelkListBucketFileInfoByPrefix(ZELKBucketHandle bucket, const char* prefix,
                                   const char* delimiter, const char* begin, uint32_t count,
                                   ZELKFileInfo* files) {
    ZELK::CBucket* found = find(bucket);
    ZELK::CFileList list;
    if (!found || !found->list(prefix, delimiter, begin, count, list)) return -1;
    return copyFiles(list, count, files);
}
