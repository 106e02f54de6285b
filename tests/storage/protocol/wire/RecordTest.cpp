#include <gtest/gtest.h>

#include "storage/protocol/wire/BlockRecords.h"
#include "storage/protocol/wire/FileRecords.h"
#include "tests/support/Bytes.h"

using namespace Norvale::ZELK;

namespace {

template <class T>
std::string serialized(const T& record) {
    Serialization out;
    out.setSerialize(record.length());
    EXPECT_TRUE(record.Serialize(out));
    int len = 0;
    const char* data = out.getSerialize(len);
    EXPECT_EQ(static_cast<unsigned>(len), record.length());
    return std::string(data, static_cast<size_t>(len));
}

template <class T>
bool parse(const std::string& data, T& record, Serialization& in) {
    in.setDeserialize(data.data(), static_cast<long>(data.size()));
    return record.Deserialize(in);
}

template <class T>
std::string printed(const T& record) {
    std::ostringstream out;
    record.print(out);
    return out.str();
}

DataNodeId node() {
    DataNodeId node;
    node.addr = "10.0.0.1";
    node.port = 9000;
    node.storageId = "s";
    return node;
}

LocatedObject object() {
    LocatedObject object;
    object.fileId = 1, object.objectId = 2, object.blockNum = 3, object.fileOffset = -4;
    object.objectSize = 5, object.objectStatus = -6, object.dataNum = 7, object.parityNum = 8;
    object.ecType = 200, object.pieceSize = 10;
    object.blocks.resize(1);
    object.blocks[0].blockId = 3, object.blocks[0].blockStatus = -1;
    object.blocks[0].dataNode = node();
    return object;
}

constexpr const char* kNodeBytes = "1B000000 09000000 '10.0.0.1' 00 28230000 02000000 's' 00";
constexpr const char* kNodeText = "addr:10.0.0.1 port:9000 storageId:s\n";

template <class T>
void expectForm(const T& record, const std::string& wire, const std::string& text) {
    EXPECT_EQ(serialized(record), bytes(wire)) << text;
    EXPECT_EQ(printed(record), text);
    T copy;
    Serialization in;
    std::string data = bytes(wire);
    EXPECT_TRUE(parse(data, copy, in) && in.isDeserializeComplete()) << text;
    EXPECT_EQ(serialized(copy), data) << text;
    for (size_t cut = 0; cut < data.size(); ++cut) {
        // A copy of its own, so that the address sanitizer sees the end.
        std::string part(data, 0, cut);
        part.shrink_to_fit();
        T rest;
        EXPECT_FALSE(parse(part, rest, in)) << text << " cut at " << cut;
    }
}

}  // namespace

TEST(Record, WireFormAndText) {
    BlockIndex index;
    index.fileId = 7, index.objectId = 65535, index.blockId = 255;
    const std::string indexBytes = "0F000000 0700000000000000 FFFF FF";
    expectForm(index, indexBytes, "file id:7 object id:65535 block id:255\n");

    Block block;
    block.blockIndex = index, block.objectOffset = 4096, block.usedSize = 1;
    expectForm(block, "1F000000" + indexBytes + "0010000000000000 01000000",
               "file id:7 object id:65535 block id:255\n"
               "object offset of file:4096 block used size:1\n");

    expectForm(node(), kNodeBytes, kNodeText);

    DatanodeRegistration registration;
    registration.mdsDescription = "m", registration.dataNode = node();
    expectForm(registration, std::string("25000000 02000000 'm' 00") + kNodeBytes,
               std::string("mds description:m\n") + kNodeText);

    const std::string objectBytes =
        "4C000000 0100000000000000 0200 03 FCFFFFFFFFFFFFFF 0500000000000000 FA 07 08 C8"
        "0A000000 01000000 21000000 03 FF" +
        std::string(kNodeBytes);
    const std::string objectText =
        "file id:1 object id:2 block num:3 offset of file:-4 object size:5 object status:-6 "
        "file dataNum:7 file parityNum:8 file ECType:200 file pieceSize:10\n"
        "iblock info:\nblock id:3 block status:-1\n" +
        std::string(kNodeText);
    expectForm(object(), objectBytes, objectText);

    LocatedObjects objects;
    objects.fileLength = 9, objects.underConstruction = 1, objects.objects = {object()};
    expectForm(objects, "5D000000 0900000000000000 01 01000000" + objectBytes,
               "file length:9 under construction:1\nobject :\n" + objectText);

    BlockTargetPair pair;
    pair.blockIndexes = {index}, pair.locations = {node()}, pair.object = object();
    expectForm(pair, "82000000 01000000" + indexBytes + "01000000" + kNodeBytes + objectBytes,
               "block index:\nfile id:7 object id:65535 block id:255\nblock location:\n" +
                   std::string(kNodeText) + "object :\n" + objectText);

    ErasureMapping mapping;
    mapping.dataNum = 4, mapping.parityNum = 2, mapping.ecType = -1;
    expectForm(mapping, "0A000000 0400 0200 FFFF", "data: 4parity: 2ECType: -1 ");

    FileStatus status;
    status.fileLength = 1, status.modifyTime = 2, status.createTime = 3, status.isWriting = 4;
    status.dataNum = 5, status.parityNum = 6;
    expectForm(status, "17000000 0100000000000000 02000000 03000000 04 05 06",
               "file length:1modify time:2create time:3is writing :4data num:5parity num:6\n");

    ShortFileStatus shortStatus;
    shortStatus.fileName = "b/f", shortStatus.fileLength = 1;
    shortStatus.createTime = 2, shortStatus.modifyTime = 3;
    expectForm(shortStatus, "1C000000 04000000 'b/f' 00 0100000000000000 02000000 03000000",
               "file name:b/ffile length:1create time:2modify time:3\n");

    expectForm(DiskStatus(), "08000000 FFFF 0000", "slot :65535 status:0 ");

    UniqCollectionId id;
    id.bucketId = 1, id.fileId = 2;
    expectForm(id, "14000000 0100000000000000 0200000000000000", "bucket id:1 file id:2 ");

    FileDetail detail;
    detail.fileType = 1, detail.bucketId = 2, detail.fileId = 3, detail.offset = 4, detail.size = 5;
    detail.bucketName = "b", detail.fileName = "f";
    expectForm(detail,
               "31000000 01 0200000000000000 0300000000000000 0400000000000000 0500000000000000"
               "02000000 'b' 00 02000000 'f' 00",
               "file type: 1 bucketId:2 fileId:3 offset:4 size:5 bucketName:b fileName:f\n");

    DataNodeMirrorDetail mirror;
    mirror.uid = "u", mirror.total = 1, mirror.add = 2, mirror.reduce = -3;
    expectForm(mirror,
               "22000000 02000000 'u' 00 0100000000000000 0200000000000000 FDFFFFFFFFFFFFFF",
               "datenode_mirror, uid:u, total:1, add:2, reduce:-3\n");

    StorageUser user;
    user.id = 1, user.userName = "u", user.nickName = "n", user.createTime = 2, user.capacity = 3;
    user.usedCapacity = 4, user.reservedCapacity = 5, user.bucketLimitNum = 6;
    user.bucketCount = 7, user.state = 8, user.privilege = 9;
    expectForm(user,
               "41000000 01000000 02000000 'u' 00 02000000 'n' 00 0200000000000000 0300000000000000"
               "0400000000000000 0500000000000000 06000000 07000000 08000000 09",
               "id:1 userName:u nickName:n createTime:2 capacity:3 usedCapacity:4reservedCapacity: "
               "5 bucketLimitNum: 6 bucketCount:7 state:8 privilege:9\n");

    RegionInfo region;
    region.port = 9000, region.name = "eu", region.vip = "10.0.0.1";
    expectForm(region, "1E000000 2823 03000000 'eu' 00 00000000 09000000 '10.0.0.1' 00",
               " prot:9000 name:eu nickName: vip:10.0.0.1\n");
}

TEST(Record, EmptyBlockListHasItsOwnText) {
    std::string text = printed(LocatedObject());
    EXPECT_TRUE(text.ends_with("iblock info:empty\n")) << text;
}

TEST(Record, DeclaredLengthMovesTheReader) {
    BlockIndex index;
    Serialization in;
    // A newer peer's record with four more bytes, then the next field.
    std::string longer = bytes("13000000 0700000000000000 0200 01 AABBCCDD 2A");
    ASSERT_TRUE(parse(longer, index, in));
    EXPECT_EQ(index.fileId, 7u);
    signed char next = 0;
    EXPECT_EQ(in.readInt8(&next), 0);
    EXPECT_EQ(next, 42);

    EXPECT_FALSE(parse(bytes("64000000 0700000000000000 0200 01"), index, in));  // past the end
    EXPECT_FALSE(parse(bytes("0E000000 0700000000000000 0200 01"), index, in));  // too short
    EXPECT_FALSE(parse(bytes("FFFFFFFF 0700000000000000 0200 01"), index, in));
}

TEST(Record, BlockIndexOrder) {
    auto index = [](uint64_t file, uint16_t object, uint8_t block) {
        BlockIndex index;
        index.fileId = file, index.objectId = object, index.blockId = block;
        return index;
    };
    EXPECT_LT(index(1, 65535, 0), index(2, 0, 0));
    EXPECT_FALSE(index(1, 2, 255) < index(1, 2, 3));
    EXPECT_TRUE(index(1, 2, 3) == index(1, 2, 3));
    EXPECT_FALSE(index(1, 2, 3) == index(1, 2, 4));
}

TEST(Record, ListsInsideRecords) {
    std::vector<BlockIndex> list;
    Serialization in;
    std::string negative = bytes("FDFFFFFF");
    in.setDeserialize(negative.data(), 4);
    EXPECT_EQ(in.readVector(list), 0);
    EXPECT_TRUE(list.empty());

    std::string cut = bytes("02000000 0F000000 0700000000000000 0200 01 0F000000 0700");
    in.setDeserialize(cut.data(), static_cast<long>(cut.size()));
    EXPECT_EQ(in.readVector(list), -1);
    EXPECT_EQ(list.size(), 1u);
}
