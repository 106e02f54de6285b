#pragma once

#include "storage/protocol/wire/BlockRecords.h"
#include "storage/protocol/wire/FileRecords.h"

// The fields of which message bodies are made: each a value and its accessors, which a message
// inherits by naming the field.
namespace Norvale::ZELK::Field {

// A number or text: the getter returns it.
#define VALUE_FIELD(Name, Type, setter, getter)               \
    struct Name {                                             \
        void setter(const Type& content) { value = content; } \
        Type getter() const { return value; }                 \
        Type value{};                                         \
    };

// A record or list: the getter copies it over the caller's.
#define OBJECT_FIELD(Name, Type, setter, getter)              \
    struct Name {                                             \
        void setter(const Type& content) { value = content; } \
        void getter(Type& content) const { content = value; } \
        Type value;                                           \
    };

// Users and sessions
VALUE_FIELD(AccessMdsToken, std::string, setAccessMdsToken, getAccessMdsToken)
VALUE_FIELD(ClientName, std::string, setClientName, getClientName)
VALUE_FIELD(EncryType, std::string, setEncryType, getEncryType)
VALUE_FIELD(EncryptType, std::string, setEncryptType, getEncryptType)
VALUE_FIELD(MdsAddress, std::string, setMdsAddress, getMdsAddress)
VALUE_FIELD(MdsPort, int, setMdsPort, getMdsPort)
VALUE_FIELD(PassWord, std::string, setPassWord, getPassWord)
VALUE_FIELD(Password, std::string, setPassword, getPassword)
VALUE_FIELD(Random, std::string, setRandom, getRandom)
VALUE_FIELD(RandomKey, std::string, setRandomKey, getRandomKey)
VALUE_FIELD(Realm, std::string, setRealm, getRealm)
VALUE_FIELD(UserId, uint32_t, setUserId, getUserId)
VALUE_FIELD(UserName, std::string, setUserName, getUserName)

// Regions
VALUE_FIELD(RegionName, std::string, setRegionName, getRegionName)
OBJECT_FIELD(Regions, std::vector<RegionInfo>, setRegions, getRegions)
VALUE_FIELD(Type, uint8_t, setType, getType)

// Buckets
VALUE_FIELD(BucketCapacity, uint64_t, setBucketCapacity, getBucketCapacity)
VALUE_FIELD(BucketId, uint64_t, setBucketId, getBucketId)
VALUE_FIELD(BucketName, std::string, setBucketName, getBucketName)
OBJECT_FIELD(BucketNames, std::vector<std::string>, setBucketNames, getBucketNames)
VALUE_FIELD(BucketOwnerId, uint32_t, setBucketOwnerId, getBucketOwnerId)
VALUE_FIELD(BucketPrivilege, uint8_t, setBucketPrivilege, getBucketPrivilege)
VALUE_FIELD(BucketUsedCapacity, uint64_t, setBucketUsedCapacity, getBucketUsedCapacity)
VALUE_FIELD(UsedBucketCapacity, uint64_t, setUsedBucketCapacity, getUsedBucketCapacity)

// Files. A small file lies at an offset in a container that it shares.
VALUE_FIELD(CreateTime, uint32_t, setCreateTime, getCreateTime)
VALUE_FIELD(FileId, uint64_t, setFileId, getFileId)
VALUE_FIELD(FileLength, int64_t, setFileLength, getFileLength)
VALUE_FIELD(FileName, std::string, setFileName, getFileName)
VALUE_FIELD(FileType, uint8_t, setFileType, getFileType)
VALUE_FIELD(ModifyTime, uint32_t, setModifyTime, getModifyTime)
VALUE_FIELD(NewFileName, std::string, setNewFileName, getNewFileName)
VALUE_FIELD(Offset, uint64_t, setOffset, getOffset)
VALUE_FIELD(OldFileName, std::string, setOldFileName, getOldFileName)

struct FileClosed {
    void setFileClosed(bool closed) { value = closed; }
    bool isFileClosed() const { return value != 0; }
    uint8_t value = 0;
};

// Listings. Names in them are full ones: bucket, "/", name.
VALUE_FIELD(BeginFileName, std::string, setBeginFileName, getBeginFileName)
VALUE_FIELD(Delimiter, std::string, setDelimiter, getDelimiter)
VALUE_FIELD(EndFileName, std::string, setEndFileName, getEndFileName)
OBJECT_FIELD(FileNameList, std::vector<std::string>, setFileNameList, getFileNameList)
VALUE_FIELD(PageIndex, uint32_t, setPageIndex, getPageIndex)
VALUE_FIELD(PageSize, uint32_t, setPageSize, getPageSize)
VALUE_FIELD(PrefixName, std::string, setPrefixName, getPrefixName)
OBJECT_FIELD(StatusList, std::vector<ShortFileStatus>, setStatusList, getStatusList)

struct WantAttr {
    void setWantAttr(bool want) { value = want; }
    bool isWantAttr() const { return value > 0; }
    int8_t value = 0;
};

// Object collections
VALUE_FIELD(ClusterId, uint8_t, setClusterId, getClusterId)
VALUE_FIELD(ContainerLength, uint64_t, setContainerLength, getContainerLength)
VALUE_FIELD(DataNum, int8_t, setDataNum, getDataNum)
VALUE_FIELD(FamilyIndex, uint8_t, setFamilyIndex, getFamilyIndex)
VALUE_FIELD(FileMode, uint16_t, setFileMode, getFileMode)
OBJECT_FIELD(FileStatus, ZELK::FileStatus, setFileStatus, getFileStatus)
VALUE_FIELD(LastObjectId, uint16_t, setLastObjectId, getLastObjectId)
VALUE_FIELD(ObjSize, uint32_t, setObjSize, getObjSize)
VALUE_FIELD(ParityNum, int8_t, setParityNum, getParityNum)
VALUE_FIELD(PieceSize, int, setPieceSize, getPieceSize)
VALUE_FIELD(Rule, int16_t, setRule, getRule)
OBJECT_FIELD(SupportECType, std::vector<ErasureMapping>, setSupportECType, getSupportECType)

struct ECType {
    void setECType(int8_t type) { value = type; }
    int8_t getECType() const { return value; }
    int8_t value = 1;
};

// Objects and their places
OBJECT_FIELD(BadBlock, std::vector<Block>, setBadBlock, getBadBlock)
VALUE_FIELD(BadType, int, setBadType, getBadType)
OBJECT_FIELD(Exclude, std::vector<ZELK::DataNodeId>, setExclude, getExclude)
VALUE_FIELD(FileOffset, uint64_t, setFileOffset, getFileOffset)
OBJECT_FIELD(LastObject, LocatedObject, setLastObject, getLastObject)
OBJECT_FIELD(LocatedObjects, ZELK::LocatedObjects, setLocatedObjects, getLocatedObjects)

struct Range {
    void setRange(int64_t offset, int64_t length) { m_offset = offset, m_length = length; }
    void getRange(int64_t& offset, int64_t& length) const { offset = m_offset, length = m_length; }
    static auto fields(auto& r, auto&& visit) { return visit(r.m_offset, r.m_length); }

  private:
    int64_t m_offset = 0;
    int64_t m_length = 0;
};

struct IsFirst {
    void setIsFirst(bool first) { value = first; }
    bool isFirst() const { return value == 1; }
    uint8_t value = 0;
};

// Metadata server
VALUE_FIELD(CurWriteFiles, uint32_t, setCurWriteFiles, getCurWriteFiles)
VALUE_FIELD(MdsUuid, std::string, setMdsUuid, getMdsUuid)
VALUE_FIELD(ReservedCapacity, uint64_t, setReservedCapacity, getReservedCapacity)
VALUE_FIELD(SpaceLeft, uint64_t, setSpaceLeft, getSpaceLeft)
VALUE_FIELD(TotalClients, uint32_t, setTotalClients, getTotalClients)
VALUE_FIELD(TotalFiles, uint64_t, setTotalFiles, getTotalFiles)
VALUE_FIELD(TotalNodes, uint32_t, setTotalNodes, getTotalNodes)
VALUE_FIELD(TotalSpace, uint64_t, setTotalSpace, getTotalSpace)

// Blocks on data nodes
OBJECT_FIELD(BlockIndex, ZELK::BlockIndex, setBlockIndex, getBlockIndex)
VALUE_FIELD(BlockOffset, uint64_t, setBlockOffset, getBlockOffset)
VALUE_FIELD(BlockSize, uint64_t, setBlockSize, getBlockSize)
VALUE_FIELD(BlockUsedSize, uint32_t, setBlockUsedSize, getBlockUsedSize)
VALUE_FIELD(DataNodeId, std::string, setDataNodeId, getDataNodeId)
VALUE_FIELD(ObjectOffset, uint64_t, setObjectOffset, getObjectOffset)
VALUE_FIELD(ReadLen, int, setReadLen, getReadLen)
VALUE_FIELD(StartOffset, uint32_t, setStartOffset, getStartOffset)

struct EndOfFile {
    void setEOF(bool end) { value = end; }
    bool isEOF() const { return value == 1; }
    uint8_t value = 0;
};

#undef VALUE_FIELD
#undef OBJECT_FIELD

}  // namespace Norvale::ZELK::Field
