#include <gtest/gtest.h>

#include "tests/media/avsplit/streams/ContainerFrames.h"
#include "tests/support/media/Samples.h"

namespace {

TEST(TsStream, hasTheFramesThatFfmpegHasWritten) {
    for (const char* name : {"h264_aac.ts", "h265_mp2.ts", "mpeg4_mp2.ts"}) {
        SCOPED_TRACE(name);
        const std::vector<uint8_t> stream = sample(name);
        const std::vector<OwnedFrame> frames =
            parseInBlocks(SP_STREAM_TYPE_UNKNOWN, stream, {stream.size()});
        expectPictures(frames, videoOf(samplePath(name)), Stamp::kNext);
        expectSound(frames, soundOf(samplePath(name)), Stamp::kNext);
        EXPECT_EQ(differencesByCut(SP_STREAM_TYPE_TS, stream, 1), "");
    }
}

TEST(TsStream, givesBackWhatThePackagerWasGiven) {
    const SourceStream video = makeVideo({.encoder = "-slices 3"}),
                       sound = makeAudio({.codec = "mp2", .sampleRate = 16000});
    const std::vector<uint8_t> stream = packed("ts", interleave({&video, &sound}));
    std::vector<OwnedFrame> frames = parseInBlocks(SP_STREAM_TYPE_TS, stream, {1400});
    // It puts a delimiter in front of each picture.
    for (OwnedFrame& frame : frames) {
        if (frame.info.frameType != SP_FRAME_TYPE_VIDEO) continue;
        frame.stream.erase(frame.stream.begin(), frame.stream.begin() + 6);
        frame.info.streamLen -= 6;
    }
    expectPictures(frames, video);
    expectSound(frames, sound);
}

}  // namespace
