#include <gtest/gtest.h>

#include "tests/media/avsplit/files/IndexedFrames.h"
#include "tests/support/media/Samples.h"

namespace {

// The second has clusters of unknown size.
constexpr const char* kFiles[] = {"h264_aac.mkv", "mpeg4_alaw.mkv"};

TEST(MKVFile, hasTheFramesThatFfmpegHasWritten) {
    for (const char* name : kFiles) {
        SCOPED_TRACE(name);
        IndexedFrames file(SP_STREAM_TYPE_MKV, samplePath(name));
        EXPECT_EQ(file.result, SP_SUCCESS);
        const std::vector<OwnedFrame> frames = file.readAll();
        expectPictures(frames, withoutBFrames(videoOf(samplePath(name))), Stamp::kAny);
        expectSound(frames, soundOf(samplePath(name)), Stamp::kAny);
    }
}

TEST(MKVFile, endsWithWhatItIsWhenDamaged) {
    for (const char* name : kFiles)
        EXPECT_EQ(damageFound(SP_STREAM_TYPE_MKV, sample(name)), "") << name;
}

}  // namespace
