#include <gtest/gtest.h>

#include "tests/media/avsplit/files/IndexedFrames.h"
#include "tests/support/Ffmpeg.h"
#include "tests/support/TempFolder.h"
#include "tests/support/media/MediaFile.h"
#include "tests/support/media/Samples.h"

namespace {

TEST(MP4File, hasTheFramesThatFfmpegHasWritten) {
    for (const char* name : {"h264_aac.mp4", "mpeg4_pcm.mov"}) {
        SCOPED_TRACE(name);
        IndexedFrames file(SP_STREAM_TYPE_MP4, samplePath(name));
        EXPECT_EQ(file.result, SP_SUCCESS);
        const std::vector<OwnedFrame> frames = file.readAll();
        expectPictures(frames, withoutBFrames(videoOf(samplePath(name))), Stamp::kAny);
        expectSound(frames, soundOf(samplePath(name)), Stamp::kAny);
    }
}

TEST(MP4File, endsWithWhatItIsWhenDamaged) {
    for (const char* name : {"h264_aac.mp4", "mpeg4_pcm.mov"})
        EXPECT_EQ(damageFound(SP_STREAM_TYPE_MP4, sample(name)), "") << name;
}

}  // namespace
