#include <gtest/gtest.h>

#include "tests/media/avsplit/vendors/HikRecordings.h"

namespace {

std::string parse(int type, const std::string& stream) {
    EXPECT_EQ(differencesByCut(type, spanOf(stream), 3), "");
    return tellAll(parseInBlocks(type, spanOf(stream), {stream.size()}));
}

std::string parsePrivate(const std::string& stream) {
    return parse(SP_STREAM_TYPE_HIK_PRIVATE, stream);
}
std::string parsePs(const std::string& stream) {
    return parse(SP_STREAM_TYPE_HIK_PS, stream);
}

TEST(HikPrivate, givesTheBlocksOfItsGroups) {
    const std::string own = gap(50), h264 = bytes("00000001 65") + own;
    const std::string groups =
        hikGroup(false, 0x1003, {hikBlock(0x1003, h264), hikBlock(0x2001, own)}) + gap(7) +
        hikGroup(true, 0, {hikBlock(0x1001, kSound), hikBlock(0x1002, kSound)}) +
        hikGroup(false, 0x1003, {hikBlock(0x1004, own) + gap(3), hikBlock(0x1005, own, 0x20)});
    const std::string frames =
        "I129 704x576@20 #1 t0 55 of 75\n"
        "sound14 16000/8/2 #1 t0 sound\n"
        "sound14 16000/8/2 #2 t0 sound\n"
        "P129 704x576@20 #2 t0 70 of 70\n"
        "B129 704x576@20 #3 t0 70 of 70\n";
    for (const char* mark : {"HKH4", "4HKH"})
        EXPECT_EQ(parsePrivate(hikFileHead(mark) + groups), frames) << mark;

    const std::string stream = hikFileHead("HSM4", 0x1002) + groups;
    const std::vector<OwnedFrame> found =
        parseInBlocks(SP_STREAM_TYPE_HIK_PRIVATE, spanOf(stream), {stream.size()});
    ASSERT_EQ(found.size(), 5u);
    EXPECT_EQ(tell(found[0]), "I1 704x480@20 #1 t0 55 of 75\n");
    EXPECT_EQ(found[3].info.deinterlace, SP_DEINTERLACE_NONE);
    EXPECT_EQ(found[4].info.deinterlace, SP_DEINTERLACE_PAIR);
    const SP_TIME time = found[4].info.frameTime;
    EXPECT_EQ(time.nYear * 10000 + time.nMonth * 100 + time.nDay, 2024'06'17);
    EXPECT_EQ(time.nHour * 10000 + time.nMinute * 100 + time.nSecond, 16'45'09);
}

TEST(HikPrivate, believesNoPictureThatIsLargerThanRaw) {
    // 32 x 16 pixels are 768 bytes
    auto picture = [](size_t size, uint64_t format) {
        return parsePrivate(hikGroup(false, format, {hikBlock(0x1004, gap(size))}));
    };
    EXPECT_EQ(picture(768, 16 << 16 | 32), "P0 32x16@20 #1 t0 788 of 788\n");
    EXPECT_EQ(picture(769, 16 << 16 | 32), "");
    EXPECT_EQ(picture(768, 0x1003), "");  // without a file head there is no size
}

TEST(HikPs, joinsThePacketsOfAFrame) {
    const std::string stream =
        gap(5) + hikPes(0xE0, 0, "early") + hikPack() + hikPes(0xE0, 0, "early") +  // no map yet
        hikPack() + hikPsMap() + hikPes(0xE0, 1000, kKey.substr(0, 10), kGoesOn) +
        hikPes(0xE0, 1000, kKey.substr(10, 10), kGoesOn | kContinues) +
        hikPes(0xE0, 1000, kKey.substr(20), kContinues) +  //
        hikPes(0xC0, 1020, kSound) + hikPes(0xBD, 1030, "text") + hikPack() +
        hikPes(0xE0, 1040, kOther);
    const std::string frames =
        "I4 1920x1080@25 #1 t1000 key\n"
        "sound14 8000/8/1 #1 t1020 sound\n"
        "unit #-1 t1030 4 of 4\n"
        "P4 1920x1080@25 #2 t1040 other\n";
    EXPECT_EQ(parsePs(stream), frames);

    const std::string head =
        "IMKH" + gap(10) + '\2' + '\x10' + le(16000, 4) + gap(20);  // tells the sound better
    std::string told = frames;
    told.replace(told.find("8000/8/1"), 8, "16000/16/2");
    EXPECT_EQ(parsePs(head + stream), told);
}

TEST(HikPs, movesTheTimeOnFromTheMap) {
    const std::string stream =
        hikPack() + hikPsMap() + hikPes(0xE0, 1000, kKey) + hikPack() + hikPes(0xE0, 1040, kOther);
    const std::vector<OwnedFrame> frames =
        parseInBlocks(SP_STREAM_TYPE_HIK_PS, spanOf(stream), {stream.size()});
    ASSERT_EQ(frames.size(), 2u);
    const SP_TIME first = frames[0].info.frameTime, second = frames[1].info.frameTime;
    EXPECT_EQ(first.nYear, 2023);
    EXPECT_EQ(first.nSecond * 1000 + first.nMilliSecond, 59'980);
    EXPECT_EQ(second.nYear * 10000 + second.nMonth * 100 + second.nDay, 2024'01'01);
    EXPECT_EQ(second.nHour + second.nMinute + second.nSecond, 0);
    EXPECT_EQ(second.nMilliSecond, 20);
}

TEST(HikPs, takesBFramesOnlyBehindTheirPFrame) {
    auto picture = [](int time, bool isB = false) {
        return hikPack() + hikPes(0xE0, static_cast<unsigned>(time), "picture", kWhole, isB);
    };
    const std::string clip = bytes("44 08 8001 8001") + be(640, 2) + be(0, 2);
    const std::string stream = hikPack() + hikPsMap({.bFrames = 2, .clip = clip}) +
                               hikPes(0xE0, 0, "picture") + picture(1, true) + picture(4) +
                               picture(2, true) + picture(3, true) + picture(5, true) + picture(6);
    EXPECT_EQ(parsePs(stream),
              "I4 640x1080@25 #1 t0 7 of 7\n"
              "P4 640x1080@25 #2 t4 7 of 7\n"
              "B4 640x1080@25 #3 t2 7 of 7\n"
              "B4 640x1080@25 #4 t3 7 of 7\n"
              "P4 640x1080@25 #5 t6 7 of 7\n");
}

TEST(HikPs, goesOnAtTheNextPackBehindDamage) {
    const std::string key = hikPack() + hikPsMap({.streamType = 0xB0}) + hikPes(0xE0, 0, "picture");
    std::string damagedMap = hikPsMap();
    damagedMap[9] = 100;  // says that the program's descriptors are longer than the map
    for (const std::string& damage :
         {gap(30), bytes("000001"), damagedMap, bytes("000001E0 0004 8800FF 00"),
          bytes("000001BA 21 000000000000000000")})
        EXPECT_EQ(parsePs(key + damage + hikPes(0xE0, 1, "lost") + key),
                  "I129 1920x1080@25 #1 t0 7 of 7\n"
                  "I129 1920x1080@25 #2 t0 7 of 7\n");
}

}  // namespace
