#include "media/avpack/asfpacket/AsfPacket.h"

#include "tests/support/Bytes.h"
#include "tests/support/TempFolder.h"
#include "tests/support/media/MediaFile.h"
#include "tests/support/media/Packager.h"
#include "tests/support/media/SourceStream.h"

namespace Norvale::Avpack {
namespace {

constexpr size_t kHead = AsfHeader::kSize;

std::string withoutDate(std::string file) {
    return file.replace(78, 8, 8, 0);
}

TEST(AsfPacket, WritesWhatPlayersRead) {
    TempFolder folder;
    Packager asf(SG_STREAM_TYPE_ASF), live(SG_STREAM_TYPE_STREAM_ASF);
    struct {
        const char* video;
        const char* audio;
        int channels;
        uint32_t width;  // of a sample, as the host tells it
    } cases[] = {{"h264", "pcm_s16le", 2, 16},
                 {"mpeg4", "pcm_alaw", 1, 16},
                 {"h264", "pcm_mulaw", 1, 8},
                 {"h264", "pcm_alaw", 2, 16}};
    for (const auto& test : cases) {
        SCOPED_TRACE(test.video);
        SourceStream video = makeVideo({.codec = test.video, .count = 30});
        SourceStream sound = makeAudio(
            {.codec = test.audio, .sampleRate = 8000, .channels = test.channels, .seconds = 1.2});
        for (SGFrameInfo& frame : sound.frames) frame.bit_per_sample = test.width;
        std::vector<SGFrameInfo> frames = interleave({&video, &sound});
        const std::string file = asf.write(frames);
        expectHolds(folder.write("a.asf", file), {&video, &sound});
        EXPECT_TRUE(withoutDate(asf.write(frames)) == withoutDate(file))
            << "the second file of a writer";

        // A stream says at its beginning how sound will be: its host or a frame before tells it.
        // That its duration is unknown is no fault.
        EXPECT_TRUE(live.write(frames) == live.write(video.frames)) << "untold sound is left out";
        SGHeaderInfo header{};
        header.audio = {1, static_cast<int32_t>(sound.frames[0].frame_encode), test.channels, 16,
                        8000};
        const std::string told = live.write(frames, &header);
        frames.insert(frames.begin(), sound.frames[0]);
        for (const std::string& stream : {told, live.write(frames)}) {
            const std::string path = folder.write("live.asf", stream);
            EXPECT_EQ(decodedPictures(path, "-v error"), video.decoded);
            EXPECT_EQ(decodedSound(path, "-v error"), sound.decoded.at(0));
        }
    }
    SourceStream pictures = makeVideo({.codec = "mjpeg", .count = 30});
    expectHolds(folder.write("a.asf", asf.write(pictures.frames)), {&pictures});
}

TEST(AsfPacket, LaysOutObjectsAndPackets) {
    const std::vector<uint8_t> bytes(2049, 0xAA);
    const SGFrameInfo key = frameOf(bytes, SG_FRAME_TYPE_VIDEO, SG_FRAME_SUB_TYPE_I),
                      picture = frameOf(bytes, SG_FRAME_TYPE_VIDEO, SG_FRAME_SUB_TYPE_P),
                      sound = frameOf(bytes, SG_FRAME_TYPE_AUDIO, 0);
    std::vector<SGFrameInfo> frames{picture, key, sound};
    frames.push_back(sound);
    frames.back().sample_rate *= 2;  // is left out: the header tells of one format
    frames.insert(frames.end(), 24, picture);
    frames.insert(frames.end(), 3, key);
    Packager asf(SG_STREAM_TYPE_ASF);
    const std::string file = asf.write(frames);

    const struct {
        size_t offset;
        Media::Guid id;
        uint64_t size;
    } objects[] = {{0, Media::ASF_Header_Object, 768},
                   {30, Media::ASF_File_Properties_Object, 104},
                   {134, Media::ASF_Header_Extension_Object, 389},
                   {180, Media::ASF_Language_List_Object, 39},
                   {219, Media::ASF_Extended_Stream_Properties_Object, 88},
                   {307, Media::ASF_Padding_Object, 216},
                   {523, Media::ASF_Stream_Properties_Object, 129},
                   {652, Media::ASF_Stream_Properties_Object, 116},
                   {768, Media::ASF_Data_Object, 50 + 58 * 2076},
                   {kHead + 58 * 2076, Media::ASF_Simple_Index_Object, 56 + 2 * 6}};
    for (const auto& object : objects) {
        const auto found = recordAt<Media::Asf_Object>(file, object.offset);
        EXPECT_EQ(found.id, object.id) << object.offset;
        EXPECT_EQ(found.size, object.size) << object.offset;
    }
    EXPECT_EQ(recordAt<Media::Asf_File_Properties>(file, 30).fileSize, file.size());
    // Each second has its key frame: of the frames behind 0 s and 1 s, packets 0 and 54.
    EXPECT_EQ(file.substr(file.size() - 12), ::bytes("00 00 00 00 02 00  36 00 00 00 02 00"));

    EXPECT_EQ(file.substr(kHead, 28), ::bytes("82 00 00 90 5D  00 00  00 00 00 00  00 00  81 01"
                                              "00 00 00 00  08  01 08 00 00  00 00 00 00"));
    EXPECT_EQ(file.substr(kHead + 2076, 30),
              ::bytes("82 00 00 90 5D  FF 07  00 00 00 00  00 00  81 01"
                      "00 08 00 00  08  01 08 00 00  00 00 00 00  AA 00"));
}

TEST(AsfPacket, RefusesWholeFramesOnly) {
    const std::vector<uint8_t> large(3 << 20), small(100);
    const SGFrameInfo key = frameOf(small, SG_FRAME_TYPE_VIDEO, SG_FRAME_SUB_TYPE_I);
    const SGFrameInfo largeKey = frameOf(large, SG_FRAME_TYPE_VIDEO, SG_FRAME_SUB_TYPE_I),
                      largeSound = frameOf(large, SG_FRAME_TYPE_AUDIO, 0);
    Packager asf(SG_STREAM_TYPE_ASF);
    const std::string file = asf.write(std::vector{key, key});
    EXPECT_EQ(asf.write(std::vector<SGFrameInfo>()), "") << "a file without frames is empty";

    SG_CreateHeader(asf.handle, nullptr);
    CheckedMemory::limit = 3 << 20;
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(SG_InputFrame(asf.handle, &largeKey), SG_ERR_MEMORY_OUT);
        EXPECT_EQ(SG_InputFrame(asf.handle, &key), 0);
        EXPECT_EQ(SG_InputFrame(asf.handle, &largeSound), SG_ERR_MEMORY_OUT);
    }
    CheckedMemory::limit = 1 << 30;
    SG_CreateTailer(asf.handle, nullptr);
    EXPECT_TRUE(withoutDate(asf.output) == withoutDate(file));
    EXPECT_EQ(asf.write(std::vector{largeKey}).size(), kHead + 1536 * 2076 + 56);
}

TEST(AsfPacket, KeepsTheMpeg4ConfigurationInTheHeader) {
    const std::string layer = bytes("00 00 01 00 AA B6 BB"), picture = bytes("00 00 01 B6 01 02");
    auto write = [](const std::vector<std::string>& keyFrames) {
        std::vector<std::vector<uint8_t>> bytes;
        std::vector<SGFrameInfo> frames;
        for (const std::string& frame : keyFrames) bytes.emplace_back(frame.begin(), frame.end());
        for (const auto& frame : bytes) {
            frames.push_back(frameOf(frame, SG_FRAME_TYPE_VIDEO, SG_FRAME_SUB_TYPE_I));
            frames.back().frame_encode = SG_ENCODE_VIDEO_MPEG4;
        }
        return Packager(SG_STREAM_TYPE_ASF).write(frames);
    };
    auto payload = [](const std::string& file, size_t packet, size_t size) {
        return file.substr(kHead + packet * 2076 + 28, size);
    };
    const std::string other = layer + "x" + picture;
    const std::string file = write({"xx" + layer + picture, layer + picture, other});
    EXPECT_EQ(file.substr(768 - layer.size(), layer.size()), layer);
    EXPECT_EQ(payload(file, 0, 7), picture + '\0');
    EXPECT_EQ(payload(file, 1, 7), picture + '\0');
    EXPECT_EQ(payload(file, 2, other.size()), other) << "differs from the header's";

    const std::string tooLong = layer + std::string(64, 'x') + picture;
    EXPECT_EQ(payload(write({tooLong}), 0, tooLong.size()), tooLong);
}

}  // namespace
}  // namespace Norvale::Avpack
