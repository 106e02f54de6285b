#include "media/avpack/wavpacket/WavPacket.h"

#include "media/common/Bytes.h"
#include "tests/support/TempFolder.h"
#include "tests/support/media/MediaFile.h"
#include "tests/support/media/Packager.h"
#include "tests/support/media/SourceStream.h"

namespace Norvale::Avpack {
namespace {

uint32_t fieldAt(const std::string& file, size_t offset) {
    return Media::readLe32(reinterpret_cast<const uint8_t*>(&file[offset]));
}

TEST(WavPacket, WritesWhatPlayersRead) {
    SourceStream sound = makeAudio({.codec = "pcm_s16le", .sampleRate = 8000, .seconds = 1});
    Packager wav(SG_STREAM_TYPE_WAV);
    const std::string file = wav.write(sound.frames);
    EXPECT_EQ(fieldAt(file, 4), file.size() - 8);
    EXPECT_EQ(fieldAt(file, 40), 16000u);
    TempFolder folder;
    EXPECT_EQ(decodedSound(folder.write("a.wav", file)), sound.decoded.at(0));
    EXPECT_EQ(wav.write(sound.frames), file) << "the second file of a writer";

    const std::string empty = wav.write(std::vector<SGFrameInfo>());
    EXPECT_EQ(empty.size(), 44u);
    EXPECT_EQ(fieldAt(empty, 4), 36u);
    EXPECT_EQ(fieldAt(empty, 40), 0u);
}

TEST(WavPacket, RefusesWhatItCannotWrite) {
    Packager wav(SG_STREAM_TYPE_WAV);
    uint8_t byte = 0;
    SGFrameInfo frame{};
    frame.struct_size = sizeof frame;
    frame.frame_pointer = &byte;
    frame.frame_size = 1;
    frame.frame_type = SG_FRAME_TYPE_AUDIO;
    frame.frame_encode = SG_ENCODE_AUDIO_PCM16;
    EXPECT_EQ(SG_InputFrame(wav.handle, &frame), SG_ERR_PARAM_ERR) << "no header yet";
    SG_CreateHeader(wav.handle, nullptr);
    frame.frame_encode = SG_ENCODE_AUDIO_G711U;
    EXPECT_EQ(SG_InputFrame(wav.handle, &frame), SG_ERR_ENCODE_UNSUPPORT);
    frame.frame_type = SG_FRAME_TYPE_VIDEO;
    EXPECT_EQ(SG_InputFrame(wav.handle, &frame), SG_ERR_PARAM_ERR);
    EXPECT_EQ(wav.output.size(), 44u);
}

TEST(WavPacket, StopsWhereItsSizesEnd) {
    // A receiver that takes nothing in: the position moves on all the same.
    SGCreateParam param{};
    void* wav = SG_CreateHandle(SG_STREAM_TYPE_WAV, &param);
    SG_CreateHeader(wav, nullptr);
    uint8_t byte = 0;
    SGFrameInfo frame{};
    frame.struct_size = sizeof frame;
    frame.frame_pointer = &byte;
    frame.frame_size = 0x7FFFFFFF;
    frame.frame_type = SG_FRAME_TYPE_AUDIO;
    frame.frame_encode = SG_ENCODE_AUDIO_G711A;
    EXPECT_EQ(SG_InputFrame(wav, &frame), SG_ERR_NOERR);
    EXPECT_EQ(SG_InputFrame(wav, &frame), SG_ERR_MEMORY_OUT);
    frame.frame_size = 1;
    EXPECT_EQ(SG_InputFrame(wav, &frame), SG_ERR_NOERR);
    SG_DestroyHandle(wav);
}

}  // namespace
}  // namespace Norvale::Avpack
