#include "media/avpack/avipacket/AviPacket.h"

#include "media/common/Bytes.h"
#include "tests/support/TempFolder.h"
#include "tests/support/media/MediaFile.h"
#include "tests/support/media/Packager.h"
#include "tests/support/media/SourceStream.h"

namespace Norvale::Avpack {
namespace {

using Media::riffCode;

TEST(AviPacket, WritesWhatPlayersRead) {
    TempFolder folder;
    Packager avi(SG_STREAM_TYPE_AVI);
    struct {
        const char* video;
        const char* audio;
        int channels;
    } cases[] = {{"h264", "pcm_s16le", 2}, {"mpeg4", "pcm_alaw", 1}};
    for (const auto& test : cases) {
        SCOPED_TRACE(test.video);
        SourceStream video = makeVideo({.codec = test.video, .count = 30});
        SourceStream sound = makeAudio(
            {.codec = test.audio, .sampleRate = 8000, .channels = test.channels, .seconds = 1.2});
        const auto frames = interleave({&video, &sound});
        const std::string file = avi.write(frames);
        expectHolds(folder.write("a.avi", file), {&video, &sound});
        EXPECT_TRUE(avi.write(frames) == file) << "the second file of a writer";
    }
    SourceStream pictures = makeVideo({.codec = "mjpeg", .count = 30});
    expectHolds(folder.write("a.avi", avi.write(pictures.frames)), {&pictures});
}

TEST(AviPacket, BeginsWithAKeyPicture) {
    const std::vector<uint8_t> bytes(1001, 0xAA);
    const SGFrameInfo key = frameOf(bytes, SG_FRAME_TYPE_VIDEO, SG_FRAME_SUB_TYPE_I),
                      picture = frameOf(bytes, SG_FRAME_TYPE_VIDEO, SG_FRAME_SUB_TYPE_P),
                      sound = frameOf(bytes, SG_FRAME_TYPE_AUDIO, 0);
    SGFrameInfo unknown = sound;
    unknown.frame_encode = SG_ENCODE_AUDIO_AAC;

    Packager avi(SG_STREAM_TYPE_AVI);
    EXPECT_EQ(SG_InputFrame(avi.handle, &key), 0) << "no header yet";
    EXPECT_EQ(avi.pieces, 0);
    std::string file = avi.write(std::vector{picture, sound, key, unknown, picture});
    ASSERT_EQ(file.size(), 4128u + 2 * 1010 + 8 + 2 * 16);
    EXPECT_EQ(recordAt<uint32_t>(file, 4), file.size() - 8);
    EXPECT_EQ(recordAt<uint32_t>(file, 4120), 4u + 2 * 1010);
    EXPECT_EQ(file.substr(4128, 8), std::string("00dc\xE9\x03\0\0", 8));
    EXPECT_EQ(file[4128 + 1009], 0);
    const auto filler = recordAt<Media::Avi_Chunk>(file, 4116 - 2864 - 8);
    EXPECT_EQ(filler.id, riffCode("JUNK"));
    EXPECT_EQ(filler.size, 2864u);
    const auto last = recordAt<Media::Avi_Idx1Entry>(file, file.size() - 16);
    EXPECT_EQ(last.offset, 4u + 1010);
    EXPECT_EQ(last.flags, 0u);
    EXPECT_EQ(last.size, 1001u);

    SGFrameInfo faster = sound;
    faster.sample_rate *= 2;
    file = avi.write(std::vector{key, sound, faster});
    EXPECT_TRUE(avi.write(std::vector{key, sound}) == file) << "the header tells of one format";
    SGFrameInfo undescribed = sound;
    undescribed.sample_rate = undescribed.channels = undescribed.bit_per_sample = 0;
    EXPECT_TRUE(avi.write(std::vector{key, sound, undescribed}) ==
                avi.write(std::vector{key, sound, sound}));
    EXPECT_EQ(recordAt<Media::Avi_Chunk>(file, 4116 - 1730 - 8).size, 1730u);
}

TEST(AviPacket, RefusesAFrameThatItsFieldsCannotTell) {
    const std::vector<uint8_t> bytes(10);
    SGFrameInfo frame = frameOf(bytes, SG_FRAME_TYPE_VIDEO, SG_FRAME_SUB_TYPE_I);
    Packager avi(SG_STREAM_TYPE_AVI);
    const std::string file = avi.write(std::vector{frame});
    SG_CreateHeader(avi.handle, nullptr);
    for (uint32_t size : {10u, 0x7FFFFFF8u, 0xFFFFFFFFu}) {
        frame.frame_size = size;
        EXPECT_EQ(SG_InputFrame(avi.handle, &frame), size == 10 ? 0 : SG_ERR_MEMORY_OUT);
    }
    SG_CreateTailer(avi.handle, nullptr);
    EXPECT_TRUE(avi.output == file);
}

TEST(AviHdrlList, NamesTheFirst62Riffs) {
    const std::vector<uint8_t> bytes(1);
    CAviHdrlList list;
    list.InputFrame(frameOf(bytes, SG_FRAME_TYPE_VIDEO, SG_FRAME_SUB_TYPE_I));
    for (uint64_t i = 1; i <= 70; ++i) list.InputEntry(kAviVideo, {i, 1, 1000});
    const auto written = list.Write();
    const uint8_t* index = &written[212 - 12];
    EXPECT_EQ(Media::readLe32(index + 12), 62u);
    EXPECT_EQ(Media::readLe64(index + 32 + 61 * 16), 62u);
    EXPECT_EQ(Media::readLe64(index + 32 + 62 * 16), 0u);
    EXPECT_EQ(Media::readLe32(&written[1244 - 12 + 20]), 70000u);
}

}  // namespace
}  // namespace Norvale::Avpack
