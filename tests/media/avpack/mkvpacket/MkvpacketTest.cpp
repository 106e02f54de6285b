#include "media/avpack/mkvpacket/Mkvpacket.h"

#include <fcntl.h>
#include <unistd.h>

#include "tests/support/TempFolder.h"
#include "tests/support/media/HandmadeFrame.h"
#include "tests/support/media/MediaFile.h"
#include "tests/support/media/Packager.h"
#include "tests/support/media/SourceStream.h"

namespace Norvale::Avpack {
namespace {

constexpr double kMilliseconds = 0.002;

// The pictures that a player shows from a time on.
std::vector<std::string> picturesFrom(const std::string& path, const char* time) {
    return decodedPictures(path, "-ss " + std::string(time));
}

std::vector<std::string> lastOf(const SourceStream& video, size_t from) {
    return {video.decoded.begin() + static_cast<ptrdiff_t>(from), video.decoded.end()};
}

TEST(MkvPacket, WritesWhatPlayersRead) {
    TempFolder folder;
    Packager mkv(SG_STREAM_TYPE_MKV);  // one for all files
    for (const char* codec : {"h264", "mpeg4"}) {
        SCOPED_TRACE(codec);
        const SourceStream video = makeVideo({.codec = codec});
        const std::string path = folder.write("a.mkv", mkv.write(video.frames));
        expectHolds(path, {&video}, kMilliseconds, false);
        EXPECT_EQ(picturesFrom(path, "0.96"), lastOf(video, 24));
    }
}

// A picture a second, so that there are many clusters.
const SourceStream& longVideo() {
    static const SourceStream video =
        makeVideo({.width = 64, .height = 64, .rate = 1, .count = 80, .keyInterval = 10});
    return video;
}

TEST(MkvPacket, WritesLongRecordings) {
    TempFolder folder;
    Packager mkv(SG_STREAM_TYPE_MKV);
    const std::string path = folder.write("a.mkv", mkv.write(longVideo().frames));
    expectHolds(path, {&longVideo()}, kMilliseconds, false);
}

TEST(MkvPacket, LeavesWhatBreaksOffPlayable) {
    TempFolder folder;
    const std::vector<std::string>& pictures = longVideo().decoded;
    Packager mkv(SG_STREAM_TYPE_MKV);
    SG_CreateHeader(mkv.handle, nullptr);
    for (const SGFrameInfo& frame : longVideo().frames) SG_InputFrame(mkv.handle, &frame);
    EXPECT_EQ(decodedPictures(folder.write("a.mkv", mkv.output)), pictures);
    // A full disk may have room for a part of the last picture.
    folder.write("a.mkv", mkv.output.substr(0, mkv.output.size() - 20));
    std::vector<std::string> left = decodedPictures(folder.path("a.mkv"), "-v fatal");
    ASSERT_GE(left.size(), pictures.size() - 1);
    left.resize(pictures.size() - 1);
    EXPECT_EQ(left, std::vector(pictures.begin(), pictures.end() - 1));
}

TEST(MkvPacket, FindsPicturesBehind4GiB) {
    // A file with two holes of 2 GiB in place of pictures. Only by its index does a player get to
    // what is behind them.
    struct Receiver {
        int file;
        int pieces = 0;
        static void take(SGOutputData* piece, void* user) {
            auto& self = *static_cast<Receiver*>(user);
            const auto size = static_cast<size_t>(piece->data_size);
            EXPECT_EQ(pwrite(self.file, piece->data_pointer, size, piece->offset_pos64),
                      piece->data_size);
            ++self.pieces;
            if (self.pieces == 50 || self.pieces == 51) piece->data_size = INT32_MAX;
        }
    };
    TempFolder folder;
    const std::string path = folder.path("a.mkv");
    Receiver receiver{open(path.c_str(), O_CREAT | O_WRONLY, 0600)};
    SGCreateParam param{};
    param.user = &receiver;
    param.sg_datacb = Receiver::take;
    void* mkv = SG_CreateHandle(SG_STREAM_TYPE_MKV, &param);
    SG_CreateHeader(mkv, nullptr);
    for (const SGFrameInfo& frame : longVideo().frames) ASSERT_EQ(SG_InputFrame(mkv, &frame), 0);
    EXPECT_EQ(SG_CreateTailer(mkv, nullptr), 0);
    SG_DestroyHandle(mkv);
    close(receiver.file);
    EXPECT_GT(std::filesystem::file_size(path), 1ull << 32);
    EXPECT_EQ(picturesFrom(path, "70"), lastOf(longVideo(), 70));
}

std::string withoutDate(std::string file) {
    return file.replace(581, 8, 8, 0);
}

TEST(MkvPacket, LaysOutItsElements) {
    constexpr uint32_t kEncode = SG_ENCODE_VIDEO_NV_H264;
    Picture key(kEncode, kH264), other(kEncode, "xx", SG_FRAME_SUB_TYPE_P),
        noPicture(kEncode, "xx", SG_FRAME_SUB_TYPE_UNKNOW), foreign(SG_ENCODE_VIDEO_HI_H264, "xx");
    key.frame_rate = 2;
    const std::string avc = bytes(
        "00 00 00 05 67 64 00 1F AA  00 00 00 02 68 EE"
        "00 00 00 03 65 11 22");
    const std::string front =
        bytes(
            "1A 45 DF A3  01 00 00 00 00 00 00 23  42 86 81 01  42 F7 81 01  42 F2 81 04"
            "42 F3 81 08  42 82 88 'matroska'  42 87 81 04  42 85 81 02"
            "18 53 80 67  01 00 00 00 00 00 04 82"
            "11 4D 9B 74 B3  4D BB 8E 53 AB 84 15 49 A9 66 53 AC 84 00 00 01 F4"
            "4D BB 8E 53 AB 84 16 54 AE 6B 53 AC 84 00 00 02 32"
            "4D BB 8E 53 AB 84 1C 53 BB 6B 53 AC 84 00 00 04 48"
            "EC  01 00 00 00 00 00 01 B3") +
        std::string(435, 0) +
        bytes(
            "15 49 A9 66  01 00 00 00 00 00 00 32  2A D7 B1 83 0F 42 40"
            "44 61 88 00 00 00 00 00 00 00 00"
            "4D 80 8D 'Lavf55.33.100'  57 41 8D 'Lavf55.33.100'"
            "16 54 AE 6B  01 00 00 00 00 00 00 53  AE  01 00 00 00 00 00 00 4A"
            "D7 81 01  73 C5 81 01  83 81 01  86 90 'V_MPEG4/ISO/AVC' 00"
            "23 E3 83 84 1D CD 65 00  22 B5 9C 83 'und'"
            "63 A2 92 01 64 00 1F FF E1 00 05 67 64 00 1F AA 01 00 02 68 EE"
            "E0 88 B0 82 02 80 BA 82 01 E0"
            "EC  01 00 00 00 00 00 01 4E") +
        std::string(334, 0);
    const std::string clusters =
        bytes("1F 43 B6 75  01 00 00 00 00 00 00 28  E7 82 00 00  A3 9A 81 00 00 80") + avc +
        bytes(
            "A3 86 81 01 F4 00 'xx'"
            "1F 43 B6 75  01 00 00 00 00 00 00 20  E7 82 03 E8  A3 9A 81 01 F4 80") +
        avc;
    const std::string cues = bytes(
        "1C 53 BB 6B  01 00 00 00 00 00 00 2E"
        "BB 95 B3 84 00 00 00 00 B7 8D F7 81 01 F1 84 00 00 03 E8 F0 82 00 04"
        "BB 95 B3 84 00 00 05 DC B7 8D F7 81 01 F1 84 00 00 04 1C F0 82 00 04");
    Packager mkv(SG_STREAM_TYPE_MKV);
    const std::string file =
        mkv.write(std::vector<SGFrameInfo>{other, key, foreign, other, noPicture, key});
    EXPECT_EQ(front.size(), 1059u);
    EXPECT_EQ(withoutDate(file), front + clusters + cues);

    // Parameter sets may come ahead of the key frame.
    const Picture sets(kEncode, kH264.substr(0, 14), SG_FRAME_SUB_TYPE_UNKNOW);
    Picture bare(kEncode, kH264.substr(14));
    bare.frame_rate = 2;
    EXPECT_EQ(mkv.write(std::vector<SGFrameInfo>{sets, bare}).substr(621, 83),
              front.substr(621, 83));

    // All of them, the latest of each id, in frames of their own or not.
    const std::string picture = kH264.substr(14),
                      otherSets = bytes("000001 68 55  000001 67 42 00 1E 55  000001 68 66");
    Picture rest(kEncode, bytes("000001 68 44") + picture);
    rest.frame_rate = 2;
    const Picture more(kEncode, otherSets, SG_FRAME_SUB_TYPE_UNKNOW);
    EXPECT_NE(mkv.write(std::vector<SGFrameInfo>{sets, more, rest})
                  .find(bytes("01 64 00 1F FF E2  00 05 67 64 00 1F AA  00 05 67 42 00 1E 55"
                              "03  00 02 68 EE  00 02 68 44  00 02 68 66")),
              std::string::npos);
    // Where the header has no room for all of them, their frames still have them.
    const std::string longSet = bytes("000001 67 64 00 1F 40") + std::string(200, 'x'),
                      longSets = longSet + bytes("000001 67 64 00 1F 80") + std::string(200, 'x');
    const Picture longKey(kEncode, longSets + kH264.substr(9));
    EXPECT_NE(mkv.write(std::vector<SGFrameInfo>{longKey}).find(bytes("01 64 00 1F FF E1 00 CD")),
              std::string::npos);

    // A place that doesn't fit its field widens it.
    const Picture large(kEncode, std::string(70000, 'x'), SG_FRAME_SUB_TYPE_P);
    key.frame_rate = 0;  // means 25
    EXPECT_TRUE(mkv.write(std::vector<SGFrameInfo>{key, large, key})
                    .ends_with(bytes("BB 97 B3 84 00 00 00 50 B7 8F F7 81 01 F1 84 00 00 03 E8"
                                     "F0 84 00 01 11 98")));
}

TEST(MkvPacket, RefusesWhatItCannotHold) {
    constexpr uint32_t kEncode = SG_ENCODE_VIDEO_NV_H264;
    const Picture key(kEncode, kH264), large(kEncode, kH264 + std::string(4 << 20, 'x')),
        longConfig(kEncode, bytes("00 00 01 67") + std::string(250, '\x80') + bytes("00 00 01 68") +
                                std::string(250, '\x80'));
    const Sound sound(SG_ENCODE_AUDIO_AAC, "sound");
    Packager mkv(SG_STREAM_TYPE_MKV);
    EXPECT_EQ(SG_InputFrame(mkv.handle, &key), SG_ERR_PARAM_ERR) << "no header yet";
    EXPECT_EQ(SG_CreateTailer(mkv.handle, nullptr), SG_ERR_PARAM_ERR);
    SG_CreateHeader(mkv.handle, nullptr);
    const std::string empty = mkv.output;
    CheckedMemory::limit = 3 << 20;
    EXPECT_EQ(SG_InputFrame(mkv.handle, &sound), SG_ERR_PARAM_ERR);
    EXPECT_EQ(SG_InputFrame(mkv.handle, &large), SG_ERR_MEMORY_OUT);
    EXPECT_EQ(SG_InputFrame(mkv.handle, &longConfig), SG_ERR_MEMORY_OUT);
    EXPECT_EQ(mkv.output, empty);
    EXPECT_EQ(SG_InputFrame(mkv.handle, &key), 0);
    const std::string one = mkv.output;
    EXPECT_EQ(SG_InputFrame(mkv.handle, &large), SG_ERR_MEMORY_OUT);
    CheckedMemory::limit = 1 << 30;
    EXPECT_EQ(mkv.output, one);
    EXPECT_EQ(SG_CreateTailer(mkv.handle, nullptr), 0);
    const std::string refused = mkv.output;
    EXPECT_EQ(withoutDate(refused), withoutDate(mkv.write(std::vector<SGFrameInfo>{key})));
}

}  // namespace
}  // namespace Norvale::Avpack
