#include "media/avpack/flvpacket/FlvPacket.h"

#include "media/common/Bytes.h"
#include "tests/support/TempFolder.h"
#include "tests/support/media/HandmadeFrame.h"
#include "tests/support/media/MediaFile.h"
#include "tests/support/media/Packager.h"
#include "tests/support/media/SourceStream.h"

namespace Norvale::Avpack {
namespace {

constexpr uint32_t kH264Code = SG_ENCODE_VIDEO_NV_H264, kPcm = SG_ENCODE_AUDIO_PCM16;
constexpr size_t kFrontSize = Flv::kFrontSize;

TEST(FlvPacket, WritesWhatPlayersRead) {
    TempFolder folder;
    const SourceStream video = makeVideo({.count = 30});
    const SourceStream sound =
        makeAudio({.codec = "pcm_s16le", .sampleRate = 44100, .channels = 2, .seconds = 1.2});
    const std::vector<SGFrameInfo> frames = interleave({&video, &sound});
    Packager flv(SG_STREAM_TYPE_FLV), live(SG_STREAM_TYPE_STREAM_FLV);
    const std::string file = flv.write(frames);
    expectHolds(folder.write("a.flv", file), {&video, &sound});
    EXPECT_TRUE(flv.write(frames) == file) << "the second file of a writer";
    // That the duration of a stream is unknown is no fault.
    const std::string path = folder.write("live.flv", live.write(frames));
    EXPECT_EQ(decodedPictures(path, "-v error"), video.decoded);
    EXPECT_EQ(decodedSound(path, "-v error"), sound.decoded.at(0));
}

TEST(FlvPacket, LaysOutItsTags) {
    const Picture key(kH264Code, kH264), early(kH264Code, kH264, SG_FRAME_SUB_TYPE_P),
        foreign(SG_ENCODE_VIDEO_MPEG4, kH264);
    const Sound sound(kPcm, "abcd", 44000), aac(SG_ENCODE_AUDIO_AAC, "abcd");
    const std::string front = bytes(
        "'FLV' 01 05 00 00 00 09  00 00 00 00"
        "12 00 01 0C 00 00 00 00 00 00 00  02 00 0A 'onMetaData'  08 00 00 00 0D"
        "00 08 'duration' 00 3F A4 7A E1 47 AE 14 7B"
        "00 05 'width' 00 40 84 00 00 00 00 00 00"
        "00 06 'height' 00 40 7E 00 00 00 00 00 00"
        "00 0D 'videodatarate' 00 00 00 00 00 00 00 00 00"
        "00 09 'framerate' 00 40 39 00 00 00 00 00 00"
        "00 0C 'videocodecid' 00 40 1C 00 00 00 00 00 00"
        "00 0D 'audiodatarate' 00 00 00 00 00 00 00 00 00"
        "00 0F 'audiosamplerate' 00 40 E5 7C 00 00 00 00 00"
        "00 0F 'audiosamplesize' 00 40 30 00 00 00 00 00 00"
        "00 06 'stereo' 01 01"
        "00 0C 'audiocodecid' 00 40 08 00 00 00 00 00 00"
        "00 08 'filesize' 00 40 7A 00 00 00 00 00 00"
        "00 00 09  00 00 01 17");
    const std::string tags = bytes(
        "09 00 00 17 00 00 00 00 00 00 00  17 00 00 00 00"
        "01 64 00 1F FF E1 00 05 67 64 00 1F AA 01 00 02 68 EE  00 00 00 22"
        "09 00 00 1B 00 00 00 00 00 00 00  17 01 00 00 00"
        "00 00 00 05 67 64 00 1F AA 00 00 00 02 68 EE 00 00 00 03 65 11 22  00 00 00 26"
        "08 00 00 05 00 00 00 00 00 00 00  3F 'abcd'  00 00 00 10");
    const std::string end = bytes("09 00 00 05 00 00 28 00 00 00 00  17 02 00 00 00  00 00 00 10");
    const std::vector<SGFrameInfo> frames{sound, early, key, foreign, sound, aac};
    Packager flv(SG_STREAM_TYPE_FLV), live(SG_STREAM_TYPE_STREAM_FLV);
    EXPECT_EQ(front.size(), kFrontSize);
    EXPECT_EQ(flv.write(frames), front + tags + end);
    EXPECT_EQ(live.write(frames).substr(kFrontSize), tags);
    EXPECT_EQ(live.write(std::vector<SGFrameInfo>{key})[4], 5);
    EXPECT_EQ(flv.write(std::vector<SGFrameInfo>{key})[4], 1);
    EXPECT_EQ(flv.write(std::vector<SGFrameInfo>{sound, early}), "");

    const Picture bare(kH264Code, bytes("00 00 01 65"));
    EXPECT_EQ(live.write(std::vector<SGFrameInfo>{bare}).substr(kFrontSize + 16, 11),
              bytes("00 00 00 00 FF E0 00 00 00 00 00"));
}

struct Tag {
    uint32_t time;
    int flags;
    bool operator==(const Tag&) const = default;
};

// The tags of frames, behind those that begin the file and before the one that ends it.
std::vector<Tag> frameTags(const std::string& file) {
    std::vector<Tag> tags;
    const auto* data = reinterpret_cast<const uint8_t*>(file.data());
    for (size_t at = kFrontSize; at < file.size(); at += 15 + Media::readBe24(data + at + 1))
        tags.push_back({Media::readBe24(data + at + 4), data[at + 11]});
    return {tags.begin() + 1, tags.end() - 1};
}

TEST(FlvPacket, MakesItsOwnTimes) {
    Packager flv(SG_STREAM_TYPE_FLV);
    Picture key(kH264Code, kH264), next(kH264Code, kH264, SG_FRAME_SUB_TYPE_P);
    key.frame_rate = 30;
    EXPECT_EQ(frameTags(flv.write(std::vector<SGFrameInfo>{key, next, next, next})),
              (std::vector<Tag>{{0, 0x17}, {33, 0x27}, {66, 0x27}, {100, 0x27}}));
    // Parameter sets that come late are as late as their picture.
    Picture bare(kH264Code, bytes("00 00 01 65"));
    bare.frame_rate = 30;
    EXPECT_EQ(frameTags(flv.write(std::vector<SGFrameInfo>{bare, next, key})),
              (std::vector<Tag>{{0, 0x17}, {33, 0x27}, {66, 0x17}, {66, 0x17}}));

    key.frame_rate = 1;
    // Stereo lasts half as long as it has bytes, and is not overtaken when it comes early.
    const Sound mono(kPcm, std::string(3200, 0), 8000, 1), noRate(kPcm, "xx", 0, 1),
        cd(kPcm, "xx", 44100), stereo(kPcm, std::string(32000, 0), 8000, 2);
    Sound small(SG_ENCODE_AUDIO_PCM, "x", 22000, 1);
    small.bit_per_sample = 8;
    EXPECT_EQ(frameTags(flv.write(
                  std::vector<SGFrameInfo>{key, next, mono, mono, noRate, next, small, cd})),
              (std::vector<Tag>{{0, 0x17},
                                {1000, 0x27},
                                {1000, 0x32},
                                {1200, 0x32},
                                {1200, 0x32},
                                {2000, 0x27},
                                {2000, 0x38},
                                {2000, 0x3F}}));
    EXPECT_EQ(frameTags(flv.write(
                  std::vector<SGFrameInfo>{key, stereo, stereo, next, stereo, next, stereo})),
              (std::vector<Tag>{{0, 0x17},
                                {0, 0x33},
                                {1000, 0x33},
                                {1000, 0x27},
                                {1000, 0x33},
                                {2000, 0x27},
                                {2000, 0x33}}));
}

// The highest byte of a time stands behind the others.
TEST(FlvPacket, GoesOnForHours) {
    std::string tag(Flv::kVideoTagSize, 0);
    Flv::writeVideoTag(reinterpret_cast<uint8_t*>(tag.data()), Flv::AvcPacket::Units, true,
                       0x12345678, 0);
    EXPECT_EQ(tag.substr(4, 4), bytes("34 56 78 12"));
}

TEST(FlvPacket, RefusesWhatItCannotHold) {
    const Picture key(kH264Code, kH264), large(kH264Code, kH264 + std::string(4 << 20, 'x')),
        tooLarge(kH264Code, kH264 + std::string(16 << 20, 'x'));
    const Sound largeSound(kPcm, std::string(4 << 20, 'x')),
        tooLargeSound(kPcm, std::string(16 << 20, 'x'));
    Packager flv(SG_STREAM_TYPE_FLV);
    SG_CreateHeader(flv.handle, nullptr);
    auto expectRefused = [&](const SGFrameInfo& frame, int limit) {
        const std::string before = flv.output;
        CheckedMemory::limit = limit;
        EXPECT_EQ(SG_InputFrame(flv.handle, &frame), SG_ERR_MEMORY_OUT);
        CheckedMemory::limit = 1 << 30;
        EXPECT_EQ(flv.output, before);
    };
    expectRefused(large, 3 << 20);
    expectRefused(tooLarge, 1 << 30);
    EXPECT_EQ(SG_InputFrame(flv.handle, &key), 0);
    expectRefused(tooLarge, 1 << 30);
    expectRefused(tooLargeSound, 1 << 30);
    EXPECT_EQ(SG_CreateTailer(flv.handle, nullptr), 0);
    const std::string refused = flv.output;
    EXPECT_EQ(refused, flv.write(std::vector<SGFrameInfo>{key}));
    EXPECT_GT(flv.write(std::vector<SGFrameInfo>{key, large, largeSound}).size(), 8u << 20);
}

}  // namespace
}  // namespace Norvale::Avpack
