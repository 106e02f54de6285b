#include <gtest/gtest.h>

#include "tests/media/avsplit/vendors/RecordingTable.h"

namespace {

class Recorders : public testing::TestWithParam<Recording> {};
INSTANTIATE_TEST_SUITE_P(Formats, Recorders, testing::ValuesIn(kRecordings),
                         [](const auto& info) { return std::string(info.param.name); });

TEST_P(Recorders, giveTheirFrames) {
    const auto& [name, type, stream, expected] = GetParam();
    const std::vector<OwnedFrame> frames = parseInBlocks(type, spanOf(stream), {stream.size()});
    EXPECT_EQ(tellAll(frames), expected);
    for (const OwnedFrame& frame : frames) {
        const bool isInner = type == SP_STREAM_TYPE_STAR;  // of another format
        EXPECT_TRUE(isInner || frame.info.streamType == type);
    }
    if (type == SP_STREAM_TYPE_LVFF) return;  // it has a test of its own
    EXPECT_EQ(differencesByCut(type, spanOf(stream), 7), "");
}

TEST_P(Recorders, forgetCutFramesWhenCleared) {
    const auto& [name, type, stream, expected] = GetParam();
    for (size_t part = 1; part < stream.size(); part += 5)
        ASSERT_TRUE(beginsAnewWhenCleared(type, spanOf(stream), part)) << part;
}

// Its numbers also count how often a frame had to wait; all else doesn't depend on the cuts.
TEST(Lvff, countsItsAttempts) {
    const std::string stream = lvff(kKey) + lvff(kOther) + lvff(kOther);
    EXPECT_EQ(tellAll(parseInBlocks(SP_STREAM_TYPE_LVFF, spanOf(stream), {stream.size()})),
              "I2 176x288@15 #1 t5 key\n"
              "P2 176x288@15 #2 t5 other\n"
              "P2 176x288@15 #3 t5 other\n");
    const size_t inSecond = lvff(kKey).size() + 20;
    EXPECT_EQ(tellAll(parseInBlocks(SP_STREAM_TYPE_LVFF, spanOf(stream), {inSecond, 1000})),
              "I2 176x288@15 #1 t5 key\n"
              "P2 176x288@15 #3 t5 other\n"
              "P2 176x288@15 #4 t5 other\n");
}

TEST(RecorderFrames, endAtTheNextWhereTheirLengthIsWrong) {
    constexpr int kTooLong = 0x13FFFFF, kNegative = -1000;
    struct {
        int type;
        std::string (*frame)(int kind, const std::string& payload, int lengthError);
        std::string damaged;  // how the frame in the middle is told
    } formats[] = {
        {SP_STREAM_TYPE_DALI, dali, std::to_string(kOther.size()) + " of "},
        {SP_STREAM_TYPE_HENGYI, hengYi, "0 of "},
    };
    for (const auto& [type, frame, damaged] : formats) {
        for (int error : {10, -3, kTooLong, kNegative}) {
            const std::string wrong = frame(1, kOther, error);
            const std::string stream = frame(1, kKey, 0) + wrong + frame(1, kOther, 0);
            const std::vector<OwnedFrame> frames =
                parseInBlocks(type, spanOf(stream), {stream.size()});
            ASSERT_EQ(frames.size(), 3u) << type << ' ' << error;
            EXPECT_NE(tell(frames[0]).find("#1 t1000 key\n"), std::string::npos);
            const std::string told = damaged + std::to_string(wrong.size()) + " error 2";
            EXPECT_NE(tell(frames[1]).find(told), std::string::npos) << tell(frames[1]);
            EXPECT_EQ(frames[1].frame, std::vector<uint8_t>(wrong.begin(), wrong.end()));
            EXPECT_NE(tell(frames[2]).find("#3 t1000 other\n"), std::string::npos);
        }
    }
}

// A frame whose head says how long it is comes at once, and never in part.
TEST(RecorderFrames, comeAtOnceAndNeverInPart) {
    const std::string first = dali(1, kKey), cut = dali(1, kOther).substr(0, 30);
    std::string stream = first + cut;
    void* parser = SP_CreateAvsplitEx(SP_STREAM_TYPE_DALI, 0);
    SP_FRAME_INFO frame;
    auto* data = reinterpret_cast<unsigned char*>(stream.data());
    SP_ParseData(parser, data, static_cast<int>(first.size()));
    EXPECT_EQ(SP_GetOneFrame(parser, &frame), SP_SUCCESS);
    SP_ParseData(parser, data + first.size(), static_cast<int>(cut.size()));
    SP_FlushBuffer(parser);
    EXPECT_EQ(SP_GetOneFrame(parser, &frame), SP_ERROR_LIST_EMPTY);
    SP_Destroy(parser);
}

}  // namespace
