#pragma once

#include <cstdint>

namespace Norvale::ZELK {

enum ObjectCollectionMode : uint32_t { ObjectCollectionRead = 1, ObjectCollectionWrite = 2 };

enum ObjectCollectType : uint32_t { SingleFileCollection = 1, SmallFileContainer = 2 };

// An object collection that a client has open.
struct ObjectCollectionInfo {
    uint64_t ObjectCollectionId = 0;
    uint8_t clusterId = 0;
    uint64_t bucketId = 0;
    ObjectCollectType type{};
    ObjectCollectionMode mode{};
    uint32_t objectSize = 0;
    uint32_t pieceSize = 0;
    int16_t dataNum = 0;
    int16_t parityNum = 0;
    uint64_t length = 0;  // of a container: where its next small file begins
};

}  // namespace Norvale::ZELK
