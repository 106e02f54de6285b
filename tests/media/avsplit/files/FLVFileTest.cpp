#include <gtest/gtest.h>

#include <fstream>
#include <set>

#include "tests/media/avsplit/files/IndexedFrames.h"
#include "tests/media/avsplit/streams/ContainerPackets.h"
#include "tests/support/Ffmpeg.h"
#include "tests/support/TempFolder.h"
#include "tests/support/media/Packager.h"
#include "tests/support/media/Samples.h"

namespace {

using namespace Norvale;

// Without the pictures that stand for a configuration or the end.
std::vector<OwnedFrame> withBytes(std::vector<OwnedFrame> frames) {
    std::erase_if(frames, [](const OwnedFrame& frame) { return frame.frame.empty(); });
    return frames;
}

TEST(FLVFile, hasTheFramesThatFfmpegHasWritten) {
    const std::string h264 = samplePath("h264_aac.flv"), flv1 = samplePath("flv1_alaw.flv");
    IndexedFrames file(SP_STREAM_TYPE_FLV, h264);
    EXPECT_EQ(file.result, SP_SUCCESS);
    const std::vector<OwnedFrame> frames = withBytes(file.readAll());
    expectPictures(frames, withoutBFrames(videoOf(h264)), Stamp::kAny);
    expectSound(frames, soundOf(h264));

    const std::vector<OwnedFrame> others = IndexedFrames(SP_STREAM_TYPE_FLV, flv1).readAll();
    expectPackets(others, SP_FRAME_TYPE_VIDEO, flv1, Compare::kTimesAndBytes);
    expectPackets(others, SP_FRAME_TYPE_AUDIO, flv1, Compare::kTimesAndBytes);
}

TEST(FLVFile, givesBackWhatThePackagerWasGiven) {
    SourceStream video = makeVideo({.encoder = "-slices 3"}),
                 sound = makeAudio({.codec = "pcm_s16le", .sampleRate = 44100, .channels = 2});
    Packager flv(Avpack::SG_STREAM_TYPE_FLV);
    TempFolder folder;
    const std::string path = folder.write("a.flv", flv.write(interleave({&video, &sound})));
    const std::vector<OwnedFrame> frames =
        withBytes(IndexedFrames(SP_STREAM_TYPE_FLV, path).readAll());
    for (Avpack::SGFrameInfo& picture : video.frames)  // these get the parameter sets once more
        if (picture.frame_sub_type == Avpack::SG_FRAME_SUB_TYPE_I) picture.frame_size += 33;
    expectPictures(frames, video, Stamp::kAny);
    expectSound(frames, sound, Stamp::kAny);
}

// An encoder may begin anew with another size: each frame needs what held in its time.
TEST(FLVFile, readsFramesBackAsTheyWereCoded) {
    TempFolder folder;
    const std::string later = folder.path("later.flv");
    ffmpeg("-i " + quoted(samplePath("h264_aac.flv")) + " -t 1 -vf scale=160:120 -ar 44100 " +
           "-c:v libx264 -threads 1 -c:a aac " + later);
    std::ofstream(folder.path("both.flv"))
        << std::ifstream(samplePath("h264_aac.flv")).rdbuf() << std::ifstream(later).rdbuf();
    IndexedFrames file(SP_STREAM_TYPE_FLV, folder.path("both.flv"));
    EXPECT_EQ(file.result, SP_SUCCESS);
    std::set<int> widths;
    for (const OwnedFrame& frame : withBytes(file.readAll()))  // compared with what the index told
        if (frame.info.frameType == SP_FRAME_TYPE_VIDEO) widths.insert(frame.info.width);
    EXPECT_EQ(widths, (std::set<int>{160, 320}));
}

TEST(FLVFile, endsWithWhatItIsWhenDamaged) {
    EXPECT_EQ(damageFound(SP_STREAM_TYPE_FLV, sample("h264_aac.flv")), "");
}

}  // namespace
