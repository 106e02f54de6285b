#include <gtest/gtest.h>

#include "tests/media/avsplit/streams/ContainerFrames.h"
#include "tests/support/media/Samples.h"

namespace {

TEST(PsStream, hasTheFramesThatFfmpegHasWritten) {
    for (const char* name : {"h264_mp2.ps", "mpeg4_mp2.ps"}) {
        SCOPED_TRACE(name);
        const std::vector<uint8_t> stream = sample(name);
        const std::vector<OwnedFrame> frames =
            parseInBlocks(SP_STREAM_TYPE_PS, stream, {stream.size()});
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
    for (const char* codec : {"h264", "mpeg4"})
        for (const char* layout : {"ps", "gaysps"}) {
            SCOPED_TRACE(std::string(codec) + " in " + layout);
            const SourceStream video = makeVideo({.codec = codec});
            const std::vector<uint8_t> stream = packed(layout, interleave({&video, &sound}));
            const std::vector<OwnedFrame> frames =
                parseInBlocks(SP_STREAM_TYPE_UNKNOWN, stream, {1400});
            expectPictures(frames, video);
            expectSound(frames, sound);
            expectSteps(frames, SP_FRAME_TYPE_VIDEO, 40);
            EXPECT_EQ(differencesByCut(SP_STREAM_TYPE_PS, stream, 1), "");
        }
}

}  // namespace
