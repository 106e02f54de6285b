#include <gtest/gtest.h>

#include <ctime>

#include "media/common/Bytes.h"
#include "tests/media/avsplit/files/IndexedFrames.h"
#include "tests/support/Bytes.h"
#include "tests/support/TempFolder.h"
#include "tests/support/media/Samples.h"

namespace {

std::vector<OwnedFrame> parse(int streamType, const std::string& text) {
    const std::span<const uint8_t> stream(reinterpret_cast<const uint8_t*>(text.data()),
                                          text.size());
    EXPECT_EQ(differencesByCut(streamType, stream, 1), "");
    return parseInBlocks(streamType, stream, {stream.size()});
}

std::string textOf(const std::vector<uint8_t>& bytes) {
    return {bytes.begin(), bytes.end()};
}

std::string le16(size_t value) {
    return {static_cast<char>(value), static_cast<char>(value >> 8)};
}
std::string le32(size_t value) {
    return le16(value) + le16(value >> 16);
}

std::string sound(const std::string& samples, bool isLong = false) {
    return bytes("00 00 01 F0 0E 02") + le16(samples.size()) + std::string(isLong ? 8 : 0, '\0') +
           samples;
}

void expectSoundFrame(const OwnedFrame& frame, const std::string& samples, int number) {
    EXPECT_EQ(textOf(frame.stream), samples);
    EXPECT_EQ(frame.info.frameType, SP_FRAME_TYPE_AUDIO);
    EXPECT_EQ(frame.info.frameEncodeType, SP_ENCODE_AUDIO_G711A);
    EXPECT_EQ(frame.info.samplesPerSec, 8000);
    EXPECT_EQ(frame.info.frameSeq, number);
    EXPECT_EQ(frame.info.errorFlags, 0);
}

// ---- NVPT ----

std::string nvpt(const std::string& picture) {
    return "NVPT" + le32(picture.size()) + picture;
}

TEST(NvptStream, hasPicturesAndSound) {
    SourceStream video = makeVideo({.codec = "mpeg4", .count = 20, .keyInterval = 5});
    std::string stream = "junk";
    for (const auto& frame : video.frames)
        stream += nvpt({reinterpret_cast<char*>(frame.frame_pointer), frame.frame_size}) +
                  sound(std::to_string(frame.frame_time));
    const std::vector<OwnedFrame> frames = parse(SP_STREAM_TYPE_NVPT, stream);
    expectPictures(frames, video, Stamp::kAny);
    ASSERT_EQ(frames.size(), 40u);
    expectSoundFrame(frames[3], std::to_string(video.frames[1].frame_time), 2);
    EXPECT_EQ(parseInBlocks(0, {reinterpret_cast<uint8_t*>(stream.data()), stream.size()}, {5000}),
              frames);
}

TEST(NvptStream, readsWhatTheRecorderPutsIntoTheVideo) {
    // A group's time, 5:06:07, and 15 pictures a second in the user data.
    const std::string vop = "00 00 01 B6 10 00";
    const OwnedFrame frame =
        parse(SP_STREAM_TYPE_NVPT,
              nvpt(bytes("00 00 01 B3 28 C1 C0 00 00 01 B2 00 00 00 00 00 00 0F" + vop)))
            .at(0);
    EXPECT_EQ(frame.info.width, 352);
    EXPECT_EQ(frame.info.height, 288);
    EXPECT_EQ(frame.info.frameRate, 15);
    EXPECT_EQ(frame.info.frameTime.nHour, 5);
    EXPECT_EQ(frame.info.frameTime.nMinute, 6);
    EXPECT_EQ(frame.info.frameTime.nSecond, 7);
}

TEST(NvptStream, passesOverWrongLengths) {
    const std::string good = nvpt(bytes("00 00 01 B6 50 00"));
    for (const char* length : {"FE FF FF FF", "00 00 00 7F", "02 00 00 00"}) {
        const std::vector<OwnedFrame> frames =
            parse(SP_STREAM_TYPE_NVPT, "NVPT" + bytes(length) + "abcdefgh" + good);
        ASSERT_EQ(frames.size(), 2u) << length;
        EXPECT_EQ(frames[0].info.errorFlags, SP_ERROR_FLAGS_LENGTH);
        EXPECT_EQ(frames[0].info.frameLen, 16);
        EXPECT_EQ(frames[1].info.errorFlags, 0);
    }
}

// ---- NEW ----

std::string date(unsigned year) {  // the second of March, 4:05:06
    return le32(6 | 5 << 6 | 4 << 12 | 2 << 17 | 3 << 22 | (year - 2000) << 26);
}

struct KeyHead {
    int id = 0xFD, flags = 0, rate = 25, width = 88, height = 72;
    unsigned year = 2019;
};

std::string keyFrame(const KeyHead& head, const std::string& body) {
    std::string text = bytes("00 00 01");
    for (int value : {head.id, head.flags, head.rate, head.width, head.height})
        text += static_cast<char>(value);
    return text + date(head.year) + le32(body.size()) + body;
}
std::string shortFrame(char id, const std::string& body) {
    return bytes("00 00 01") + id + le32(body.size()) + body;
}

const std::string kSlice = bytes("00 00 00 01 65 88 84"), kMpeg4 = bytes("00 00 01 B6 10 00 00");

TEST(NewStream, readsBothHeads) {
    struct {
        KeyHead head;
        int encodeType, deinterlace, year;
    } cases[] = {
        {{}, SP_ENCODE_VIDEO_NV_H264, SP_DEINTERLACE_PAIR, 2019},
        {{.width = 80}, SP_ENCODE_VIDEO_NV_H264, SP_DEINTERLACE_NONE, 2019},
        {{.flags = 2}, SP_ENCODE_VIDEO_NV_H264, SP_DEINTERLACE_SINGLE, 2019},
        {{.rate = 25 | 1 << 5}, SP_ENCODE_VIDEO_NV_H264, SP_DEINTERLACE_SINGLE, 2019},
        {{.id = 0xFB, .year = 2030}, SP_ENCODE_VIDEO_MPEG4, SP_DEINTERLACE_PAIR, 2014},
        {{.id = 0xFC, .year = 2051}, SP_ENCODE_VIDEO_NV_H264, SP_DEINTERLACE_PAIR, 2009},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.year);
        const std::string& body = c.head.id == 0xFB ? kMpeg4 : kSlice;
        const std::vector<OwnedFrame> frames =
            parse(SP_STREAM_TYPE_NEW, keyFrame(c.head, body) + shortFrame('\xFC', body));
        ASSERT_EQ(frames.size(), 2u);
        for (const OwnedFrame& frame : frames) {
            EXPECT_EQ(textOf(frame.stream), body);
            EXPECT_EQ(frame.info.frameSubType, &frame - frames.data());
            EXPECT_EQ(frame.info.frameSeq, &frame - frames.data() + 1);
            EXPECT_EQ(frame.info.frameEncodeType, c.encodeType);
            EXPECT_EQ(frame.info.deinterlace, c.deinterlace);
            EXPECT_EQ(frame.info.width, c.head.width * 8);
            EXPECT_EQ(frame.info.height, 576);
            EXPECT_EQ(frame.info.frameRate, 25);
        }
        const SP_TIME& time = frames[0].info.frameTime;
        EXPECT_EQ(time.nYear, c.year);
        EXPECT_EQ(time.nMonth, 3);
        EXPECT_EQ(time.nSecond, 6);
        std::tm moment{};
        const time_t stamp = frames[0].info.timeStamp;
        localtime_r(&stamp, &moment);
        EXPECT_EQ(moment.tm_year + 1900, c.year);
        EXPECT_EQ(moment.tm_hour, 4);
    }
}

TEST(NewStream, hasSoundAndDataBetweenThePictures) {
    const std::string data = bytes("00 00 01 F1 05") + std::string(11, 'h') + "data";
    const std::string stream = keyFrame({}, kSlice) + sound("abc") + data + sound("de") +
                               shortFrame('\xFC', kSlice) + data;
    const std::vector<OwnedFrame> frames = parse(SP_STREAM_TYPE_NEW, stream);
    ASSERT_EQ(frames.size(), 6u);
    expectSoundFrame(frames[1], "abc", 1);
    expectSoundFrame(frames[3], "de", 2);
    for (size_t i : {2, 5}) {
        EXPECT_EQ(frames[i].info.frameType, SP_FRAME_TYPE_DATA);
        EXPECT_EQ(textOf(frames[i].stream), "data");
        EXPECT_EQ(frames[i].info.frameSeq, i == 2 ? 1 : 2);
    }
}

TEST(NewStream, leavesOutWhatCannotBe) {
    const std::string good = keyFrame({}, kSlice);
    std::string tooLong = good, noHeight = keyFrame({.height = 0}, kSlice);
    tooLong[14] = 0x30;  // 3 MiB
    const std::vector<OwnedFrame> frames = parse(SP_STREAM_TYPE_NEW, noHeight + tooLong + good);
    ASSERT_EQ(frames.size(), 2u);
    EXPECT_EQ(frames[0].info.errorFlags, SP_ERROR_FLAGS_LENGTH);
    EXPECT_EQ(frames[1].info.errorFlags, 0);
}

// ---- HB ----

std::string hb(uint32_t sequence, const std::string& data, int rate = 15) {
    return bytes("00 00 01 F2 00") + static_cast<char>(rate << 3) + le16(20 << 3 | 15 << 9) +
           std::string(4, '\0') + le32(sequence) + data;
}

// A stream of MPEG-4 in blocks, the last one filled up; leaves out one if asked.
std::string hbStream(const std::vector<uint8_t>& video, size_t lost = SIZE_MAX) {
    std::string stream, all = textOf(video);
    all.resize((all.size() + 1023) / 1024 * 1024);
    for (size_t i = 0; i * 1024 < all.size(); ++i) {
        if (i == lost) continue;
        stream += hb(static_cast<uint32_t>(i + 7), all.substr(i * 1024, 1024));
        if (i % 20 == 1) stream += sound(std::to_string(i), true);
    }
    return stream;
}

TEST(HbStream, joinsItsBlocks) {
    SourceStream video = makeVideo({.codec = "mpeg4", .rate = 15, .count = 30, .keyInterval = 5});
    const std::vector<OwnedFrame> frames = parse(SP_STREAM_TYPE_HB, hbStream(video.bytes));
    std::vector<OwnedFrame> pictures, sounds;
    for (const OwnedFrame& frame : frames)
        (frame.info.frameType == SP_FRAME_TYPE_VIDEO ? pictures : sounds).push_back(frame);
    pictures.back().info.streamLen =
        static_cast<int>(video.frames.back().frame_size);  // was filled up
    expectPictures(pictures, video, Stamp::kAny);
    ASSERT_GT(sounds.size(), 2u);
    expectSoundFrame(sounds[1], "21", 2);
}

TEST(HbStream, goesOnWithAKeyFrameBehindAGap) {
    SourceStream video = makeVideo({.codec = "mpeg4", .count = 30, .keyInterval = 10});
    const size_t keyStart =
        static_cast<size_t>(video.frames[10].frame_pointer - video.bytes.data());
    const std::vector<OwnedFrame> frames =
        parse(SP_STREAM_TYPE_HB, hbStream(video.bytes, keyStart / 1024 - 5));
    bool wasLost = false;
    size_t next = 0;
    for (const OwnedFrame& frame : frames) {
        if (frame.info.frameType != SP_FRAME_TYPE_VIDEO) continue;
        auto isFrame = [&](const auto& source) {
            return source.frame_size == frame.stream.size() &&
                   std::equal(frame.stream.begin(), frame.stream.end(), source.frame_pointer);
        };
        if (next < 30 && !isFrame(video.frames[next]) && !wasLost) {
            wasLost = true;
            next = 10;
        }
        if (next == 29) break;  // was filled up
        ASSERT_TRUE(isFrame(video.frames[next++]));
    }
    EXPECT_TRUE(wasLost);
    EXPECT_EQ(next, 29u);
}

// ---- Recordings that begin with sound ----

TEST(NvOldStream, findsOutTheFormOfItsBlocks) {
    for (bool isLong : {false, true}) {
        std::string stream = ".";
        for (const char* samples : {"abc", "defgh", "i"}) stream += sound(samples, isLong);
        const std::vector<OwnedFrame> frames = parse(SP_STREAM_TYPE_AUDIO, stream);
        ASSERT_EQ(frames.size(), 3u);
        expectSoundFrame(frames[0], "abc", 1);
        expectSoundFrame(frames[1], "defgh", 2);
        expectSoundFrame(frames[2], "i", 3);
        EXPECT_EQ(frames[0].info.streamType, isLong ? SP_STREAM_TYPE_HB : SP_STREAM_TYPE_NEW);
    }
}

TEST(NvOldStream, handsOverAtTheFirstPicture) {
    std::string stream;
    for (int i = 0; i < 20; ++i) stream += sound(std::string(200, 's'));
    const size_t soundSize = stream.size();
    for (int i = 0; i < 50; ++i)
        stream += keyFrame({}, kSlice + std::string(100, 'x')) + sound("abc");
    const std::vector<OwnedFrame> frames = parse(SP_STREAM_TYPE_AUDIO, stream);
    ASSERT_EQ(frames.size(), 120u);
    EXPECT_EQ(frames[20].info.width, 704);
    expectSoundFrame(frames[21], "abc", 21);

    TempFolder folder;
    IndexedFrames file(SP_STREAM_TYPE_AUDIO, folder.write("old", stream));
    EXPECT_EQ(file.readAll(), frames);
    EXPECT_EQ(file.index[19].frameOffset, static_cast<int64_t>(soundSize / 20 * 19));
    EXPECT_EQ(file.index[19].streamOffset, file.index[19].frameOffset + 8);

    // Without a format behind the identifier it remains a recording of sound.
    stream.resize(soundSize);
    stream += bytes("00 00 01 B6") + sound("abc");
    EXPECT_EQ(parse(SP_STREAM_TYPE_AUDIO, stream).size(), 21u);
}

TEST(NvOldStream, indexesNoNumberedBlocks) {
    std::string stream;
    for (int i = 0; i < 20; ++i) stream += sound(std::string(200, 's'), true);
    TempFolder folder;
    EXPECT_TRUE(IndexedFrames(SP_STREAM_TYPE_AUDIO, folder.write("old", stream)).frames.empty());
}

}  // namespace
