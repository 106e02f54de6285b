#pragma once

#include <cstdint>

// What applications exchange with the storage client: plain records and numbers. Their layout and
// values are part of the library's interface.

#define ZELK_API __attribute__((visibility("default")))

namespace Norvale::ZELK {

class CZFileSystem;
class CFile;

// Texts are borrowed for the duration of the call.
struct Config {
    const char* address = nullptr;  // of the catalog service, or of the location service
    uint32_t port = 0;
    const char* userName = nullptr;
    const char* password = nullptr;
    const char* defaultRegion = nullptr;  // read only with several regions
};

enum FileMode : uint32_t { FileModeRead = 1, FileModeWrite = 2 };

enum FileLocation : uint32_t {
    FileLocationBegin = 0,
    FileLocationCurrent = 1,
    FileLocationEnd = 2,
};

struct FileStat {
    uint8_t mode;       // FileMode
    uint8_t isWriting;  // 1 while the stored object is still being written
    uint8_t dataNum;
    uint8_t parityNum;
    uint32_t createTime;
    uint32_t modifyTime;
    uint64_t length;
};

struct SystemInfo {
    uint32_t totalNodes;
    uint32_t totalClients;
    uint32_t curWriteFiles;
    uint64_t totalFiles;
    uint64_t totalSpace;
    uint64_t spaceLeft;
    char mdsUuid[32];  // without a terminator when it has 32 characters
    uint64_t reservedCapacity;
};

// Numbers are uint32_t, the log directory is a text.
enum ZELKOption : uint32_t {
    zelkOptConcurrentLimit = 0,
    zelkOptCacheSize = 1,
    zelkOptTimeout = 2,
    zelkOptLogPath = 3,
    zelkOptLogLevel = 4,
    zelkOptSyncWrite = 5,
    zelkOptSmallFileCacheSize = 6,
};

// The catalog service and the metadata server together.
enum ZELKState : uint32_t {
    ZELKStateNone = 0,
    ZELKStateConnected = 1,
    ZELKStateDisconnected = 2,
};

// How the blocks of a file being written do.
enum FileState : uint32_t {
    FileStateHealthy = 1,
    FileStateDegraded = 2,  // no more blocks failed than there is parity
    FileStateBroken = 3,
};

enum AccessPrivilege : uint8_t {
    AccessPrivilege0 = 0,
    AccessPrivilege1 = 1,
    AccessPrivilege2 = 2,
};

// Listeners are called from threads of the library, with no lock of it held. Afterwards no call
// of a replaced listener runs, unless it was replaced from within that very call.
class ZELK_API IZELKListener {
  public:
    virtual ~IZELKListener() = default;
    virtual void onZELKStateChanged(CZFileSystem* fileSystem, ZELKState state) = 0;
};

class ZELK_API IFileListener {
  public:
    virtual ~IFileListener() = default;
    virtual void onFileStateChanged(CFile* file, FileState state) = 0;
};

}  // namespace Norvale::ZELK
