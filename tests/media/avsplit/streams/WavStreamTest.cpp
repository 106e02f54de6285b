#include <gtest/gtest.h>

#include "media/common/Bytes.h"
#include "tests/media/avsplit/files/IndexedFrames.h"
#include "tests/support/TempFolder.h"
#include "tests/support/media/Packager.h"
#include "tests/support/media/Samples.h"

namespace {

std::vector<OwnedFrame> parse(std::span<const uint8_t> stream) {
    EXPECT_EQ(differencesByCut(SP_STREAM_TYPE_WAV, stream, 1), "");
    return parseInBlocks(SP_STREAM_TYPE_WAV, stream, {stream.size()});
}

TEST(WavStream, cutsSamplesIntoFrames) {
    const std::vector<OwnedFrame> frames = parse(sample("pcm.wav"));
    const SourceStream sound = soundOf(samplePath("pcm.wav"));
    ASSERT_EQ(frames.size(), (sound.bytes.size() + 4095) / 4096);
    std::vector<uint8_t> samples;
    for (const OwnedFrame& frame : frames) {
        samples.insert(samples.end(), frame.stream.begin(), frame.stream.end());
        EXPECT_EQ(frame.info.frameSeq, &frame - frames.data() + 1);
        EXPECT_EQ(frame.info.frameEncodeType, SP_ENCODE_AUDIO_PCM16);
        EXPECT_EQ(frame.info.samplesPerSec, 16000);
        EXPECT_EQ(frame.info.channels, 1);
        EXPECT_EQ(frame.info.bitsPerSample, 16);
    }
    EXPECT_TRUE(samples == sound.bytes);

    IndexedFrames file(SP_STREAM_TYPE_WAV, samplePath("pcm.wav"));
    EXPECT_EQ(file.readAll(), frames);
}

TEST(WavStream, goesOnAnywhereWhenCleared) {
    std::vector<uint8_t> stream = sample("pcm.wav");
    EXPECT_TRUE(beginsAnewWhenCleared(SP_STREAM_TYPE_WAV, stream, stream.size()));

    void* parser = SP_CreateAvsplitEx(SP_STREAM_TYPE_WAV, 0);
    SP_ParseData(parser, stream.data(), static_cast<int>(stream.size()));
    SP_ClearBuffer(parser);
    SP_ParseData(parser, &stream[1044], 20'000);
    SP_FlushBuffer(parser);
    std::vector<uint8_t> samples;
    for (SP_FRAME_INFO frame; SP_GetOneFrame(parser, &frame) == SP_SUCCESS;)
        samples.insert(samples.end(), frame.streamPointer, frame.streamPointer + frame.streamLen);
    SP_Destroy(parser);
    EXPECT_TRUE(std::ranges::equal(samples, std::span(stream).subspan(1044, 20'000)));
}

TEST(WavStream, indexesNothingBehindTheEndOfAFileThatLacksItsLastBytes) {
    std::vector<uint8_t> stream = sample("pcm.wav");
    stream.erase(stream.end() - 3, stream.end());
    TempFolder folder;
    IndexedFrames file(SP_STREAM_TYPE_WAV,
                       folder.write("a.wav", std::string(stream.begin(), stream.end())));
    EXPECT_EQ(file.readAll(), parse(stream));
}

TEST(WavStream, cutsAdpcmIntoItsBlocks) {
    std::vector<uint8_t> stream = sample("ima.wav");
    const std::vector<OwnedFrame> frames = parse(stream);
    ASSERT_FALSE(frames.empty());
    EXPECT_EQ(frames[0].info.frameLen, Norvale::Media::readLe16(&stream[32]));
    EXPECT_EQ(frames[0].info.frameEncodeType, SP_ENCODE_AUDIO_IMA);

    stream[32] = stream[33] = 0;  // blocks of no length
    EXPECT_EQ(parse(stream).at(0).info.frameLen, 4096);
}

TEST(WavStream, readsFilesWithWrongLengths) {
    const std::vector<uint8_t> samples(5000, 7);
    Packager wav(Norvale::Avpack::SG_STREAM_TYPE_WAV);
    std::string file =
        wav.write(std::vector{frameOf(samples, Norvale::Avpack::SG_FRAME_TYPE_AUDIO, 0)});
    auto lengthsOf = [](std::string text, uint32_t told) {
        Norvale::Media::writeLe32(reinterpret_cast<uint8_t*>(&text[40]), told);
        std::vector<int> lengths;
        for (const OwnedFrame& frame :
             parse({reinterpret_cast<const uint8_t*>(text.data()), text.size()}))
            lengths.push_back(frame.info.frameLen);
        return lengths;
    };
    EXPECT_EQ(lengthsOf(file, 5000), (std::vector{4096, 904}));
    EXPECT_EQ(lengthsOf(file + "more", 5000), (std::vector{4096, 904}));
    EXPECT_EQ(lengthsOf(file, 0xFFFFFFFF), (std::vector{4096, 904}));  // was written into a pipe
    EXPECT_EQ(lengthsOf(file, 0), (std::vector{4096, 904}));  // whoever wrote it was stopped
}

}  // namespace
