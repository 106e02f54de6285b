#include "bindings/zelkadapter/Handles.h"

using namespace Norvale;
using namespace Norvale::ZelkAdapter;

static_assert(sizeof(ZELKFileStat) == sizeof(ZELK::FileStat));

int isZELKFileHandleValid(ZELKFileHandle handle) {
    return find(handle) != nullptr;
}

int zelkRead(ZELKFileHandle file, char* buffer, uint32_t length) {
    File* found = find(file);
    return found ? found->object.read(buffer, length) : -1;
}

int zelkWrite(ZELKFileHandle file, const char* bytes, uint32_t length) {
    File* found = find(file);
    return found ? found->object.write(bytes, length) : -1;
}

int zelkSeek(ZELKFileHandle file, int64_t offset, ZELKFileLocation location) {
    File* found = find(file);
    return found && found->object.seek(offset, static_cast<ZELK::FileLocation>(location));
}

int64_t zelkTell(ZELKFileHandle file) {
    File* found = find(file);
    return found ? found->object.tell() : -1;
}

int zelkGetFileStat(ZELKFileHandle file, ZELKFileStat* stat) {
    File* found = find(file);
    ZELK::FileStat result;
    if (!found || !stat || !found->object.stat(result)) return 0;
    memcpy(stat, &result, sizeof *stat);
    return 1;
}

int zelkGetFileName(ZELKFileHandle file, char* buffer, uint32_t length) {
    File* found = find(file);
    return found && found->object.getFileName(buffer, length);
}

int zelkGetFileOption(ZELKFileHandle file, ZELKOptionNumber option, void* value, uint32_t length) {
    File* found = find(file);
    return found && found->object.getOption(static_cast<ZELK::ZELKOption>(option), value, length);
}

int zelkSetFileOption(ZELKFileHandle file, ZELKOptionNumber option, const void* value,
                      uint32_t length) {
    File* found = find(file);
    return found && found->object.setOption(static_cast<ZELK::ZELKOption>(option), value, length);
}

int zelkSetFileStateCallBack(ZELKFileHandle file, ZELKFileStateCallBack callback) {
    File* found = find(file);
    if (!found) return 0;
    auto listener = callback ? std::make_unique<FileListener>(file, callback) : nullptr;
    if (!found->object.setListener(listener.get())) return 0;
    found->listener = std::move(listener);
    return 1;
}

int zelkCloseFile(ZELKFileHandle file) {
    File* found = find(file);
    if (!found) return 0;
    const bool isClosed = found->object.close();  // after which the callback isn't called any more
    FileRecord::release(file.record);
    return isClosed;
}
