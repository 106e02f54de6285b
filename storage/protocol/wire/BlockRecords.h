#pragma once

#include "storage/protocol/wire/Record.h"

namespace Norvale::ZELK {

// A file is stored as a sequence of objects; each object is striped into data and parity
// blocks, which lie on data nodes. These records name the blocks and tell where they lie.

struct BlockIndex : Record<BlockIndex> {
    uint64_t fileId = 0;
    uint16_t objectId = 0;
    uint8_t blockId = 0;

    static constexpr const char* kText = "file id:{} object id:{} block id:{}\n";
    static auto fields(auto& r, auto&& visit) { return visit(r.fileId, r.objectId, r.blockId); }

    bool operator<(const BlockIndex& other) const;
    bool operator==(const BlockIndex& other) const;
};

struct Block : Record<Block> {
    BlockIndex blockIndex;
    uint64_t objectOffset = 0;
    uint32_t usedSize = 0;

    static constexpr const char* kText = "{}object offset of file:{} block used size:{}\n";
    static auto fields(auto& r, auto&& visit) {
        return visit(r.blockIndex, r.objectOffset, r.usedSize);
    }
};

struct DataNodeId : Record<DataNodeId> {
    std::string addr;
    int port = 0;
    std::string storageId;

    static constexpr const char* kText = "addr:{} port:{} storageId:{}\n";
    static auto fields(auto& r, auto&& visit) { return visit(r.addr, r.port, r.storageId); }
};

struct DatanodeRegistration : Record<DatanodeRegistration> {
    std::string mdsDescription;
    DataNodeId dataNode;

    static constexpr const char* kText = "mds description:{}\n{}";
    static auto fields(auto& r, auto&& visit) { return visit(r.mdsDescription, r.dataNode); }
};

// One block of a located object and the data node that holds it.
struct IBlockInfo : Record<IBlockInfo> {
    uint8_t blockId = 0;
    int8_t blockStatus = 0;
    DataNodeId dataNode;

    static constexpr const char* kText = "block id:{} block status:{}\n{}";
    static auto fields(auto& r, auto&& visit) {
        return visit(r.blockId, r.blockStatus, r.dataNode);
    }
};

struct LocatedObject : Record<LocatedObject> {
    uint64_t fileId = 0;
    uint16_t objectId = 0;
    uint8_t blockNum = 0;
    int64_t fileOffset = 0;
    int64_t objectSize = 0;
    int8_t objectStatus = 0;
    uint8_t dataNum = 0;
    uint8_t parityNum = 0;
    uint8_t ecType = 0;
    int32_t pieceSize = 0;
    std::vector<IBlockInfo> blocks;

    static auto fields(auto& r, auto&& visit) {
        return visit(r.fileId, r.objectId, r.blockNum, r.fileOffset, r.objectSize, r.objectStatus,
                     r.dataNum, r.parityNum, r.ecType, r.pieceSize, r.blocks);
    }
    void print(std::ostringstream& out) const;
};

// The objects of one file, or of a range of it.
struct LocatedObjects : Record<LocatedObjects> {
    int64_t fileLength = 0;
    int8_t underConstruction = 0;
    std::vector<LocatedObject> objects;

    static auto fields(auto& r, auto&& visit) {
        return visit(r.fileLength, r.underConstruction, r.objects);
    }
    void print(std::ostringstream& out) const;
};

struct BlockTargetPair : Record<BlockTargetPair> {
    std::vector<BlockIndex> blockIndexes;
    std::vector<DataNodeId> locations;
    LocatedObject object;

    static auto fields(auto& r, auto&& visit) {
        return visit(r.blockIndexes, r.locations, r.object);
    }
    void print(std::ostringstream& out) const;
};

// An erasure-code layout that the metadata server supports, under the server's number for it.
struct ErasureMapping : Record<ErasureMapping> {
    uint16_t dataNum = 0;
    uint16_t parityNum = 0;
    int16_t ecType = 0;

    static constexpr const char* kText = "data: {}parity: {}ECType: {} ";
    static auto fields(auto& r, auto&& visit) { return visit(r.dataNum, r.parityNum, r.ecType); }
};

}  // namespace Norvale::ZELK
