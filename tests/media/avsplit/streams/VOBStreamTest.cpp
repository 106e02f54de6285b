#include <gtest/gtest.h>

#include "tests/media/avsplit/streams/ContainerFrames.h"
#include "tests/media/avsplit/streams/Packs.h"
#include "tests/support/media/Samples.h"

namespace {

TEST(VobStream, hasTheFramesThatFfmpegHasWritten) {
    for (const char* name : {"mpeg2_mp2.vob", "mpeg1_mp2.mpg"}) {
        SCOPED_TRACE(name);
        const std::vector<uint8_t> stream = sample(name);
        const std::vector<OwnedFrame> frames =
            parseInBlocks(SP_STREAM_TYPE_UNKNOWN, stream, {stream.size()});
        expectPictures(frames, videoOf(samplePath(name)), Stamp::kAny);
        expectSound(frames, soundOf(samplePath(name)));
        EXPECT_EQ(differencesByCut(SP_STREAM_TYPE_VOB, stream, 1), "");
    }
}

TEST(VobStream, goesOnBehindPacksOfAnotherLength) {
    auto pack = [](const std::string& sound, size_t size) {
        const std::string text = kPack + pes(0xC0, 9000, sound);
        return text + pes(0xBE, -1, std::string(size - text.size() - 9, '\xFF'));
    };
    const std::string text =
        pack("a", 2048) + pack("longer", 2060) + pack("shorter", 500) + pack("b", 2048);
    const std::vector<uint8_t> stream = toStream(text);
    EXPECT_EQ(differencesByCut(SP_STREAM_TYPE_VOB, stream, 1), "");
    const std::vector<OwnedFrame> frames =
        parseInBlocks(SP_STREAM_TYPE_VOB, stream, {stream.size()});
    ASSERT_EQ(frames.size(), 2u);
    EXPECT_EQ(frames[0].stream, toStream("a"));
    EXPECT_EQ(frames[1].stream, toStream("b"));
    EXPECT_EQ(frames[1].info.frameLen, 2048);
    EXPECT_EQ(frames[1].info.frameSeq, 2);
    EXPECT_EQ(frames[1].info.timeStamp, 100);
}

}  // namespace
