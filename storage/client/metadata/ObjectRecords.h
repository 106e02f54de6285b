#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "storage/protocol/runtime/ObjectCollectionInfo.h"

// What the object system, its collections and their callers hand one another.
namespace Norvale::ZELK {

class CObjectCollection;
class CZObjectSystem;

enum ZOSState : uint32_t { ZOSConnected = 1, ZOSDisconnected = 2 };

// The listeners are called without a lock, on the thread that learns of the change.
class IZOSListener {
  public:
    virtual ~IZOSListener() = default;
    virtual void onZOSStateChanged(CZObjectSystem* system, ZOSState state) = 0;
};

// The health of the object that a collection is writing now.
enum ObjectCollectionState : uint32_t {
    ObjectCollectionHealthy = 1,
    ObjectCollectionDegraded = 2,  // some blocks failed, no more than there are parity blocks
    ObjectCollectionBroken = 3,    // more than that
};

class IObjectCollectionListener {
  public:
    virtual ~IObjectCollectionListener() = default;
    virtual void onObjectCollectionStateChanged(CObjectCollection* collection,
                                                ObjectCollectionState state) = 0;
};

// The numbers are those of the file system's options.
enum ZOSOption : uint32_t {
    zosOptConcurrentLimit = 0,
    zosOptCacheSize = 1,
    zosOptTimeout = 2,
    zosOptLogPath = 3,
    zosOptLogLevel = 4,
};

// How to reach the metadata server. The texts are only read during the call.
struct ObjectSystemConfig {
    const char* address = nullptr;
    uint32_t port = 0;
    const char* userName = nullptr;
    const char* password = nullptr;
    uint32_t userId = 0;
    const char* accessToken = nullptr;  // null is the empty one
};

// From where a seek counts.
enum ObjectCollectionLocation : uint32_t {
    ObjectCollectionBegin = 0,
    ObjectCollectionCurrent = 1,
    ObjectCollectionEnd = 2,
};

struct ObjectCollectionAttr {
    uint16_t dataNum = 0;
    uint16_t parityNum = 0;
    uint32_t pieceSize = 0;
    uint32_t objectSize = 0;
};

struct ObjectCollectionStat {
    // Asks only for isWriting and length, which an open collection knows without its server.
    static constexpr const char* kOnlyLength = "only_get_close_status_and_fileLength";

    uint8_t mode = 0;  // ObjectCollectionMode
    uint8_t isWriting = 0;
    uint32_t createTime = 0;
    uint32_t modifyTime = 0;
    uint64_t length = 0;
    std::string query;  // set by the caller: empty or kOnlyLength
};

// The statistics of the object store.
struct ObjectSystemInfo {
    uint32_t totalNodes = 0;
    uint32_t totalClients = 0;
    uint32_t curWriteFiles = 0;
    uint64_t totalFiles = 0;
    uint64_t totalSpace = 0;
    uint64_t spaceLeft = 0;
    uint64_t reservedCapacity = 0;
    char mdsUuid[32] = {};  // without a terminator when it has 32 characters
};

// The erasure layouts that the metadata server supports, each as dataNum << 16 | parityNum.
class CZOSRedundanceCaps {
  public:
    const std::vector<uint32_t>& getMap() const { return m_map; }
    bool setMap(std::vector<uint32_t> map) {
        m_map = std::move(map);
        return true;
    }

  private:
    std::vector<uint32_t> m_map;
};

}  // namespace Norvale::ZELK
