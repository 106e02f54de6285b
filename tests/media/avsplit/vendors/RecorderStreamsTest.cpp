#include <gtest/gtest.h>

#include "tests/media/avsplit/vendors/Recordings.h"

namespace {

std::string dali(int type, const std::string& payload, int lengthError = 0) {
    return bytes("55AAAA55") + be(0, 4) + be(25, 4) + '\0' + static_cast<char>(type) +
           bytes("0000") + be(1000, 4) + be(payload.size() + static_cast<size_t>(lengthError), 4) +
           payload;
}

std::string dvr(const std::string& id, const std::string& payload) {
    return bytes(id) + le(payload.size(), 4) + gap(8) + payload;
}

std::string h3c(int encodeType, bool isLast, const std::string& payload) {
    return bytes("57130000") + gap(8) + (isLast ? '\x81' : '\x01') + gap(4) +
           static_cast<char>(encodeType) + le(payload.size(), 2) + gap(4) + payload;
}

std::string hengYiFile() {
    return bytes("000001C6") + le(1000, 4) + gap(2) + le(12, 2) + le(11025, 2) + '.' + le(352, 2) +
           le(288, 2);
}
std::string hengYi(int type, const std::string& payload, int lengthError = 0) {
    return bytes("000001C7") + static_cast<char>(type) + le(99, 4) + gap(5) +
           le(payload.size() + 4 + static_cast<size_t>(lengthError), 4) + le(1000, 4) + payload;
}

std::string huangHe(const std::string& id, int number, const std::string& payload) {
    return bytes(id) + le(payload.size() + 32, 4) + le(static_cast<unsigned>(number), 4) +
           gap(4 + 6) + le(640, 2) + le(480, 2) + gap(2) + le(30, 2) + gap(6) + le(777, 4) +
           gap(4) + payload;
}

std::string langChi(int number, const std::string& videoHead, const std::string& payload) {
    return bytes("000001B3") + le(0x5'0000'0007, 8) + gap(4) +
           le(static_cast<unsigned>(number), 2) + gap(2) + le(payload.size(), 4) + gap(4) +
           videoHead + payload;
}
std::string langChiVideoHead(const std::string& codec) {
    return "LAUNCHDIGITAL" + gap(7) + codec + gap(4) + le(720, 2) + le(480, 2) + gap(28);
}

std::string lvff(const std::string& payload) {
    return "00dc" + le(payload.size() + 8, 4) + le(5, 4) + gap(2) + le(15, 2) + payload;
}

std::string mdvrxKey(const std::string& codec, const std::string& payload) {
    return "00dc" + codec + gap(160) + payload;
}
std::string mdvrxOther(const std::string& payload) {
    return "01dc" + gap(60) + payload;
}

std::string pu8000(int type, const std::string& payload, int secondId = 1) {
    return le(1, 4) + le(static_cast<unsigned>(secondId), 4) + le(40, 4) + gap(4) +
           le(payload.size(), 4) + '.' + static_cast<char>(type) + gap(2) + payload;
}

std::string sanli(int type, const std::string& payload) {
    return bytes("000D5354") + le(payload.size(), 4) + le(9, 4) + gap(3) + static_cast<char>(type) +
           le(60, 4) + gap(12) + payload;
}

std::string tdwy(int number, const std::string& payload) {
    return bytes("00000002") + gap(8) + le(static_cast<unsigned>(number), 4) + le(70, 4) +
           le(payload.size(), 4) + gap(8) + payload;
}

std::string zwsj(const std::string& payload) {
    return "JVS." + gap(4) + payload;
}

struct Recording {
    const char* name;
    int type;
    std::string stream;
    std::string frames;
};

const Recording kRecordings[] = {
    {"Dali", SP_STREAM_TYPE_DALI, gap(9) + dali(1, kKey) + dali(0, "text") + dali(1, kOther),
     "I2 176x288@25 #1 t1000 key\n"
     "unit #0 t0 4 of 28 error 2\n"
     "P2 176x288@25 #2 t1000 other\n"},
    {"Dvr", SP_STREAM_TYPE_DVR, dvr("10000902", kMpeg4Key) + dvr("90000902", kMpeg4Other),
     "I1 704x576@25 #1 t0 key\n"
     "P1 704x576@25 #2 t0 other\n"},
    {"H3c", SP_STREAM_TYPE_H3C,
     h3c(6, false, kKey.substr(0, 9)) + h3c(6, false, kKey.substr(9, 9)) +
         h3c(6, false, kKey.substr(18, 1)) + h3c(6, true, kKey.substr(19)) + h3c(0, false, kSound) +
         h3c(3, true, "text") + h3c(0, true, kSound),
     "I2 176x288@25 #1 t0 key\n"
     "sound0 8000/16/1 #1 t0 sound\n"
     "sound0 8000/16/1 #2 t0 sound\n"},
    {"HengYi", SP_STREAM_TYPE_HENGYI,
     gap(3) + hengYiFile() + hengYi(1, kKey) + hengYi(8, kSound) + hengYi(7, "text") +
         hengYi(2, kOther),
     "I2 176x288@12 #1 t1000 key\n"
     "sound0 11025/16/1 #1 t1000 sound\n"
     "unit #0 t0 0 of 26 error 2\n"
     "P2 176x288@12 #2 t1000 other\n"},
    {"HengYiWithoutFileHead", SP_STREAM_TYPE_HENGYI, hengYi(8, kSound) + hengYi(1, kKey),
     "sound0 0/16/1 #1 t1000 sound\n"
     "I2 176x288@25 #1 t1000 key\n"},
    {"HuangHe", SP_STREAM_TYPE_HUANGHE,
     huangHe("0000010E", 70, kKey) + huangHe("0000010B", 71, kOther),
     "I2 176x288@25 #70 t777 key\n"
     "P2 176x288@25 #71 t777 other\n"},
    {"LangChi", SP_STREAM_TYPE_LANGCHI,
     langChi(5, langChiVideoHead("H264"), kKey) + langChi(6, "", kOther),
     "I2 720x480@25 #5 t7 key\n"
     "P2 720x480@25 #6 t7 other\n"},
    {"LangChiMpeg4", SP_STREAM_TYPE_LANGCHI, langChi(5, langChiVideoHead("MPG4"), kMpeg4Key),
     "I1 720x480@25 #5 t7 key\n"},
    {"Mdvrx", SP_STREAM_TYPE_MDVRX,
     mdvrxKey("H264", kKey) + mdvrxOther(kOther) + "03wb" + kSound + mdvrxOther(kOther),
     "I2 176x288@25 #1 t0 key\n"
     "P2 176x288@25 #2 t0 other\n"
     "P2 176x288@25 #3 t0 other\n"},
    {"Pu8000", SP_STREAM_TYPE_PU8000,
     pu8000(5, kKey) + pu8000(0, kSound) + pu8000(5, "damaged", 2) + pu8000(23, kOther) +
         pu8000(77, "text"),
     "I2 176x288@25 #1 t40 key\n"
     "sound0 0/0/0 #0 t40 sound\n"
     "unit #0 t0 0 of 8 error 2\n"
     "P2 176x288@25 #2 t40 other\n"
     "unit #0 t40 4 of 28\n"},
    {"Sanli", SP_STREAM_TYPE_SANLI, sanli(1, kKey) + sanli(0, "text") + sanli(1, kOther),
     "I2 176x288@25 #1 t60 key\n"
     "unit #0 t0 4 of 36 error 2\n"
     "P2 176x288@25 #2 t60 other\n"},
    {"Tdwy", SP_STREAM_TYPE_TDWY,
     tdwy(8, kKey) + bytes("0001A000") + kSound + bytes("00011600") + gap(44) + tdwy(9, kOther),
     "I2 176x288@25 #8 t70 key\n"
     "sound0 0/0/0 #0 t0 sound\n"
     "unit #0 t0 44 of 48\n"
     "P2 176x288@25 #9 t70 other\n"},
    {"Zwsj", SP_STREAM_TYPE_ZWSJ, zwsj(kKey) + zwsj(gap(5) + "SKIP") + zwsj(kOther),
     "I2 176x288@25 #1 t0 key\n"
     "unit #0 t0 0 of 17 error 2\n"
     "P2 176x288@25 #2 t0 other\n"},
    {"Ifv", SP_STREAM_TYPE_IFV, kKey + kOther,
     "I4 176x288@25 #1 t0 key\n"
     "P4 176x288@25 #2 t0 other\n"},
};

class Recorders : public testing::TestWithParam<Recording> {};
INSTANTIATE_TEST_SUITE_P(Formats, Recorders, testing::ValuesIn(kRecordings),
                         [](const auto& info) { return std::string(info.param.name); });

TEST_P(Recorders, giveTheirFrames) {
    const auto& [name, type, stream, expected] = GetParam();
    const std::vector<OwnedFrame> frames = parseInBlocks(type, spanOf(stream), {stream.size()});
    EXPECT_EQ(tellAll(frames), expected);
    for (const OwnedFrame& frame : frames) EXPECT_EQ(frame.info.streamType, type);
    EXPECT_EQ(differencesByCut(type, spanOf(stream), 7), "");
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
