// Raw streams that ffmpeg has encoded: the parser must find what ffprobe finds.
#include <gtest/gtest.h>

#include <algorithm>
#include <sstream>

#include "tests/media/avsplit/AnyCut.h"
#include "tests/media/avsplit/InterlacedH264.h"
#include "tests/support/Bytes.h"
#include "tests/support/media/Samples.h"

namespace {

struct Sample {
    const char* file;
    int streamType;
};

class RawStreams : public testing::TestWithParam<Sample> {
  protected:
    std::vector<uint8_t> m_stream = sample(GetParam().file);
};

INSTANTIATE_TEST_SUITE_P(Samples, RawStreams,
                         testing::Values(Sample{"bframes.h264", SP_STREAM_TYPE_RAW_H264},
                                         Sample{"baseline.h264", SP_STREAM_TYPE_RAW_H264},
                                         Sample{"interlaced.h264", SP_STREAM_TYPE_RAW_H264},
                                         Sample{"large.h264", SP_STREAM_TYPE_RAW_H264},
                                         Sample{"bframes.h265", SP_STREAM_TYPE_RAW_H265},
                                         Sample{"slices.h265", SP_STREAM_TYPE_RAW_H265},
                                         Sample{"bframes.m2v", SP_STREAM_TYPE_RAW_MPEG2},
                                         Sample{"interlaced.m2v", SP_STREAM_TYPE_RAW_MPEG2},
                                         Sample{"bframes.m4v", SP_STREAM_TYPE_RAW_MPEG4},
                                         Sample{"plain.m4v", SP_STREAM_TYPE_RAW_MPEG4}),
                         [](const auto& info) {
                             std::string name = info.param.file;
                             std::replace(name.begin(), name.end(), '.', '_');
                             return name;
                         });

// What ffprobe says of a stream, its frames in the order in which they are stored.
struct Probe {
    struct Frame {
        long position;
        int width, height;
        char kind;
    };
    std::vector<Frame> frames;
    int rate = 0;

    explicit Probe(const std::string& file) {
        std::ifstream input(samplePath(file + ".frames"));
        for (std::string line; std::getline(input, line);) {
            Frame frame;
            if (std::sscanf(line.c_str(), "frame|%ld|%d|%d|%c", &frame.position, &frame.width,
                            &frame.height, &frame.kind) == 4)
                frames.push_back(frame);
            std::sscanf(line.c_str(), "stream|%d/1", &rate);
        }
        std::sort(frames.begin(), frames.end(),
                  [](const Frame& a, const Frame& b) { return a.position < b.position; });
    }
};

TEST_P(RawStreams, haveTheFramesThatFfprobeFinds) {
    Probe probe(GetParam().file);
    std::vector<OwnedFrame> frames =
        parseInBlocks(GetParam().streamType, m_stream, {m_stream.size()});
    ASSERT_FALSE(probe.frames.empty());
    ASSERT_EQ(frames.size(), probe.frames.size());
    // H.264 sizes aren't cropped.
    int unit = GetParam().streamType == SP_STREAM_TYPE_RAW_H264 ? 16 : 1;
    auto rounded = [&](int size) { return (size + unit - 1) / unit * unit; };
    size_t bytes = 0;
    for (size_t i = 0; i < frames.size(); ++i) {
        const SP_FRAME_INFO& frame = frames[i].info;
        const Probe::Frame& expected = probe.frames[i];
        EXPECT_EQ(frame.frameType, SP_FRAME_TYPE_VIDEO);
        EXPECT_EQ(frame.frameSubType, expected.kind == 'I' ? 0 : expected.kind == 'P' ? 1 : 2) << i;
        EXPECT_EQ(frame.width, rounded(expected.width)) << i;
        EXPECT_EQ(frame.height, rounded(expected.height)) << i;
        EXPECT_EQ(frame.frameRate, probe.rate) << i;
        EXPECT_EQ(frame.frameSeq, static_cast<int>(i) + 1);
        EXPECT_EQ(frame.errorFlags, 0) << i;
        bytes += frames[i].frame.size();
    }
    EXPECT_EQ(bytes, m_stream.size());  // nothing is lost between frames
}

TEST_P(RawStreams, areTheSameHoweverTheyAreCut) {
    EXPECT_EQ(differencesByCut(GetParam().streamType, m_stream, 1), "");
}

TEST_P(RawStreams, areRecognised) {
    std::vector<OwnedFrame> known = parseInBlocks(GetParam().streamType, m_stream, {1400});
    for (size_t size : {size_t{1400}, m_stream.size()})
        EXPECT_TRUE(parseInBlocks(SP_STREAM_TYPE_UNKNOWN, m_stream, {size}) == known) << size;
}

std::vector<uint8_t> toBytes(const std::string& text) {
    return {text.begin(), text.end()};
}

TEST(RawH264, joinsTheFieldsOfAFrame) {
    constexpr int kHalf = SP_ERROR_FLAGS_FRAME_HALF_BAKED;
    struct {
        const char* pictures;
        std::vector<int> errors;  // of each frame
    } cases[] = {
        {"TBTB", {0, 0}},       {"BTBTBT", {0, 0, 0}},   {"FFF", {0, 0, 0}},
        {"TTB", {kHalf, 0}},    {"FTBF", {0, 0, 0}},     {"", {}},
        {"DTDBDTDB", {0, 0}},   {"DBDTDFDF", {0, 0, 0}}, {"TFT", {kHalf, 0, kHalf}},
        {"0T1T1B", {kHalf, 0}}, {"0B1T1B", {kHalf, 0}},  {"D0BD1TDBD", {kHalf, 0}},
    };
    for (const auto& [pictures, errors] : cases) {
        std::vector<uint8_t> stream = toBytes(h264Pictures(pictures));
        std::vector<int> found;
        for (const OwnedFrame& frame : parseInBlocks(SP_STREAM_TYPE_RAW_H264, stream, {9999})) {
            found.push_back(frame.info.errorFlags);
            EXPECT_EQ(frame.info.height, 288);
            EXPECT_EQ(frame.info.frameSubType, 1);
        }
        EXPECT_EQ(found, errors) << pictures;
        EXPECT_EQ(differencesByCut(SP_STREAM_TYPE_RAW_H264, stream, 3), "") << pictures;
    }
}

TEST(RawH264, mayBeginBetweenKeyPictures) {
    const std::vector<uint8_t> stream = sample("baseline.h264");
    const auto all = parseInBlocks(SP_STREAM_TYPE_RAW_H264, stream, {stream.size()});
    const auto rest = std::span(stream).subspan(all.at(0).frame.size());
    const auto frames = parseInBlocks(SP_STREAM_TYPE_RAW_H264, rest, {rest.size()});
    EXPECT_EQ(frames.size(), all.size() - 1);
    for (const OwnedFrame& frame : frames) EXPECT_EQ(frame.info.errorFlags, 0);
}

TEST(RawMpeg4, findsAudioBlocksBetweenThePictures) {
    std::vector<uint8_t> video = sample("plain.m4v");
    std::vector<OwnedFrame> pictures =
        parseInBlocks(SP_STREAM_TYPE_RAW_MPEG4, video, {video.size()});
    std::string block = bytes("000001F0 0E 04 4001") + std::string(320, 'a');
    std::string wrong = bytes("000001F0 07 63 1000") + std::string(30, 'b');  // says 16 bytes
    std::string stream;
    for (size_t i = 0; i < 4; ++i) {
        stream.append(pictures[i].frame.begin(), pictures[i].frame.end());
        stream += i % 2 ? wrong : block;
    }
    std::vector<uint8_t> mixed = toBytes(stream);
    std::vector<OwnedFrame> frames = parseInBlocks(SP_STREAM_TYPE_RAW_MPEG4, mixed, {1400});
    ASSERT_EQ(frames.size(), 8u);
    for (size_t i = 0; i < 4; ++i) EXPECT_TRUE(frames[2 * i] == pictures[i]) << i;

    const SP_FRAME_INFO& audio = frames[1].info;
    EXPECT_EQ(audio.frameType, SP_FRAME_TYPE_AUDIO);
    EXPECT_EQ(audio.streamType, SP_STREAM_TYPE_AUDIO);
    EXPECT_EQ(audio.frameEncodeType, SP_ENCODE_AUDIO_G711A);
    EXPECT_EQ(audio.samplesPerSec, 16000);
    EXPECT_EQ(audio.bitsPerSample, 16);
    EXPECT_EQ(audio.frameLen, 328);
    EXPECT_EQ(frames[1].stream, std::vector<uint8_t>(320, 'a'));
    EXPECT_EQ(frames[5].info.frameSeq, 3);
    for (size_t i : {3, 7}) {  // the length is wrong: the block ends where the next frame begins
        EXPECT_EQ(frames[i].info.errorFlags, SP_ERROR_FLAGS_LENGTH);
        EXPECT_EQ(frames[i].info.frameLen, 38);
        EXPECT_EQ(frames[i].info.samplesPerSec, 8000);  // code 99 is none
    }
    EXPECT_EQ(differencesByCut(SP_STREAM_TYPE_RAW_MPEG4, mixed, 5), "");
}

}  // namespace
