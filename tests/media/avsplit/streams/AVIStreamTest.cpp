#include <gtest/gtest.h>

#include "media/common/AviFormat.h"
#include "tests/media/avsplit/files/IndexedFrames.h"
#include "tests/media/avsplit/streams/ContainerPackets.h"
#include "tests/support/Bytes.h"
#include "tests/support/TempFolder.h"
#include "tests/support/media/Packager.h"
#include "tests/support/media/Samples.h"

namespace {

using Norvale::Media::riffCode;

std::vector<OwnedFrame> parse(std::span<const uint8_t> stream) {
    EXPECT_EQ(differencesByCut(SP_STREAM_TYPE_AVI, stream, 1), "");
    return parseInBlocks(SP_STREAM_TYPE_AVI, stream, {stream.size()});
}
std::vector<OwnedFrame> parseText(const std::string& stream) {
    return parse({reinterpret_cast<const uint8_t*>(stream.data()), stream.size()});
}

TEST(AviStream, hasTheFramesThatFfmpegHasWritten) {
    for (const char* name : {"h264_alaw.avi", "mpeg4_pcm.avi"}) {
        SCOPED_TRACE(name);
        const std::vector<OwnedFrame> frames = parse(sample(name));
        expectPictures(frames, videoOf(samplePath(name)), Stamp::kAny);
        expectSound(frames, soundOf(samplePath(name)), Stamp::kAny);
        const std::vector<uint8_t> stream = sample(name);
        EXPECT_TRUE(beginsAnewWhenCleared(SP_STREAM_TYPE_AVI, stream, stream.size()));

        IndexedFrames file(SP_STREAM_TYPE_AVI, samplePath(name));
        EXPECT_EQ(file.result, SP_SUCCESS);
        EXPECT_EQ(file.readAll(), frames);
    }
}

TEST(AviStream, describesPicturesAndSoundByTheHeaders) {
    std::vector<OwnedFrame> frames = parse(sample("mjpeg_mp3.avi"));
    const std::string path = samplePath("mjpeg_mp3.avi");
    expectPackets(frames, SP_FRAME_TYPE_AUDIO, path, Compare::kBytes);
    EXPECT_EQ(packetsOf(path, SP_FRAME_TYPE_VIDEO).size(), 50u);
    int pictures = 0;
    for (const OwnedFrame& frame : frames) {
        const SP_FRAME_INFO& info = frame.info;
        if (info.frameType == SP_FRAME_TYPE_AUDIO) {
            EXPECT_EQ(info.frameEncodeType, SP_ENCODE_AUDIO_MP3);
            EXPECT_EQ(info.samplesPerSec, 16000);
            continue;
        }
        EXPECT_EQ(info.frameSeq, ++pictures);
        EXPECT_EQ(info.frameSubType, SP_FRAME_SUB_TYPE_VIDEO_JPEG_FRAME);
        EXPECT_EQ(info.frameEncodeType, SP_ENCODE_VIDEO_JPEG);
        EXPECT_EQ(info.width, 320);
        EXPECT_EQ(info.height, 240);
        EXPECT_EQ(info.frameRate, 25);
    }
    EXPECT_EQ(pictures, 50);
    std::vector<uint8_t> file = sample("mpeg4_pcm.avi");
    const std::string video = "vids";
    const auto stream = std::search(file.begin(), file.end(), video.begin(), video.end());
    stream[24] = 30;  // pictures a second
    std::vector<OwnedFrame> stereo = parse(file);
    EXPECT_EQ(stereo.front().info.frameRate, 30);
    const auto sound = std::ranges::find(stereo, SP_FRAME_TYPE_AUDIO,
                                         [](const OwnedFrame& f) { return f.info.frameType; });
    ASSERT_NE(sound, stereo.end());
    EXPECT_EQ(sound->info.channels, 2);
    EXPECT_EQ(sound->info.bitsPerSample, 16);
}

TEST(AviStream, givesBackWhatThePackagerWasGiven) {
    const SourceStream video = makeVideo({.encoder = "-slices 3"}),
                       sound = makeAudio({.codec = "pcm_mulaw", .sampleRate = 8000});
    Packager avi(Norvale::Avpack::SG_STREAM_TYPE_AVI);
    const std::vector<OwnedFrame> frames = parseText(avi.write(interleave({&video, &sound})));
    expectPictures(frames, video, Stamp::kAny);
    expectSound(frames, sound, Stamp::kAny);
}

template <class Record>
std::string textOf(const Record& record) {
    return {reinterpret_cast<const char*>(&record), sizeof record};
}

std::string chunk(const char (&id)[5], const std::string& data) {
    const Norvale::Media::Avi_Chunk head{riffCode(id), static_cast<uint32_t>(data.size())};
    return textOf(head) + data + std::string(data.size() % 2, '\0');
}

// A file with one video stream, in whose header `more` stands as well.
std::string aviOf(const char (&codec)[5], const std::string& more, const std::string& chunks) {
    using namespace Norvale::Media;
    Avi_StreamHeader stream{.fccType = riffCode("vids"), .dwScale = 1001, .dwRate = 30000};
    stream.fccHandler = riffCode(codec);
    const Avi_BitmapInfo picture{.biSize = 40, .biWidth = 720, .biHeight = 480};
    return chunk("RIFF",
                 "AVI " +
                     chunk("LIST", "hdrl" + chunk("avih", std::string(56, '\0')) +
                                       chunk("LIST", "strl" + chunk("strh", textOf(stream)) +
                                                         chunk("strf", textOf(picture)) + more)) +
                     chunk("LIST", "movi" + chunks));
}

std::string payloads(const std::string& stream) {
    std::string text;
    for (const OwnedFrame& frame : parseText(stream)) {
        const auto& bytes = frame.info.errorFlags ? frame.frame : frame.stream;
        text.append(bytes.begin(), bytes.end());
        text += frame.info.errorFlags ? "! " : " ";
    }
    return text;
}

TEST(AviStream, walksTheChunksOfEveryLayout) {
    const std::string index = chunk("idx1", "00dc" + std::string(12, '\1'));
    const std::string standard = chunk("ix00", "....00dc" + std::string(20, '\1'));
    const std::string frames = chunk("00dc", "one") + chunk("00dc", "") + chunk("00db", "four");
    struct {
        const char* what;
        std::string stream;
        const char* payloads;
    } cases[] = {
        {"a plain file ends with its index", aviOf("MJPG", "", frames) + index + frames,
         "one four "},
        {"another recording behind it",
         aviOf("MJPG", "", frames) + index + aviOf("MJPG", "", frames) + index + frames,
         "one four one four "},
        {"a file that goes on",
         aviOf("MJPG", chunk("indx", "00dc"), frames + standard) + index +
             chunk("RIFF", "AVIX" + chunk("LIST", "movi" + frames)),
         "one four one four "},
        {"a file that was broken off",
         aviOf("MJPG", "", frames) + "00dc" + bytes("09 00 00 00 'x'"), "one four "},
        {"lists and fillers between the frames",
         aviOf("MJPG", "", chunk("LIST", "rec " + frames) + chunk("JUNK", "...") + frames),
         "one four one four "},
        {"a wrong length",
         aviOf("MJPG", "", "00dc" + bytes("02 00 00 00 'abcdef'") + frames) + index,
         "00dc\2@@@abcdef! one four "},
        {"no headers", frames, "one four "},
    };
    for (const auto& c : cases) {
        std::string expected = c.payloads;
        std::ranges::replace(expected, '@', '\0');
        EXPECT_EQ(payloads(c.stream), expected) << c.what;
    }
}

TEST(AviStream, readsHeadersOfPictures) {
    const std::string vop = bytes("00 00 01 B6 10 00"), noPicture = bytes("00 00 01 B2 00 00");
    std::vector<OwnedFrame> frames =
        parseText(aviOf("xvid", "", chunk("00dc", vop) + chunk("00dc", noPicture)));
    ASSERT_EQ(frames.size(), 2u);
    EXPECT_EQ(frames[0].info.frameEncodeType, SP_ENCODE_VIDEO_MPEG4);
    EXPECT_EQ(frames[0].info.frameSubType, SP_FRAME_SUB_TYPE_VIDEO_I_FRAME);
    EXPECT_EQ(frames[0].info.width, 720);
    EXPECT_EQ(frames[0].info.height, 480);
    EXPECT_EQ(frames[0].info.frameRate, 29);
    EXPECT_EQ(frames[1].info.errorFlags, SP_ERROR_FLAGS_DATA_VERIFY);
    // Without a code the first picture tells the codec.
    EXPECT_EQ(parseText(aviOf("\1\2\3\4", "", chunk("00dc", vop))).at(0).info.frameEncodeType,
              SP_ENCODE_VIDEO_MPEG4);
}

TEST(AviStream, readsHeadersWhoseLengthIsDamaged) {
    std::vector<uint8_t> stream = sample("mpeg4_pcm.avi");
    const std::vector<OwnedFrame> frames = parse(stream);
    constexpr size_t kHighByte = 12 + 4 + 3;  // of the first list's size
    for (uint8_t damage : {0x01, 0x40, 0xFF}) {
        stream[kHighByte] = damage;
        EXPECT_TRUE(parse(stream) == frames) << int{damage};
    }
}

// To search all of it again with each block would take for ever.
TEST(AviStream, mayHaveHeadersWithoutAnEnd) {
    const std::string stream =
        "RIFF....AVI LIST" + bytes("FFFFFF7F") + "hdrl" + std::string(21 << 20, '.');
    EXPECT_TRUE(parseInBlocks(SP_STREAM_TYPE_AVI,
                              std::vector<uint8_t>(stream.begin(), stream.end()), {1400})
                    .empty());
}

}  // namespace
