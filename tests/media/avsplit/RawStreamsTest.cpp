// Raw streams that ffmpeg has encoded: the parser must find what ffprobe finds.
#include <gtest/gtest.h>

#include <algorithm>
#include <sstream>

#include "tests/media/avsplit/AnyCut.h"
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

}  // namespace
