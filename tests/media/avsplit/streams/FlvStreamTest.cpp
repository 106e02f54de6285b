#include "media/avsplit/streams/FlvStream.h"

#include <gtest/gtest.h>

#include "tests/media/avsplit/files/IndexedFrames.h"
#include "tests/media/avsplit/streams/ContainerPackets.h"
#include "tests/support/Bytes.h"
#include "tests/support/media/Packager.h"
#include "tests/support/media/Samples.h"

namespace Norvale::Avsplit {
namespace {

std::vector<OwnedFrame> parse(std::span<const uint8_t> stream) {
    EXPECT_EQ(differencesByCut(SP_STREAM_TYPE_FLV, stream, 1), "");
    return parseInBlocks(SP_STREAM_TYPE_FLV, stream, {stream.size()});
}

// Without the pictures that stand for a configuration or the end.
std::vector<OwnedFrame> withBytes(std::vector<OwnedFrame> frames) {
    std::erase_if(frames, [](const OwnedFrame& frame) { return frame.stream.empty(); });
    return frames;
}

TEST(FlvStream, hasTheFramesThatFfmpegHasWritten) {
    const std::string path = samplePath("h264_aac.flv");
    const std::vector<OwnedFrame> frames = withBytes(parse(sample("h264_aac.flv")));
    expectPictures(frames, withoutBFrames(videoOf(path)), Stamp::kAny);
    expectSound(frames, soundOf(path));
    expectPackets(frames, SP_FRAME_TYPE_VIDEO, path, Compare::kTimes);
    EXPECT_EQ(frames.at(1).info.frameType, SP_FRAME_TYPE_AUDIO);
    EXPECT_EQ(frames[1].info.samplesPerSec, 16000);
    EXPECT_EQ(frames[1].info.channels, 1);
}

TEST(FlvStream, passesOtherCodecsThrough) {
    const std::string path = samplePath("flv1_alaw.flv");
    const std::vector<OwnedFrame> frames = parse(sample("flv1_alaw.flv"));
    expectPackets(frames, SP_FRAME_TYPE_VIDEO, path, Compare::kTimesAndBytes);
    expectPackets(frames, SP_FRAME_TYPE_AUDIO, path, Compare::kTimesAndBytes);
    for (const OwnedFrame& frame : frames) {
        const SP_FRAME_INFO& info = frame.info;
        if (info.frameType == SP_FRAME_TYPE_VIDEO) {
            EXPECT_EQ(info.frameEncodeType, SP_ENCODE_VIDEO_FLV1);
            EXPECT_EQ(info.width, 320);
            EXPECT_EQ(info.height, 240);
        } else {
            EXPECT_EQ(info.frameEncodeType, SP_ENCODE_AUDIO_G711A);
            EXPECT_EQ(info.samplesPerSec, 8000);
        }
    }
}

TEST(FlvStream, givesBackWhatThePackagerWasGiven) {
    SourceStream video = makeVideo({.encoder = "-slices 3"}),
                 sound = makeAudio({.codec = "pcm_s16le", .sampleRate = 44100, .channels = 2});
    Packager flv(Avpack::SG_STREAM_TYPE_FLV);
    const std::string file = flv.write(interleave({&video, &sound}));
    const std::vector<OwnedFrame> frames =
        withBytes(parse({reinterpret_cast<const uint8_t*>(file.data()), file.size()}));
    for (Avpack::SGFrameInfo& picture : video.frames)  // these get the parameter sets once more
        if (picture.frame_sub_type == Avpack::SG_FRAME_SUB_TYPE_I) picture.frame_size += 33;
    expectPictures(frames, video, Stamp::kAny);
    expectSound(frames, sound, Stamp::kAny);
}

std::string tag(uint8_t type, const std::string& data, int sizeError = 0) {
    std::string head = bytes("00 00 00 00 01 02 03 04 00 00 00"), tail(4, '\0');
    head[0] = static_cast<char>(type);
    head[3] = static_cast<char>(data.size());
    tail[3] = static_cast<char>(11 + data.size() + static_cast<size_t>(sizeError));
    return head + data + tail;
}

std::vector<OwnedFrame> parseText(const std::string& stream) {
    return parse({reinterpret_cast<const uint8_t*>(stream.data()), stream.size()});
}

std::string textOf(const std::vector<uint8_t>& bytes) {
    return {bytes.begin(), bytes.end()};
}

TEST(FlvStream, readsEveryKindOfTag) {
    const std::string config = "17 00 00 00 00  01 64 00 1F FF E1 00 03 67 01 02 01 00 02 68 03";
    const std::string other = "17 00 00 00 00  01 64 00 1F FF E1 00 02 67 09 01 00 02 68 08";
    const std::string key = "17 01 00 00 00  00 00 00 02 65 88", inter = "27 01" + key.substr(5);
    const std::string aac = "AF 00 12 10", frame = "AF 01 'abc'";
    struct {
        const char* what;
        std::string tags;
        int encodeType;
        std::string payload;
    } cases[] = {
        {"a key picture gets the parameter sets", tag(9, bytes(config)) + tag(9, bytes(key)),
         SP_ENCODE_VIDEO_NV_H264, "00 00 00 01 67 01 02 00 00 00 01 68 03 00 00 00 01 65 88"},
        {"the last ones", tag(9, bytes(config)) + tag(9, bytes(other)) + tag(9, bytes(key)),
         SP_ENCODE_VIDEO_NV_H264, "00 00 00 01 67 09 00 00 00 01 68 08 00 00 00 01 65 88"},
        {"no other picture does", tag(9, bytes(config)) + tag(9, bytes(inter)),
         SP_ENCODE_VIDEO_NV_H264, "00 00 00 01 65 88"},
        {"a unit beyond the tag", tag(9, bytes(key + "00 00 00 09 41")), SP_ENCODE_VIDEO_NV_H264,
         "00 00 00 01 65 88"},
        {"MPEG-4", tag(9, bytes("19 00 00 01 B6 10")), SP_ENCODE_VIDEO_MPEG4, "00 00 01 B6 10"},
        {"AAC gets a header", tag(8, bytes(aac)) + tag(8, bytes(frame)), SP_ENCODE_AUDIO_AAC,
         "FF F1 50 80 01 5F FC 'abc'"},
        {"AAC with an extension", tag(8, bytes("AF 00 2B 92 08")) + tag(8, bytes(frame)),
         SP_ENCODE_AUDIO_AAC, "FF F1 5C 80 01 5F FC 'abc'"},
        {"G.711 mu-law", tag(8, bytes("82 'abc'")), SP_ENCODE_AUDIO_G711U, "'abc'"},
        {"8-bit samples", tag(8, bytes("30 'abc'")), SP_ENCODE_AUDIO_PCM, "'abc'"},
        {"an unknown codec", tag(8, bytes("60 'abc'")), 0, "'abc'"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        const std::vector<OwnedFrame> frames = parseText("FLV\1\5" + bytes("00 00 00 09") + c.tags);
        ASSERT_FALSE(frames.empty());
        EXPECT_EQ(textOf(frames.back().stream), bytes(c.payload));
        EXPECT_EQ(frames.back().info.frameEncodeType, c.encodeType);
        EXPECT_EQ(frames.back().info.timeStamp, 0x04010203);
        EXPECT_EQ(frames.back().info.errorFlags, 0);
    }
}

TEST(FlvStream, findsItsWayAfterDamage) {
    const std::string good = tag(8, bytes("32 'abcd'")), wrong = tag(8, bytes("32 'abcd'"), 1);
    std::vector<OwnedFrame> frames = parseText("xyz" + good.substr(5) + wrong + good + "\x08");
    ASSERT_EQ(frames.size(), 2u);
    EXPECT_EQ(frames[0].info.errorFlags, SP_ERROR_FLAGS_LENGTH);
    EXPECT_EQ(frames[1].info.errorFlags, 0);
    EXPECT_EQ(textOf(frames[1].stream), "abcd");
}

}  // namespace
}  // namespace Norvale::Avsplit
