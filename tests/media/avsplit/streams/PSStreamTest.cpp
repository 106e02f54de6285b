#include <gtest/gtest.h>

#include "tests/media/avsplit/InterlacedH264.h"
#include "tests/media/avsplit/streams/ContainerFrames.h"
#include "tests/media/avsplit/streams/Packs.h"
#include "tests/support/media/Samples.h"

namespace {

TEST(PsStream, hasTheFramesThatFfmpegHasWritten) {
    for (const char* name : {"h264_mp2.ps", "mpeg4_mp2.ps", "h264_mp2.mpg"}) {
        SCOPED_TRACE(name);
        const std::vector<uint8_t> stream = sample(name);
        const std::vector<OwnedFrame> frames =
            parseInBlocks(SP_STREAM_TYPE_UNKNOWN, stream, {5000});
        // Several pictures may begin in a packet, which has a single time.
        expectPictures(frames, videoOf(samplePath(name)), Stamp::kAny);
        expectSound(frames, soundOf(samplePath(name)));
        EXPECT_EQ(differencesByCut(SP_STREAM_TYPE_PS, stream, 1), "");
    }
}

// The last picture has the time of its own packets, which the one before it has already.
void expectSteps(const std::vector<OwnedFrame>& frames, int type, int milliseconds) {
    std::vector<int> times;
    for (const OwnedFrame& frame : frames)
        if (frame.info.frameType == type) times.push_back(frame.info.timeStamp);
    for (size_t i = 1; i + 1 < times.size(); ++i)
        EXPECT_NEAR(times[i] - times[i - 1], milliseconds, 1) << i;
}

TEST(PsStream, givesBackWhatThePackagerWasGiven) {
    const SourceStream sound = makeAudio({.codec = "mp2", .sampleRate = 16000});
    SourceStream videos[] = {
        makeVideo({.width = 1280, .height = 960, .count = 5, .encoder = "-qp 1"}),
        makeVideo({.codec = "mpeg4", .count = 30}),
    };
    EXPECT_GT(videos[0].frames[0].frame_size, 65535u);  // more than a packet can hold
    for (const SourceStream& video : videos) {
        for (const char* layout : {"ps", "gaysps"}) {
            SCOPED_TRACE(video.codec + " in " + layout);
            const std::vector<uint8_t> stream = packed(layout, interleave({&video, &sound}));
            const std::vector<OwnedFrame> frames =
                parseInBlocks(SP_STREAM_TYPE_UNKNOWN, stream, {1400});
            expectPictures(frames, video);
            expectSound(frames, sound);
            for (const OwnedFrame& frame : frames)  // though one of the maps names A-law
                EXPECT_TRUE(frame.info.frameType != SP_FRAME_TYPE_AUDIO ||
                            frame.info.frameEncodeType == SP_ENCODE_AUDIO_MP2);
            expectSteps(frames, SP_FRAME_TYPE_VIDEO, 40);
            EXPECT_EQ(differencesByCut(SP_STREAM_TYPE_PS, stream, 1), "");
        }
    }
}

std::vector<OwnedFrame> parse(const std::string& stream) {
    EXPECT_EQ(differencesByCut(SP_STREAM_TYPE_PS, toStream(stream), 1), "");
    return parseInBlocks(SP_STREAM_TYPE_PS, toStream(stream), {stream.size()});
}

const std::string kKeyPicture = h264Pictures("I"), kFrame = h264Pictures("F");
const std::string kPicture = kFrame.substr(kFrame.find(bytes("000001 41")));

TEST(PsStream, readsSoundAsTheMapTellsIt) {
    // The sound looks like packets.
    const std::string sound = bytes("000001E0 0001 000001C0 0002 000001BD") + std::string(100, 'a');
    struct {
        std::string map;
        int id, encoding, rate;
    } cases[] = {
        {programMap({{0x1B, 0xE0}, {0x90, 0xC0}}), 0xC0, SP_ENCODE_AUDIO_G711A, 8000},
        {programMap({{0x1B, 0xE0}, {0x91, 0xC3}}), 0xC3, SP_ENCODE_AUDIO_G711U, 8000},
        {programMap({{0x1B, 0xE0}, {0x0F, 0xC0}}), 0xC0, SP_ENCODE_AUDIO_AAC, 16000},
        {programMap({{0x1B, 0xE0}, {0x99, 0xC0}}), 0xC0, -1, 16000},
        {programMap({{0x1B, 0xE0}}), 0xC0, SP_ENCODE_AUDIO_G711A, 8000},
        {"", 0xC0, -1, 16000},
    };
    for (const auto& [map, id, encoding, rate] : cases) {
        SCOPED_TRACE(encoding);
        // 7 hours on, the clock has passed what a signed number holds.
        const std::vector<OwnedFrame> frames =
            parse(kPack + map + pes(id, 90 * 25'200'000LL, sound) + pes(id, -1, "b"));
        ASSERT_EQ(frames.size(), 2u);
        EXPECT_EQ(frames[0].info.frameEncodeType, encoding);
        EXPECT_EQ(frames[0].info.samplesPerSec, rate);
        EXPECT_EQ(frames[0].info.channels, 1);
        EXPECT_EQ(frames[0].info.timeStamp, 25'200'000);
        EXPECT_EQ(frames[0].stream, toStream(sound));
        EXPECT_EQ(frames[1].stream, toStream("b"));
        EXPECT_EQ(frames[1].info.frameSeq, 2);
    }
}

TEST(PsStream, joinsThePacketsOfAPicture) {
    // Cameras put each unit into a packet of its own: two slices here, behind the parameter sets.
    std::string stream;
    int64_t time = (int64_t{1} << 32) - 1800;  // the low half of the clock runs over
    for (const std::string& picture : {kKeyPicture, kPicture, kPicture}) {
        const size_t first = picture.find(bytes("000001 41"));
        const size_t second = picture.find(bytes("000001 41"), first + 1);
        stream += kPack;
        if (first) stream += programMap({{0x1B, 0xE0}}) + pes(0xE0, time, picture.substr(0, first));
        stream += pes(0xE0, time, picture.substr(first, second - first)) +
                  pes(0xE0, -1, picture.substr(second));
        time += 3600;
    }
    const std::vector<OwnedFrame> frames = parse(stream);
    ASSERT_EQ(frames.size(), 3u);
    EXPECT_EQ(frames[0].stream, toStream(kKeyPicture));
    for (size_t i : {1, 2}) EXPECT_EQ(frames[i].stream, toStream(kPicture));
    for (const OwnedFrame& frame : frames) {
        EXPECT_EQ(frame.info.frameEncodeType, SP_ENCODE_VIDEO_NV_H264);
        EXPECT_EQ(frame.info.frameRate, 25);
    }
}

TEST(PsStream, takesNoDamagedPacketForAMap) {
    const std::vector<uint8_t> bytesOfFile = sample("h264_mp2.ps");
    std::string stream(bytesOfFile.begin(), bytesOfFile.end());
    const size_t frames = parse(stream).size();
    stream[stream.find(bytes("000001BA"), stream.size() / 2) + 3] = '\xBC';
    EXPECT_GE(parse(stream).size() + 3, frames);
}

TEST(PsStream, joinsFields) {
    const std::string top = h264Pictures("T"), bottom = h264Pictures("B");
    const std::string other = bottom.substr(bottom.find(bytes("000001 41")));
    struct {
        std::vector<std::string> packets;
        std::vector<size_t> sizes;  // of the frames
    } cases[] = {
        {{top, other, top, other}, {top.size() + other.size(), top.size() + other.size()}},
        {{top, top, other}, {top.size(), top.size() + other.size()}},
        {{top + other + top}, {top.size() + other.size(), top.size()}},
    };
    for (const auto& [packets, sizes] : cases) {
        std::string stream;
        for (const std::string& packet : packets) stream += kPack + pes(0xE0, -1, packet);
        std::vector<size_t> found;
        for (const OwnedFrame& frame : parse(stream)) found.push_back(frame.stream.size());
        EXPECT_EQ(found, sizes);
    }
}

}  // namespace
