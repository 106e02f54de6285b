#include "tests/storage/messages/MessageForms.h"

#include <cxxabi.h>

#include <cstdlib>
#include <typeinfo>

#include "storage/messages/Fc2csCloseFileMessage.h"
#include "storage/messages/Fc2csCreateBucketMessage.h"
#include "storage/messages/Fc2csCreateFileMessage.h"
#include "storage/messages/Fc2csDeleteFileMessage.h"
#include "storage/messages/Fc2csFindBucketMessage.h"
#include "storage/messages/Fc2csGetBucketInfoMessage.h"
#include "storage/messages/Fc2csGetFileInfoMessage.h"
#include "storage/messages/Fc2csHeartBeatMessage.h"
#include "storage/messages/Fc2csListBucketMessage.h"
#include "storage/messages/Fc2csListFilePrefixMessage.h"
#include "storage/messages/Fc2csListFileRangeMessage.h"
#include "storage/messages/Fc2csLoginCatalogServiceMessage.h"
#include "storage/messages/Fc2csOpenFileMessage.h"
#include "storage/messages/Fc2csRemoveBucketMessage.h"
#include "storage/messages/Fc2csRenameFileMessage.h"
#include "storage/messages/Fc2csSetBucketCapacityMessage.h"
#include "storage/messages/Fc2csSetBucketPrivilegeMessage.h"
#include "storage/messages/Fc2csUpdateFileMessage.h"
#include "storage/messages/Fc2lsGetRegionsMessage.h"
#include "storage/messages/Fc2lsLoginMessage.h"
#include "storage/messages/Oc2dnGetBlockInfoMessage.h"
#include "storage/messages/Oc2dnHeartBeatMessage.h"
#include "storage/messages/Oc2dnPrepareBlockMessage.h"
#include "storage/messages/Oc2dnReadBlockMessage.h"
#include "storage/messages/Oc2dnWriteBlockMessage.h"
#include "storage/messages/Oc2mdsAllocContainerMessage.h"
#include "storage/messages/Oc2mdsAllocStorageMessage.h"
#include "storage/messages/Oc2mdsCloseObjectCollectionMessage.h"
#include "storage/messages/Oc2mdsCreateObjectBucketMessage.h"
#include "storage/messages/Oc2mdsCreateObjectCollectionMessage.h"
#include "storage/messages/Oc2mdsDeleteObjectCollectionMessage.h"
#include "storage/messages/Oc2mdsFindObjectBucketMessage.h"
#include "storage/messages/Oc2mdsGetObjectBucketCapacityMessage.h"
#include "storage/messages/Oc2mdsGetObjectCollectionInfoMessage.h"
#include "storage/messages/Oc2mdsGetObjectLocationsMessage.h"
#include "storage/messages/Oc2mdsGetSupportECMessage.h"
#include "storage/messages/Oc2mdsGetSystemStatMessage.h"
#include "storage/messages/Oc2mdsHeartBeatMessage.h"
#include "storage/messages/Oc2mdsRemoveObjectBucketMessage.h"
#include "storage/messages/Oc2mdsRenewLeaseNotify.h"
#include "storage/messages/Oc2mdsReportBadBlockNofity.h"
#include "storage/messages/Oc2mdsRequestLoginMessage.h"
#include "storage/messages/Oc2mdsSetObjectBucketCapacityMessage.h"

using namespace Norvale::ZELK;

namespace {

template <class M>
MessageForm form(uint16_t cmd, PacketPtr (*create)(), void (*fill)(M&), const std::string& body,
                 const std::string& log) {
    char* demangled = abi::__cxa_demangle(typeid(M).name(), nullptr, nullptr, nullptr);
    std::string name = demangled;
    free(demangled);
    return {name.substr(name.rfind(':') + 1),
            cmd,
            create,
            [fill] {
                auto* message = new M(7);
                fill(*message);
                return PacketPtr(message);
            },
            wire(body),
            log};
}

template <class M>
void fillNothing(M&) {}

template <class M>
void fail(M& response) {
    response.setErrorType(-40003);
}

const std::string kFailed = "1:-1 4:-40003 ";
const std::string kFine = "1:0 4:0 ";
const std::string kFailedLine = "|is error:-1,error type:-40003\n";
const std::string kFineLine = "|is error:0,error type:0\n";

// Blocks and objects, with their bytes and texts.
BlockIndex blockIndex() {
    BlockIndex index;
    index.fileId = 7, index.objectId = 2, index.blockId = 1;
    return index;
}
const std::string kBlockIndex = "4:15 8:7 2:2 1:1 ";

DataNodeId dataNode() {
    DataNodeId node;
    node.addr = "n", node.port = 5, node.storageId = "s";
    return node;
}
const std::string kDataNode = "4:20 s'n' 4:5 s's' ";
const std::string kDataNodeText = "addr:n port:5 storageId:s\n";

LocatedObject locatedObject() {
    LocatedObject object;
    object.fileId = 7, object.objectId = 2;
    return object;
}
const std::string kLocatedObject = "4:43 8:7 2:2 1:0 8:0 8:0 1:0 1:0 1:0 1:0 4:0 4:0 ";
const std::string kLocatedObjectText =
    "file id:7 object id:2 block num:0 offset of file:0 object size:0 object status:0 file "
    "dataNum:0 file parityNum:0 file ECType:0 file pieceSize:0\niblock info:empty\n";

ErasureMapping layout() {
    ErasureMapping layout;
    layout.dataNum = 4, layout.parityNum = 2, layout.ecType = 1;
    return layout;
}

template <class M>
void fillNewCollection(M& m) {
    m.setFamilyIndex(1), m.setClusterId(200), m.setFileType(3), m.setFileId(4), m.setDataNum(-56);
    m.setParityNum(6), m.setECType(7), m.setPieceSize(8), m.setObjSize(9);
}
const std::string kNewCollection = "1:1 1:200 1:3 8:4 1:-56 1:6 1:7 4:8 4:9 ";
const std::string kNewCollectionLines =
    "|family index:1,cluster id:200,file type:3,file id:4\n"
    "|data num: -56, parity num: 6, EC Type: 7, piece type: 8\n";

// clang-format off
const std::vector<MessageForm> kForms = {
    // Location service
    form<CFc2lsLoginMessage>(6201, newCFc2lsLoginMessage,
        [](auto& m) { m.setClientName("c"), m.setUserName("u"), m.setPassWord("p"); },
        "s'c' s'u' s'p'", ""),
    form<CResFc2lsLoginMessage>(6201, newCResFc2lsLoginMessage,
        [](auto& m) { m.setEncryptType("e"), m.setRealm("r"), m.setRandom("x"); },
        kFine + "s'e' s'r' s'x'", kFineLine),
    form<CFc2lsGetRegionsMessage>(6202, newCFc2lsGetRegionsMessage,
        [](auto& m) { m.setType(1), m.setRegionName("eu"); },
        "1:1 s'eu'", ""),
    form<CResFc2lsGetRegionsMessage>(6202, newCResFc2lsGetRegionsMessage,
        [](auto& m) {
            RegionInfo region;
            region.port = 9000, region.name = "eu", region.vip = "v";
            m.setRegions({region, region});
        },
        kFine + "4:2 4:23 2:9000 s'eu' s'' s'v' 4:23 2:9000 s'eu' s'' s'v'", kFineLine),

    // Catalog service: session and files
    form<CFc2csLoginCatalogServiceMessage>(21010, newCFc2csLoginCatalogServiceMessage,
        [](auto& m) { m.setUserName("u"), m.setPassword("secret"); },
        "s'u' s'secret'", "|username:u password:******\n"),
    form<CResFc2csLoginCatalogServiceMessage>(21010, newCResFc2csLoginCatalogServiceMessage,
        [](auto& m) {
            m.setEncryType("e"), m.setRealm("r"), m.setRandomKey("secret");
            m.setAccessMdsToken("secret"), m.setMdsAddress("a"), m.setMdsPort(-1), m.setUserId(5);
        },
        kFine + "s'e' s'r' s'secret' s'secret' s'a' 4:-1 4:5",
        "|encryptType:e realm:r random:****** token:******, addr:a port:4294967295,userid:5\n"),
    form<CFc2csHeartBeatMessage>(21018, newCFc2csHeartBeatMessage, fillNothing, "", ""),
    form<CResFc2csHeartBeatMessage>(21018, newCResFc2csHeartBeatMessage, fillNothing, "", ""),
    form<CFc2csCreateFileMessage>(21001, newCFc2csCreateFileMessage,
        [](auto& m) {
            m.setBucketName("b"), m.setFileName("f"), m.setBucketId(3), m.setFileId(4);
            m.setOffset(5), m.setFileType(200);
        },
        "s'b' s'f' 8:3 8:4 8:5 1:200",
        "|bucket:b file:f bucketId:3 fileId:4 offset:5 fileType:200\n"),
    form<CResFc2csCreateFileMessage>(21001, newCResFc2csCreateFileMessage, fail, kFailed, kFailedLine),
    form<CFc2csCloseFileMessage>(21003, newCFc2csCloseFileMessage,
        [](auto& m) {
            m.setBucketName("b"), m.setFileName("f"), m.setBucketId(3), m.setFileId(4);
            m.setFileLength(-5), m.setFileType(1);
        },
        "s'b' s'f' 8:3 8:4 8:-5 1:1",
        "|bucket:b file:f bucketId:3 fileId:4 length:-5 fileType:1\n"),
    form<CResFc2csCloseFileMessage>(21003, newCResFc2csCloseFileMessage, fail, kFailed, kFailedLine),
    form<CFc2csOpenFileMessage>(21006, newCFc2csOpenFileMessage,
        [](auto& m) { m.setBucketName("b"), m.setFileName("f"); },
        "s'b' s'f'", "|bucket:b file:f\n"),
    form<CResFc2csOpenFileMessage>(21006, newCResFc2csOpenFileMessage,
        [](auto& m) {
            m.setBucketId(3), m.setFileId(4), m.setFileLength(-5), m.setOffset(6);
            m.setFileType(7), m.setFileClosed(true);
        },
        kFine + "8:3 8:4 8:-5 8:6 1:7 1:1",
        "|bucket id:3 file id:4 length:-5 offset:6 type:7 isclosed:1\n"),
    form<CFc2csUpdateFileMessage>(21008, newCFc2csUpdateFileMessage,
        [](auto& m) {
            m.setBucketName("b"), m.setFileName("f"), m.setBucketId(3), m.setFileId(4);
            m.setFileType(5), m.setFileLength(-6), m.setModifyTime(4000000000u);
        },
        "s'b' s'f' 8:3 8:4 1:5 8:-6 4:4000000000",
        "|bucket:b file:f bucketId:3 fileId:4 fileType:5 length:-6 modify time:4000000000\n"),
    form<CResFc2csUpdateFileMessage>(21008, newCResFc2csUpdateFileMessage, fillNothing, kFine, ""),
    form<CFc2csDeleteFileMessage>(21004, newCFc2csDeleteFileMessage,
        [](auto& m) { m.setBucketName("b"), m.setFileName("f"); },
        "s'b' s'f'", "|bucket:b file:f\n"),
    form<CResFc2csDeleteFileMessage>(21004, newCResFc2csDeleteFileMessage, fail, kFailed, kFailedLine),
    form<CFc2csRenameFileMessage>(21005, newCFc2csRenameFileMessage,
        [](auto& m) { m.setBucketName("b"), m.setOldFileName("o"), m.setNewFileName("n"); },
        "s'b' s'o' s'n'", "|bucket:b old file:o new file:n\n"),
    form<CResFc2csRenameFileMessage>(21005, newCResFc2csRenameFileMessage, fail, kFailed, kFailedLine),
    form<CFc2csGetFileInfoMessage>(21011, newCFc2csGetFileInfoMessage,
        [](auto& m) { m.setBucketName("b"), m.setFileName("f"); },
        "s'b' s'f'", "|bucket:b file:f\n"),
    form<CResFc2csGetFileInfoMessage>(21011, newCResFc2csGetFileInfoMessage,
        [](auto& m) {
            m.setFileLength(-1), m.setOffset(2), m.setModifyTime(3), m.setCreateTime(4);
            m.setFileType(5), m.setFileClosed(true);
        },
        kFine + "8:-1 8:2 4:3 4:4 1:5 1:1",
        "|create time:4 modify time:3 length:-1 offset:2 type:5 isclosed:1\n"),
    form<CFc2csListFileRangeMessage>(21016, newCFc2csListFileRangeMessage,
        [](auto& m) {
            m.setBucketName("b"), m.setBeginFileName("b/a"), m.setEndFileName("b/z");
            m.setBucketId(3), m.setPageSize(4), m.setWantAttr(true);
        },
        "s'b' s'b/a' s'b/z' 8:3 4:4 1:1",
        "|bucket: b begin name:b/a end name:b/z bucket id:3 page size:4 is want attr:1\n"),
    form<CResFc2csListFileRangeMessage>(21016, newCResFc2csListFileRangeMessage,
        [](auto& m) { m.setFileNameList({"b/a", "b/c"}), m.setStatusList({ShortFileStatus()}); },
        kFine + "4:2 s'b/a' s'b/c' 4:1 4:24 s'' 8:0 4:0 4:0", "|file list:\nb/a\nb/c\n"),
    form<CFc2csListFilePrefixMessage>(21019, newCFc2csListFilePrefixMessage,
        [](auto& m) {
            m.setBucketName("b"), m.setPrefixName("b/d/"), m.setDelimiter("/");
            m.setBeginFileName("b/d/a"), m.setBucketId(3), m.setPageSize(4);
        },
        "s'b' s'b/d/' s'/' s'b/d/a' 8:3 4:4 1:0",
        "|bucket: b prefix name:b/d/ begin name:b/d/a delimiter:/ bucket id:3 page size:4"
        " is want attr:0\n"),
    form<CResFc2csListFilePrefixMessage>(21019, newCResFc2csListFilePrefixMessage,
        [](auto& m) {
            ShortFileStatus status;
            status.fileName = "f", status.fileLength = 1;
            m.setStatusList({status, status});
        },
        kFine + "4:0 4:2 4:26 s'f' 8:1 4:0 4:0 4:26 s'f' 8:1 4:0 4:0",
        "|status list:\nfile name:ffile length:1create time:0modify time:0\n"
        "file name:ffile length:1create time:0modify time:0\n"),

    // Catalog service: buckets
    form<CFc2csCreateBucketMessage>(21012, newCFc2csCreateBucketMessage,
        [](auto& m) { m.setBucketName("b"), m.setBucketId(7); },
        "s'b' 8:7", "|bucket:b bucket id:7\n"),
    form<CResFc2csCreateBucketMessage>(21012, newCResFc2csCreateBucketMessage, fail, kFailed, kFailedLine),
    form<CFc2csRemoveBucketMessage>(21013, newCFc2csRemoveBucketMessage,
        [](auto& m) { m.setBucketName("b"); }, "s'b'", "|bucket:b\n"),
    form<CResFc2csRemoveBucketMessage>(21013, newCResFc2csRemoveBucketMessage, fail, kFailed, kFailedLine),
    form<CFc2csFindBucketMessage>(21014, newCFc2csFindBucketMessage,
        [](auto& m) { m.setBucketName("b"); }, "s'b'", "|bucket:b\n"),
    form<CResFc2csFindBucketMessage>(21014, newCResFc2csFindBucketMessage,
        [](auto& m) { m.setBucketId(7); }, kFine + "8:7", ""),
    form<CFc2csListBucketMessage>(21015, newCFc2csListBucketMessage,
        [](auto& m) { m.setPageIndex(1), m.setPageSize(2); },
        "4:1 4:2", "|page index:1, page size:2\n"),
    form<CResFc2csListBucketMessage>(21015, newCResFc2csListBucketMessage,
        [](auto& m) { m.setBucketNames({"a", "b"}); },
        kFine + "4:2 s'a' s'b'", "|bucket name list:\nbucket name:a\nbucket name:b\n"),
    form<CFc2csSetBucketCapacityMessage>(21020, newCFc2csSetBucketCapacityMessage,
        [](auto& m) { m.setBucketName("b"), m.setBucketCapacity(7); },
        "s'b' 8:7", "bucket:b capacity:7\n"),
    form<CResFc2csSetBucketCapacityMessage>(21020, newCResFc2csSetBucketCapacityMessage,
        fail, kFailed, "is error:-1 error type:-40003\n"),
    form<CFc2csSetBucketPrivilegeMessage>(21021, newCFc2csSetBucketPrivilegeMessage,
        [](auto& m) { m.setBucketName("b"), m.setBucketPrivilege(200); },
        "s'b' 1:200", "bucket:b privilege:200\n"),
    form<CResFc2csSetBucketPrivilegeMessage>(21021, newCResFc2csSetBucketPrivilegeMessage,
        fillNothing, kFine, "\n"),
    form<CFc2csGetBucketInfoMessage>(21022, newCFc2csGetBucketInfoMessage,
        [](auto& m) { m.setBucketName("b"); }, "s'b'", "bucket:b\n"),
    form<CResFc2csGetBucketInfoMessage>(21022, newCResFc2csGetBucketInfoMessage,
        [](auto& m) {
            m.setErrorType(-40003), m.setBucketName("b"), m.setBucketId(1), m.setBucketCapacity(2);
            m.setBucketUsedCapacity(3), m.setBucketOwnerId(4), m.setBucketPrivilege(5);
        },
        kFailed + "s'b' 8:1 8:2 8:3 4:4 1:5",
        "is error:-1 error type:-40003\n|bucket:b bucket id:1 bucket capacity:2"
        " bucket used capacity:3 bucket owner id:4 bucket privilege:5\n"),

    // Metadata server: session and status
    form<COc2mdsRequestLoginMessage>(1008, newCOc2mdsRequestLoginMessage,
        [](auto& m) { m.setClientName("c"), m.setUserId(5), m.setPassword("secret"); },
        "s'c' 4:5 s'secret'", "|clientname:c username:5 password:******\n"),
    form<CResOc2mdsRequestLoginMessage>(1008, newCResOc2mdsRequestLoginMessage,
        [](auto& m) {
            m.setEncryType("e"), m.setRealm("r"), m.setRandomKey("secret");
            m.setSupportECType({layout(), layout()});
        },
        kFine + "s'e' s'r' s'secret' 4:2 4:10 2:4 2:2 2:1 4:10 2:4 2:2 2:1",
        "|is error:0 error type:0\n|encryptType:e realm:r random:******\n"),
    form<COc2mdsGetSystemStatMessage>(1009, newCOc2mdsGetSystemStatMessage, fillNothing, "", ""),
    form<CResOc2mdsGetSystemStatMessage>(1009, newCResOc2mdsGetSystemStatMessage,
        [](auto& m) {
            m.setTotalNodes(1), m.setTotalClients(2), m.setCurWriteFiles(3), m.setTotalFiles(4);
            m.setTotalSpace(5), m.setSpaceLeft(6), m.setMdsUuid("u"), m.setReservedCapacity(7);
        },
        kFine + "4:1 4:2 4:3 8:4 8:5 8:6 s'u' 8:7",
        kFineLine + "|SDK get System info:\nm_total_nodes: 1\nm_total_clients: 2\n"
        "m_cur_write_files: 3\nm_total_files: 4\nm_total_space: 5\nm_space_left: 6\n"
        "m_reserved_capacity: 7\nm_mds_uuid: u\n"),
    form<COc2mdsHeartBeatMessage>(1010, newCOc2mdsHeartBeatMessage, fillNothing, "", ""),
    form<CResOc2mdsHeartBeatMessage>(1010, newCResOc2mdsHeartBeatMessage, fillNothing, "", ""),
    form<COc2mdsGetSupportECMessage>(1017, newCOc2mdsGetSupportECMessage, fillNothing, "", ""),
    form<CResOc2mdsGetSupportECMessage>(1017, newCResOc2mdsGetSupportECMessage,
        [](auto& m) { m.setSupportECType({layout()}); },
        "4:1 4:10 2:4 2:2 2:1", "|is error:0 error type:0\n"),
    form<COc2mdsRenewLeaseNotify>(6002, newCOc2mdsRenewLeaseNotify, fillNothing, "", ""),

    // Metadata server: object collections
    form<COc2mdsCreateObjectCollectionMessage>(1001, newCOc2mdsCreateObjectCollectionMessage,
        [](auto& m) { m.setBucketId(5), m.setFileType(200), m.setRule(-1); },
        "8:5 1:200 2:-1", "|bucketid:5 type:200 rule :-1\n"),
    form<CResOc2mdsCreateObjectCollectionMessage>(1001, newCResOc2mdsCreateObjectCollectionMessage,
        fillNewCollection, kFine + kNewCollection,
        kFineLine + kNewCollectionLines + "|object size: 9\n"),
    form<COc2mdsAllocContainerMessage>(1016, newCOc2mdsAllocContainerMessage,
        [](auto& m) { m.setBucketId(5), m.setFileType(1), m.setRule(3); },
        "8:5 1:1 2:3", "|bucketid:5 type:1 rule :3\n"),
    form<CResOc2mdsAllocContainerMessage>(1016, newCResOc2mdsAllocContainerMessage,
        [](auto& m) { fillNewCollection(m), m.setContainerLength(10); },
        kFine + kNewCollection + "8:10",
        kFineLine + kNewCollectionLines + "|object size: 9,container length:10\n"),
    form<COc2mdsCloseObjectCollectionMessage>(1004, newCOc2mdsCloseObjectCollectionMessage,
        [](auto& m) {
            m.setBucketId(1), m.setFileId(2), m.setFileLength(-3), m.setLastObjectId(65535);
            m.setFileMode(65534);
        },
        "8:1 8:2 8:-3 2:65535 2:65534",
        "|bucket id:1,file id:2,last object id:65535,file mode:65534,file length:-3"),
    form<CResOc2mdsCloseObjectCollectionMessage>(1004, newCResOc2mdsCloseObjectCollectionMessage,
        fillNothing, kFine, kFineLine),
    form<COc2mdsDeleteObjectCollectionMessage>(1006, newCOc2mdsDeleteObjectCollectionMessage,
        [](auto& m) { m.setBucketId(1), m.setFileId(2); },
        "8:1 8:2", "|delete file id:2,bucket id:1"),
    form<CResOc2mdsDeleteObjectCollectionMessage>(1006, newCResOc2mdsDeleteObjectCollectionMessage,
        fillNothing, kFine, kFineLine),
    form<COc2mdsGetObjectCollectionInfoMessage>(1007, newCOc2mdsGetObjectCollectionInfoMessage,
        [](auto& m) { m.setFileId(2); }, "8:2", "|fileId:2\n"),
    form<CResOc2mdsGetObjectCollectionInfoMessage>(1007, newCResOc2mdsGetObjectCollectionInfoMessage,
        [](auto& m) {
            FileStatus status;
            status.fileLength = 1, status.modifyTime = 2;
            m.setFileStatus(status);
        },
        kFine + "4:23 8:1 4:2 4:0 1:0 1:0 1:0",
        "|is error:0 error type:0\n"
        "|file length:1modify time:2create time:0is writing :0data num:0parity num:0\n"),

    // Metadata server: objects
    form<COc2mdsAllocStorageMessage>(1003, newCOc2mdsAllocStorageMessage,
        [](auto& m) {
            m.setFileId(1), m.setFileOffset(2), m.setBucketId(3);
            m.setExclude({dataNode(), dataNode()});
        },
        "8:1 8:2 8:3 4:2 " + kDataNode + kDataNode,
        "|bucket id:3, file id:1, offset:2\nExclude datanode:\n" + kDataNodeText + kDataNodeText),
    form<CResOc2mdsAllocStorageMessage>(1003, newCResOc2mdsAllocStorageMessage,
        [](auto& m) { m.setLastObject(locatedObject()); },
        kFine + kLocatedObject, kFineLine + "|Alloc new Object:\n" + kLocatedObjectText),
    form<COc2mdsGetObjectLocationsMessage>(1005, newCOc2mdsGetObjectLocationsMessage,
        [](auto& m) { m.setBucketId(1), m.setFileId(2), m.setRange(-1, 0), m.setIsFirst(true); },
        "8:1 8:2 8:-1 8:0 1:1",
        "|bucket id:1,file id:2,offset of file:-1,hope length:0,is first:1\n"),
    form<CResOc2mdsGetObjectLocationsMessage>(1005, newCResOc2mdsGetObjectLocationsMessage,
        [](auto& m) {
            LocatedObjects objects;
            objects.fileLength = 6, objects.objects = {locatedObject()};
            m.setDataNum(-1), m.setParityNum(2), m.setPieceSize(-3), m.setObjSize(4000000000u);
            m.setFileType(5), m.setLocatedObjects(objects);
        },
        kFine + "1:-1 1:2 4:-3 4:4000000000 1:5 4:60 8:6 1:0 4:1 " + kLocatedObject,
        "|data num:4294967295 parity num:2 piece size:-3 object size:4000000000 file type:5 \n"
        "Response objects:\nfile length:6 under construction:0\nobject :\n" +
            kLocatedObjectText + "\n"),
    form<COc2mdsReportBadBlockNofity>(6001, newCOc2mdsReportBadBlockNofity,
        [](auto& m) {
            Block block;
            block.blockIndex = blockIndex(), block.objectOffset = 5, block.usedSize = 6;
            m.setBadType(1), m.setBadBlock({block});
        },
        "4:1 4:1 4:31 " + kBlockIndex + "8:5 4:6",
        "|bad type:1\n|bad block list:file id:7 object id:2 block id:1\n"
        "object offset of file:5 block used size:6\n"),

    // Metadata server: object buckets
    form<COc2mdsCreateObjectBucketMessage>(1011, newCOc2mdsCreateObjectBucketMessage,
        fillNothing, "", ""),
    form<CResOc2mdsCreateObjectBucketMessage>(1011, newCResOc2mdsCreateObjectBucketMessage,
        [](auto& m) { m.setBucketId(42); }, kFine + "8:42", "|bucket id42\n"),
    form<COc2mdsRemoveObjectBucketMessage>(1012, newCOc2mdsRemoveObjectBucketMessage,
        [](auto& m) { m.setBucketId(5); }, "8:5", "|bucket id:5\n"),
    form<CResOc2mdsRemoveObjectBucketMessage>(1012, newCResOc2mdsRemoveObjectBucketMessage,
        fillNothing, kFine, ""),
    form<COc2mdsFindObjectBucketMessage>(1013, newCOc2mdsFindObjectBucketMessage,
        [](auto& m) { m.setBucketId(5); }, "8:5", "|bucket id: 5\n"),
    form<CResOc2mdsFindObjectBucketMessage>(1013, newCResOc2mdsFindObjectBucketMessage,
        fillNothing, kFine, kFineLine),
    form<COc2mdsSetObjectBucketCapacityMessage>(1014, newCOc2mdsSetObjectBucketCapacityMessage,
        [](auto& m) { m.setBucketId(5), m.setBucketCapacity(1ul << 40); },
        "8:5 8:1099511627776", "|bucket id: 5 bucket capacity: 1099511627776\n"),
    form<CResOc2mdsSetObjectBucketCapacityMessage>(1014, newCResOc2mdsSetObjectBucketCapacityMessage,
        fillNothing, kFine, kFineLine),
    form<COc2mdsGetObjectBucketCapacityMessage>(1015, newCOc2mdsGetObjectBucketCapacityMessage,
        [](auto& m) { m.setBucketId(5); }, "8:5", "|bucket id: 5\n"),
    form<CResOc2mdsGetObjectBucketCapacityMessage>(1015, newCResOc2mdsGetObjectBucketCapacityMessage,
        [](auto& m) { m.setBucketCapacity(~0ul), m.setUsedBucketCapacity(2); },
        kFine + "8:-1 8:2",
        kFineLine + "|CResOc2mdsGetObjectBucketCapacityMessage:\n"
        "m_capacity: 18446744073709551615\nm_used_capacity: 2\n"),

    // Data nodes
    form<COc2dnPrepareBlockMessage>(2001, newCOc2dnPrepareBlockMessage,
        [](auto& m) {
            m.setRuleInfo(4, 2, 200, 65536), m.setPushDataMode(2), m.setObjectOffset(5);
            m.setBlockSize(6), m.setBlockIndex(blockIndex()), m.setDataNodeId("s");
            m.setBlockOffset(8);
        },
        "1:4 1:2 1:200 1:2 4:65536 8:5 8:6 " + kBlockIndex + "s's' 8:8",
        "|file:7,object:2,block:1,datanode:s\n"
        "|data num:4,parity num:2,ec type:200,push mode:2, piece size:65536,object offset:5,"
        "block size:6\n"),
    form<CResOc2dnPrepareBlockMessage>(2001, newCResOc2dnPrepareBlockMessage, fail, kFailed, kFailedLine),
    form<COc2dnWriteBlockMessage>(2002, newCOc2dnWriteBlockMessage,
        [](auto& m) {
            m.setBlockIndex(blockIndex()), m.setBuffer("data", 4, 65536, true);
            m.setOptionalAttr("key", 3, "", 0);
        },
        kBlockIndex + "4:65536 1:1 4:4 s'data' 4:3 s'key' 4:0 4:1 1:0",
        "|Block Index:file id:7 object id:2 block id:1 offset in block:65536 is last packet:1"
        " buffer len:4 key len:3 value len:0\n"),
    form<CResOc2dnWriteBlockMessage>(2002, newCResOc2dnWriteBlockMessage,
        [](auto& m) { m.setErrorType(-40003), m.setEOF(true); },
        kFailed + "1:1", "|is error:-1 error type:-40003 end of file:1\n"),
    form<COc2dnReadBlockMessage>(2003, newCOc2dnReadBlockMessage,
        [](auto& m) { m.setBlockIndex(blockIndex()), m.setReadLen(-5), m.setStartOffset(6); },
        kBlockIndex + "4:-5 4:6",
        "|Block Index:file id:7 object id:2 block id:1 start offset:6 read len:-5\n"),
    form<CResOc2dnReadBlockMessage>(2003, newCResOc2dnReadBlockMessage,
        [](auto& m) { m.setBuffer("data", 4, true), m.setBuffer("none", -1, false); },
        kFine + "1:1 4:4 s'data'", "|end of file:1 buffer len:4\n"),
    form<COc2dnGetBlockInfoMessage>(2004, newCOc2dnGetBlockInfoMessage,
        [](auto& m) { m.setBlockIndex(blockIndex()); },
        kBlockIndex, "|file id:7 object id:2 block id:1\n\n"),
    form<CResOc2dnGetBlockInfoMessage>(2004, newCResOc2dnGetBlockInfoMessage,
        [](auto& m) { m.setBlockUsedSize(4000000000u); },
        kFine + "4:4000000000", kFineLine + "|numBytes:4000000000\n"),
    form<COc2dnHeartBeatMessage>(2005, newCOc2dnHeartBeatMessage, fillNothing, "", ""),
    form<CResOc2dnHeartBeatMessage>(2005, newCResOc2dnHeartBeatMessage, fillNothing, "", ""),
};
// clang-format on

}  // namespace

const std::vector<MessageForm>& messageForms() {
    return kForms;
}
