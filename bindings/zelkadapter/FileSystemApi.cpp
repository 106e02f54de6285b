#include "bindings/zelkadapter/Handles.h"

using namespace Norvale;
using namespace Norvale::ZelkAdapter;

// The records of the client are the C interface's own.
static_assert(sizeof(ZELKSystemInfo) == sizeof(ZELK::SystemInfo));

int zelkGetLastError(void) {
    return ZELK::getLastError();
}

const char* zelkGetErrorMsg(int code) {
    return ZELK::getErrorMsg(code);
}

int isZELKHandleValid(ZELKHandle handle) {
    return find(handle) != nullptr;
}

ZELKHandle zelkCreate(const ZELKConfig* config) {
    if (!config) return {nullptr};
    auto fileSystem = std::make_unique<ZELK::CZFileSystem>();
    if (!fileSystem->initialize(configOf(*config))) return {nullptr};
    ZELK::CZFileSystem* object = fileSystem.get();
    return {FileSystemRecord::create({std::move(fileSystem), object})};
}

int zelkClose(ZELKHandle handle) {
    FileSystem* found = find(handle);
    if (!found) return 0;
    const bool isClosed = found->object->close();
    found->object->setListener(nullptr);  // until then the callback gets the handle
    FileSystemRecord::release(handle.record);
    return isClosed;
}

int zelkGetOption(ZELKHandle handle, ZELKOptionNumber option, void* value, uint32_t length) {
    FileSystem* found = find(handle);
    return found && found->object->getOption(static_cast<ZELK::ZELKOption>(option), value, length);
}

int zelkSetOption(ZELKHandle handle, ZELKOptionNumber option, const void* value, uint32_t length) {
    FileSystem* found = find(handle);
    return found && found->object->setOption(static_cast<ZELK::ZELKOption>(option), value, length);
}

int zelkGetSystemInfo(ZELKHandle handle, ZELKSystemInfo* info) {
    FileSystem* found = find(handle);
    ZELK::SystemInfo result;
    if (!found || !info || !found->object->getSystemInfo(result)) return 0;
    memcpy(info, &result, sizeof *info);
    return 1;
}

int zelkGetRedundanceCaps(ZELKHandle handle, ZELKRedundanceCap* caps, int count) {
    FileSystem* found = find(handle);
    if (!found) return 0;
    ZELK::CRedundanceCaps known;
    if (!found->object->getRedundanceCaps(known)) return -1;
    if (count < known.size()) return -2;
    for (int i = 0; i < known.size(); ++i)
        caps[i] = {static_cast<uint16_t>(known.getDataNum(i)),
                   static_cast<uint16_t>(known.getParityNum(i))};
    return known.size();
}

int zelkSetStateCallBack(ZELKHandle handle, ZELKStateCallBack callback) {
    FileSystem* found = find(handle);
    if (!found) return 0;
    auto listener = callback ? std::make_unique<StateListener>(handle, callback) : nullptr;
    if (!found->object->setListener(listener.get())) return 0;
    found->listener = std::move(listener);
    return 1;
}

ZELKTokenHandle zelkGetToken(void) {
    return reinterpret_cast<ZELKTokenHandle>(TokenRecord::create({}));
}

int zelkReleaseToken(ZELKTokenHandle token) {
    return TokenRecord::release(token) != nullptr;
}

int zelkListBucket(ZELKHandle handle, ZELKTokenHandle token, uint32_t count, char (*names)[64]) {
    FileSystem* found = find(handle);
    ZELK::CToken* place = find(token);
    ZELK::CNameList list;
    if (!found || !place || !found->object->listBucket(*place, count, list)) return -1;
    // The server may send more than it was asked for.
    const int copied = static_cast<int>(std::min<int64_t>(list.size(), count));
    for (int i = 0; i < copied; ++i) copyText(list.getName(i), names[i]);
    return copied;
}

static ZELKBucketHandle handleOf(ZELK::CBucket bucket) {
    if (!bucket.isValid()) return nullptr;
    return reinterpret_cast<ZELKBucketHandle>(BucketRecord::create(std::move(bucket)));
}

ZELKBucketHandle zelkCreateBucket(ZELKHandle handle, const char* name) {
    FileSystem* found = find(handle);
    return found ? handleOf(found->object->createBucket(name)) : nullptr;
}

ZELKBucketHandle zelkGetBucket(ZELKHandle handle, const char* name) {
    FileSystem* found = find(handle);
    return found ? handleOf(found->object->getBucket(name)) : nullptr;
}

int zelkRemoveBucket(ZELKHandle handle, const char* name) {
    FileSystem* found = find(handle);
    return found && found->object->removeBucket(name);
}

static ZELKFileHandle handleOf(ZELK::CFile file) {
    if (!file.isValid()) return {nullptr};
    return {FileRecord::create({std::move(file)})};
}

ZELKFileHandle zelkOpenFile(ZELKHandle handle, const char* name, ZELKFileMode mode) {
    FileSystem* found = find(handle);
    if (!found) return {nullptr};
    return handleOf(found->object->open(name, static_cast<ZELK::FileMode>(mode)));
}

ZELKFileHandle zelkCreateFile(ZELKHandle handle, const char* name, int dataNum, uint32_t parityNum,
                              int isBigFile) {
    FileSystem* found = find(handle);
    if (!found) return {nullptr};
    return handleOf(found->object->create(name, static_cast<uint16_t>(dataNum),
                                          static_cast<uint16_t>(parityNum), isBigFile != 0));
}

int zelkRemoveFile(ZELKHandle handle, const char* name) {
    FileSystem* found = find(handle);
    return found && found->object->remove(name);
}

int zelkRenameFile(ZELKHandle handle, const char* oldName, const char* newName) {
    FileSystem* found = find(handle);
    return found && found->object->rename(oldName, newName);
}
