#pragma once

#include "storage/protocol/wire/Record.h"

namespace Norvale::ZELK {

// Files, disks, users and regions as the servers describe them.

struct FileStatus : Record<FileStatus> {
    int64_t fileLength = 0;
    uint32_t modifyTime = 0;
    uint32_t createTime = 0;
    uint8_t isWriting = 0;
    uint8_t dataNum = 0;
    uint8_t parityNum = 0;

    static constexpr const char* kText =
        "file length:{}modify time:{}create time:{}is writing :{}data num:{}parity num:{}\n";
    static auto fields(auto& r, auto&& visit) {
        return visit(r.fileLength, r.modifyTime, r.createTime, r.isWriting, r.dataNum, r.parityNum);
    }
};

// One entry of a file listing. Its two times stand the other way round than in FileStatus.
struct ShortFileStatus : Record<ShortFileStatus> {
    std::string fileName;
    int64_t fileLength = 0;
    uint32_t createTime = 0;
    uint32_t modifyTime = 0;

    static constexpr const char* kText = "file name:{}file length:{}create time:{}modify time:{}\n";
    static auto fields(auto& r, auto&& visit) {
        return visit(r.fileName, r.fileLength, r.createTime, r.modifyTime);
    }
};

struct DiskStatus : Record<DiskStatus> {
    uint16_t slot = 0xFFFF;
    int16_t status = 0;

    static constexpr const char* kText = "slot :{} status:{} ";
    static auto fields(auto& r, auto&& visit) { return visit(r.slot, r.status); }
};

struct UniqCollectionId : Record<UniqCollectionId> {
    uint64_t bucketId = 0;
    uint64_t fileId = 0;

    static constexpr const char* kText = "bucket id:{} file id:{} ";
    static auto fields(auto& r, auto&& visit) { return visit(r.bucketId, r.fileId); }
};

struct FileDetail : Record<FileDetail> {
    uint8_t fileType = 0;
    uint64_t bucketId = 0;
    uint64_t fileId = 0;
    uint64_t offset = 0;
    uint64_t size = 0;
    std::string bucketName;
    std::string fileName;

    static constexpr const char* kText =
        "file type: {} bucketId:{} fileId:{} offset:{} size:{} bucketName:{} fileName:{}\n";
    static auto fields(auto& r, auto&& visit) {
        return visit(r.fileType, r.bucketId, r.fileId, r.offset, r.size, r.bucketName, r.fileName);
    }
};

struct DataNodeMirrorDetail : Record<DataNodeMirrorDetail> {
    std::string uid;
    int64_t total = 0;
    int64_t add = 0;
    int64_t reduce = 0;

    static constexpr const char* kText = "datenode_mirror, uid:{}, total:{}, add:{}, reduce:{}\n";
    static auto fields(auto& r, auto&& visit) { return visit(r.uid, r.total, r.add, r.reduce); }
};

// A user account of the storage system with its quota.
struct StorageUser : Record<StorageUser> {
    uint32_t id = 0;
    std::string userName;
    std::string nickName;
    uint64_t createTime = 0;
    uint64_t capacity = 0;
    uint64_t usedCapacity = 0;
    uint64_t reservedCapacity = 0;
    uint32_t bucketLimitNum = 0;
    uint32_t bucketCount = 0;
    uint32_t state = 0;
    uint8_t privilege = 0;

    static constexpr const char* kText =
        "id:{} userName:{} nickName:{} createTime:{} capacity:{} usedCapacity:{}"
        "reservedCapacity: {} bucketLimitNum: {} bucketCount:{} state:{} privilege:{}\n";
    static auto fields(auto& r, auto&& visit) {
        return visit(r.id, r.userName, r.nickName, r.createTime, r.capacity, r.usedCapacity,
                     r.reservedCapacity, r.bucketLimitNum, r.bucketCount, r.state, r.privilege);
    }
};

// One region of the storage system as the location service lists it.
struct RegionInfo : Record<RegionInfo> {
    uint16_t port = 0;
    std::string name;
    std::string nickName;
    std::string vip;

    static constexpr const char* kText = " prot:{} name:{} nickName:{} vip:{}\n";
    static auto fields(auto& r, auto&& visit) { return visit(r.port, r.name, r.nickName, r.vip); }
};

}  // namespace Norvale::ZELK
