#include <gtest/gtest.h>

#include "media/avpack/Formats.h"
#include "tests/support/TempFolder.h"
#include "tests/support/media/MediaFile.h"
#include "tests/support/media/SourceStream.h"

// Key pictures of several MiB, as 4K cameras send them, in the formats of live streams.
namespace Norvale::Avpack {
namespace {

struct Stream {
    explicit Stream(const char* name) : writer(makeWriter(NameKind::Stream, name)) {
        writer->SetDataCallBack(
            [](SGOutputData* piece, void* bytes) {
                static_cast<std::string*>(bytes)->append(
                    reinterpret_cast<const char*>(piece->data_pointer),
                    static_cast<size_t>(piece->data_size));
            },
            &bytes);
    }
    std::unique_ptr<CPackage> writer;
    std::string bytes;
};

TEST(LargePicture, PlaysFromEveryStream) {
    TempFolder folder;
    const SourceStream video = makeVideo(
        {.width = 2560, .height = 1440, .count = 2, .encoder = "-vf noise=alls=60:allf=t -qp 2"});
    ASSERT_GT(video.frames[0].frame_size, 3u << 20);
    // ffmpeg has to be told the format: some bytes of so much noise look like others.
    const struct {
        const char *name, *format;
    } cases[] = {{"ts", "mpegts"}, {"ps", "mpeg"}, {"nvps", "mpeg"}, {"gaysps", "mpeg"}};
    for (const auto& [name, format] : cases) {
        SCOPED_TRACE(name);
        Stream stream(name);
        for (const SGFrameInfo& frame : video.frames)
            EXPECT_EQ(stream.writer->InputFrame(&frame), SG_ERR_NOERR);
        EXPECT_EQ(decodedPictures(folder.write("a", stream.bytes),
                                  std::string("-v error -probesize 100M -f ") + format),
                  video.decoded);
    }
}

TEST(LargePicture, TakesItsFollowersWithItWhenItIsRefused) {
    std::vector<uint8_t> bytes(1000);
    SGFrameInfo key{}, picture{}, sound{};
    for (SGFrameInfo* frame : {&key, &picture, &sound}) {
        frame->frame_pointer = bytes.data();
        frame->frame_size = static_cast<uint32_t>(bytes.size());
        frame->frame_type = SG_FRAME_TYPE_VIDEO;
        frame->frame_encode = SG_ENCODE_VIDEO_HI_H264;
    }
    picture.frame_sub_type = SG_FRAME_SUB_TYPE_P;
    sound.frame_type = SG_FRAME_TYPE_AUDIO;
    sound.frame_encode = SG_ENCODE_AUDIO_MP2;
    SGFrameInfo tooLarge = key;
    tooLarge.frame_size = (20 << 20) + 1;

    for (const char* name : {"ts", "ps", "rtp"}) {
        SCOPED_TRACE(name);
        Stream stream(name);
        Memory::CPacket small(500), packet(10000);
        auto isWritten = [&](const SGFrameInfo& frame) {
            stream.bytes.clear();
            EXPECT_EQ(stream.writer->InputFrame(&frame), SG_ERR_NOERR);
            return !stream.bytes.empty();
        };
        EXPECT_TRUE(isWritten(key));
        for (int i = 0; i < 2; ++i) {
            EXPECT_EQ(i == 0 ? stream.writer->InputFrame(&tooLarge)
                             : stream.writer->InputFrame(&key, small),
                      SG_ERR_MEMORY_OUT);
            EXPECT_FALSE(isWritten(picture));
            EXPECT_EQ(stream.writer->InputFrame(&picture, packet), SG_ERR_NOERR);
            EXPECT_EQ(packet.size(), 0u);
            EXPECT_TRUE(isWritten(sound));
            EXPECT_TRUE(isWritten(key));
            EXPECT_TRUE(isWritten(picture));
        }
    }
}

}  // namespace
}  // namespace Norvale::Avpack
