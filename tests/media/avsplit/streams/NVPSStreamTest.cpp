#include <gtest/gtest.h>

#include <future>

#include "media/common/NavFormat.h"
#include "media/common/NvpsFormat.h"
#include "tests/media/avsplit/streams/ContainerFrames.h"
#include "tests/media/avsplit/streams/Packs.h"
#include "tests/support/TempFolder.h"

namespace {

std::vector<OwnedFrame> parse(const std::vector<uint8_t>& stream) {
    EXPECT_EQ(differencesByCut(SP_STREAM_TYPE_NVPS, stream, 1), "");
    return parseInBlocks(SP_STREAM_TYPE_NVPS, stream, {stream.size()});
}

TEST(NvpsStream, givesBackWhatThePackagerWasGiven) {
    const SourceStream sound = makeAudio({.codec = "mp2", .sampleRate = 16000});
    for (const char* codec : {"h264", "mpeg4"}) {
        SCOPED_TRACE(codec);
        const SourceStream video = makeVideo({.codec = codec});
        const std::vector<uint8_t> stream = packed("nvps", interleave({&video, &sound}));
        const std::vector<OwnedFrame> frames = parse(stream);
        expectPictures(frames, video);
        expectSound(frames, sound);
        EXPECT_TRUE(parseInBlocks(SP_STREAM_TYPE_UNKNOWN, stream, {stream.size()}) == frames);
    }
}

TEST(NvpsStream, readsFramesBackWithoutTheirPackets) {
    const SourceStream video = makeVideo({.width = 640, .height = 480, .count = 10});
    const std::vector<uint8_t> stream = packed("nvps", video.frames);
    TempFolder folder;
    const std::string path = folder.write("a.ps", {stream.begin(), stream.end()});
    std::promise<void> indexed;
    auto onIndex = [](void*, SP_FRAME_INFO* frame, SP_INDEX_INFO*, int, void* user) {
        if (!frame) static_cast<std::promise<void>*>(user)->set_value();
        return 0;
    };
    void* parser = SP_CreateFileParser(path.c_str(), onIndex, &indexed);
    ASSERT_NE(parser, nullptr);
    indexed.get_future().wait();
    for (int i = 0; i < 10; ++i) {
        SP_INDEX_INFO index;
        SP_FRAME_INFO frame;
        ASSERT_EQ(SP_GetOneIndex(parser, i, &index, nullptr), SP_SUCCESS);
        ASSERT_EQ(SP_GetFrameByIndex(parser, &index, &frame), SP_SUCCESS);
        const auto& expected = video.frames[static_cast<size_t>(i)];
        EXPECT_EQ(
            std::string(frame.streamPointer, frame.streamPointer + frame.streamLen),
            std::string(expected.frame_pointer, expected.frame_pointer + expected.frame_size));
        EXPECT_EQ(frame.framePointer, frame.streamPointer);
        EXPECT_EQ(frame.frameLen, frame.streamLen);
    }
    SP_Destroy(parser);
}

// A map that gives the video this date and rate.
std::string videoMap(std::tm date, int rateValue, int rateDenominator) {
    using namespace Norvale::Media;
    uint8_t descriptor[Nvps::kDescriptorSize];
    Nvps::VideoDescriptor{8,
                          1920,
                          1080,
                          static_cast<uint16_t>(rateValue),
                          static_cast<uint16_t>(rateDenominator),
                          Nav::packDate(date)}
        .write(descriptor);
    return programMap({{0x1B, 0xE0, {descriptor, descriptor + sizeof descriptor}}});
}

TEST(NvpsStream, movesTheDateOnWithThePictures) {
    struct {
        int year, day, month;  // 40 ms after the end of 28 February
    } cases[] = {{2023, 1, 3}, {2024, 29, 2}};
    for (const auto& [year, day, month] : cases) {
        const std::tm lastSecond{59, 59, 23, 28, 1, year - 1900, 0, 0, 0, 0, nullptr};
        const int64_t begin = (int64_t{1} << 33) - 90'000;  // the clock runs over
        std::string stream = kPack + videoMap(lastSecond, 25000, 1000) + pes(0xE0, begin, "key");
        for (int i = 1; i <= 25; ++i)
            stream += kPack + pes(0xE0, (begin + 3600 * i) % (int64_t{1} << 33), "other");
        stream += kPack + videoMap(lastSecond, 25, 0) + pes(0xE0, 3600, "key");
        const std::vector<OwnedFrame> frames = parse(toStream(stream));
        ASSERT_EQ(frames.size(), 27u);

        EXPECT_EQ(frames[0].info.frameSubType, SP_FRAME_SUB_TYPE_VIDEO_I_FRAME);
        EXPECT_EQ(frames[0].info.frameTime.nMilliSecond, 0);
        EXPECT_EQ(frames[1].info.frameSubType, SP_FRAME_SUB_TYPE_VIDEO_P_FRAME);
        EXPECT_EQ(frames[24].info.frameTime.nMilliSecond, 960);
        const SP_TIME next = frames[25].info.frameTime;
        EXPECT_EQ(next.nDay, day);
        EXPECT_EQ(next.nMonth, month);
        EXPECT_EQ(next.nHour + next.nMinute + next.nSecond + next.nMilliSecond, 0);
        EXPECT_EQ(frames[26].info.frameTime.nSecond, 59);
        for (const OwnedFrame& frame : frames) {
            EXPECT_EQ(frame.info.frameEncodeType, SP_ENCODE_VIDEO_NV_H264);
            EXPECT_EQ(frame.info.width, 1920);
            EXPECT_EQ(frame.info.frameRate, 25);
        }
    }
}

}  // namespace
