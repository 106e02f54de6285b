#include <gtest/gtest.h>

#include "media/common/Bytes.h"
#include "tests/media/avsplit/streams/ContainerPackets.h"
#include "tests/support/Bytes.h"
#include "tests/support/media/Samples.h"

namespace {

std::vector<OwnedFrame> parse(std::span<const uint8_t> stream) {
    EXPECT_EQ(differencesByCut(SP_STREAM_TYPE_RM, stream, 1), "");
    return parseInBlocks(SP_STREAM_TYPE_RM, stream, {stream.size()});
}

TEST(RealMediaStream, hasTheFramesThatFfmpegHasWritten) {
    const std::string path = samplePath("rv10_ac3.rm");
    const std::vector<OwnedFrame> frames = parse(sample("rv10_ac3.rm"));
    // ffmpeg puts a table of the picture's pieces in front of it, and turns the sound's bytes.
    expectPackets(frames, SP_FRAME_TYPE_VIDEO, path, Compare::kTimesAndBytes, 9);
    expectPackets(frames, SP_FRAME_TYPE_AUDIO, path, Compare::kTimes);
    for (const OwnedFrame& frame : frames) {
        const SP_FRAME_INFO& info = frame.info;
        if (info.frameType == SP_FRAME_TYPE_VIDEO) {
            EXPECT_EQ(info.frameEncodeType, SP_ENCODE_VIDEO_RV10);
            EXPECT_EQ(info.width, 320);
            EXPECT_EQ(info.height, 240);
            EXPECT_EQ(info.frameRate, 25);
        } else {
            EXPECT_EQ(info.frameEncodeType, SP_ENCODE_AUDIO_AC3);
            EXPECT_EQ(info.samplesPerSec, 44100);
            EXPECT_EQ(info.bitsPerSample, 16);
            EXPECT_EQ(info.channels, 1);
        }
    }
}

std::string be16(size_t value) {
    return {static_cast<char>(value >> 8), static_cast<char>(value)};
}
std::string be32(size_t value) {
    return be16(value >> 16) + be16(value & 0xFFFF);
}

std::string mediaProperties(const std::string& mimeType, const std::string& description) {
    const std::string body = bytes("00 00") + std::string(30, '\0') + "\4name" +
                             static_cast<char>(mimeType.size()) + mimeType +
                             be32(description.size()) + description;
    return "MDPR" + be32(8 + body.size()) + body;
}

std::string packet(int stream, const std::string& payload, bool isKey = false) {
    return bytes("00 00") + be16(12 + payload.size()) + be16(static_cast<size_t>(stream)) +
           be32(70000) + '\0' + (isKey ? '\2' : '\0') + payload;
}

const std::string kDataHead = "DATA" + std::string(14, '\0');

std::vector<OwnedFrame> parsePackets(const std::string& packets, const std::string& headers = "") {
    const std::string stream = ".RMF" + bytes("00 00 00 0A 00 01") + headers + kDataHead + packets;
    return parse({reinterpret_cast<const uint8_t*>(stream.data()), stream.size()});
}

TEST(RealMediaStream, joinsThePiecesOfPictures) {
    // Both numbers of a piece's head: the picture's size, short or long, and one that doesn't
    // matter.
    const std::string size9 = "40 09 40 00 01", long9 = "00 00 00 09 00 00 00 00 01";
    struct {
        const char* what;
        std::string packets;
        std::vector<std::string> pictures;  // "!" behind a damaged one
    } cases[] = {
        {"three pieces",
         packet(0, bytes("00 01" + size9 + "'abc'")) + packet(0, bytes("00 02" + long9 + "'def'")) +
             packet(0, bytes("80 03" + size9 + "'ghi'")),
         {"abcdefghi"}},
        {"a whole picture", packet(0, bytes("40 00 'abc'")), {"abc"}},
        {"one of several", packet(0, bytes("C0" + size9 + "'abcdefghi'")), {"abcdefghi"}},
        {"several in a packet",
         packet(0,
                bytes("C0" + size9 + "'abcdefghi' C0 40 02 40 00 02 'jk' C0 40 01 40 00 03 'l'")),
         {"abcdefghi", "jk", "l"}},
        {"a lost piece", packet(0, bytes("80 03" + size9 + "'ghi'")), {"ghi!"}},
        {"more than was told",
         packet(0, bytes("80 01" + size9 + "'abcdefghijkl'")),
         {"abcdefghijkl!"}},
        {"a cut head", packet(0, bytes("80 01 40")) + packet(0, bytes("40 00 'a'")), {"a"}},
        {"other streams and versions", packet(7, "abc") + bytes("00 01 00 0E") + "0123456789", {}},
    };
    for (const auto& c : cases) {
        std::vector<std::string> pictures;
        for (const OwnedFrame& frame : parsePackets(c.packets)) {
            if (frame.stream.empty()) continue;
            pictures.emplace_back(frame.stream.begin(), frame.stream.end());
            if (frame.info.errorFlags) pictures.back() += '!';
        }
        EXPECT_EQ(pictures, c.pictures) << c.what;
    }
}

TEST(RealMediaStream, readsSoundDescriptions) {
    auto describe = [](int version, size_t format, size_t code, size_t extra) {
        std::string text = ".ra\xFD" + be16(static_cast<size_t>(version)) + std::string(100, '\0');
        text.replace(format, 8, be16(22050) + be16(0) + be16(16) + be16(2));
        text.replace(code, 4, "raac");
        text.replace(extra, 7, be32(3) + "xyz");
        return parsePackets(packet(1, "sound", true),
                            mediaProperties("audio/x-pn-realaudio", text));
    };
    for (const std::vector<OwnedFrame>& frames :
         {describe(4, 48, 62, 69), describe(5, 54, 66, 74)}) {
        ASSERT_EQ(frames.size(), 1u);
        const SP_FRAME_INFO& info = frames[0].info;
        EXPECT_EQ(info.frameEncodeType, SP_ENCODE_AUDIO_AAC);
        EXPECT_EQ(info.samplesPerSec, 22050);
        EXPECT_EQ(info.bitsPerSample, 16);
        EXPECT_EQ(info.channels, 2);
        EXPECT_EQ(info.extDataLen, 3u);
        EXPECT_EQ(info.timeStamp, 70000);
    }
    const SP_FRAME_INFO old = describe(3, 48, 62, 69).at(0).info;
    EXPECT_EQ(old.samplesPerSec, 8000);
    EXPECT_EQ(old.channels, 1);
    EXPECT_EQ(old.frameEncodeType, 0);
}

TEST(RealMediaStream, findsItsPacketsAgain) {
    const std::string one = packet(1, "one"), two = packet(1, "two"), three = packet(1, "three");
    const std::string headers = ".RMF" + bytes("00 00 00 0A 00 01") + kDataHead;
    auto soundOf = [](const std::vector<OwnedFrame>& frames) {
        std::string text;
        for (const OwnedFrame& frame : frames)
            text.append(frame.stream.begin(), frame.stream.end());
        return text;
    };
    std::string damaged = one + two + three + one;
    damaged[one.size() + 3] += 4;  // the second packet's size
    EXPECT_EQ(soundOf(parsePackets(one + "\1\2\3 damage " + two + three)), "onetwothree");
    EXPECT_EQ(soundOf(parsePackets(damaged)).substr(0, 3), "one");
    EXPECT_EQ(soundOf(parsePackets(damaged + two + three)).substr(10), "onetwothree");

    std::string begin = headers + one, later = two.substr(5) + three + one;  // a jump
    void* parser = SP_CreateAvsplitEx(SP_STREAM_TYPE_RM, 0);
    std::vector<OwnedFrame> frames;
    for (std::string* part : {&begin, &later}) {
        SP_ClearBuffer(parser);
        SP_ParseData(parser, reinterpret_cast<unsigned char*>(part->data()),
                     static_cast<int>(part->size()));
        for (SP_FRAME_INFO frame; SP_GetOneFrame(parser, &frame) == SP_SUCCESS;)
            frames.push_back(own(frame));
    }
    SP_Destroy(parser);
    EXPECT_EQ(soundOf(frames), "onethreeone");
}

}  // namespace
