#include <gtest/gtest.h>

#include "media/avsplit/detection/ParserCreator.h"
#include "media/avsplit/framework/LogicData.h"
#include "tests/support/Bytes.h"

namespace Norvale::Avsplit {
namespace {

constexpr size_t kWindow = 4096;  // nothing is decided from less

// The type found from some bytes, at the beginning of a window of spaces or at its end.
int detect(std::string text, bool atEnd = false, size_t size = kWindow) {
    std::string padding(size - std::min(size, text.size()), ' ');
    text = atEnd ? padding + text : text + padding;
    CLogicData window;
    window.Init(0);
    window.JoinData(reinterpret_cast<unsigned char*>(text.data()), static_cast<int>(text.size()));
    return CParserCreator().GetAnalyType(&window);
}

std::string times(int n, const std::string& text) {
    std::string all;
    while (n--) all += text;
    return all;
}

TEST(Detection, knowsTheMarksOfTheFormats) {
    std::string riff = bytes("'RIFF' 00000000"), head = bytes("'NVAV' FD 00 00 00 01000000");
    std::string ifv = bytes("11D2D3ABBAA9CF118EE600C00C205365");
    std::string pack = bytes("000001BA 0000000000000000"), map = bytes("000001BC 0010");
    struct {
        const char* what;
        std::string text;
        int type;
    } cases[] = {
        {"AVI", riff + "AVI ", SP_STREAM_TYPE_AVI},
        {"WAV", riff + "WAVE", SP_STREAM_TYPE_WAV},
        {"another RIFF", riff + "CDDA", 0},
        {"ASF", bytes("A1DCAB8C47A9CF118EE400C00C205365"), SP_STREAM_TYPE_ASF},
        {"IFV", ifv, SP_STREAM_TYPE_IFV},
        {"ASF whose header begins with the extension",
         bytes("B503BF5F2EA9CF118EE300C00C205365 2E00000000000000") + ifv +
             bytes("0600 00000000 A1DCAB8C47A9CF118EE400C00C205365"),
         SP_STREAM_TYPE_ASF},
        {"one MP4 box", "moov", 0},
        {"two MP4 boxes", "ftypisommdat", SP_STREAM_TYPE_MP4},
        {"Matroska", bytes("1A45DFA3"), SP_STREAM_TYPE_MKV},
        {"FLV", "FLV\1", SP_STREAM_TYPE_FLV},
        {"TS", times(11, "G" + std::string(187, '.')), SP_STREAM_TYPE_TS},
        {"ten TS packets", times(10, "G" + std::string(187, '.')), 0},
        {"packs behind sound that looks like a frame of 4 GB",
         bytes("00000002") + std::string(28, '\xFF') + times(21, pack), SP_STREAM_TYPE_PS},
        {"five HB blocks", times(5, bytes("000001F2")), 0},
        {"six HB blocks", times(6, bytes("000001F2")), SP_STREAM_TYPE_HB},
        {"five NVPT frames", times(5, "NVPT"), 0},
        {"six NVPT frames", times(6, "NVPT"), SP_STREAM_TYPE_NVPT},
        {"NVPT frames of MPEG-4", times(3, "NVPT" + bytes("000001B6")), 0},
        {"NEW", bytes("000001FD") + std::string(12, '.') + bytes("00000001"), SP_STREAM_TYPE_NEW},
        {"two STAR marks", times(2, "STAR"), 0},
        {"three STAR marks", times(3, "STAR"), SP_STREAM_TYPE_STAR},
        {"two FGGF marks", times(2, "FGGF"), SP_STREAM_TYPE_STAR},
        {"MDVRX", "MDVRX", SP_STREAM_TYPE_MDVRX},
        {"H.264 of such a recorder", "MDVR.", SP_STREAM_TYPE_RAW_H264},
        {"HIK private", "4HKH", SP_STREAM_TYPE_HIK_PRIVATE},
        {"HIK media head", bytes("'IMKH' 00000000 0200 0000"), SP_STREAM_TYPE_HIK_PS},
        {"PS with a map", pack + map + std::string(20, '.'), SP_STREAM_TYPE_PS},
        {"PS of HIK", pack + map + bytes("40 0E 'HK'"), SP_STREAM_TYPE_HIK_PS},
        {"NVPS", pack + map + "NVES" + times(30, pack), SP_STREAM_TYPE_NVPS},
        {"PS without a map", times(21, pack), SP_STREAM_TYPE_PS},
        {"PS with a recorder's mark in a picture",
         pack + bytes("00000002") + std::string(28, '.') + times(21, pack), SP_STREAM_TYPE_PS},
        {"PS whose pictures tell no length", pack + bytes("000001E0 0000") + map + "NVES......",
         SP_STREAM_TYPE_NVPS},
        {"VOB", pack + bytes("000001E0 0010 80 00 00 000001B3"), SP_STREAM_TYPE_VOB},
        {"VOB whose first packet has only begun", pack + bytes("000001E0 FFFF 80 00 00 000001B3"),
         SP_STREAM_TYPE_VOB},
        {"RM", bytes("'.RMF' 00000012 0000") + "........" + bytes("'PROP' 00000032 0000"),
         SP_STREAM_TYPE_RM},
        {"a word that begins RM chunks", bytes("'DATA' 00000000"), 0},
        {"HuangHe", bytes("0000010E 24000000") + std::string(40, '.') + bytes("0000010B"),
         SP_STREAM_TYPE_HUANGHE},
        {"LangChi, whose first head holds another start code",
         bytes("000001B3 0700000005000000 00000000 0100 0000 00010000 00000000") + "LAUNCHDIGITAL",
         SP_STREAM_TYPE_LANGCHI},
        {"H.264 with temporal layers, joined between its parameter sets",
         times(12, bytes("0000010E 80802F 00000001 01 9A")) + bytes("00000001 6742 00000001 68CE") +
             times(5, bytes("0000010E 80802F 00000001 01 9A")),
         SP_STREAM_TYPE_RAW_H264},
        {"MPEG-2 joined between the slices of a picture",
         bytes("00000107 00000108 00000109") +
             times(7, bytes("00000100 00 000001B5 80 00000101 00000102")),
         0},
        {"six DALI frames", times(6, bytes("55AAAA55")), SP_STREAM_TYPE_DALI},
        {"an NVAV head with a wrong sum", head + std::string(12, '\0'), 0},
        {"spaces", "", 0},
    };
    for (const auto& [what, text, type] : cases) EXPECT_EQ(detect(text), type) << what;
}

// Streams of very large pictures: few start codes, and much data in which any mark may stand.
TEST(Detection, knowsRawStreamsBeforeTheirFirstPictureEnds) {
    const std::string data = times(9, "moovNVPTJVS.STAR" + bytes("57130000 90000902 00000002")) +
                             std::string(1 << 20, '.');
    struct {
        std::string opening;
        int type;
    } cases[] = {
        {bytes("00000001 0910 00000001 6742 00000001 68CE 00000001 0605 00000001 65"),
         SP_STREAM_TYPE_RAW_H264},
        {bytes("000001 4001 000001 4201 000001 4401 000001 2601"), SP_STREAM_TYPE_RAW_H265},
        {bytes("000001B3 1600 000001B5 14 000001B8 00 00000100 00 00000101"),
         SP_STREAM_TYPE_RAW_MPEG2},
        {bytes("000001B0 01 000001B5 09 00000100 00000120 00 000001B6 10"), SP_STREAM_TYPE_MPEG4},
        {bytes("2E 00000001 6742 00000001 68CE 00000001 65"), SP_STREAM_TYPE_MP4},  // no opening
    };
    for (const auto& [opening, type] : cases)
        EXPECT_EQ(detect(opening + data, false, data.size()), type) << type;
}

TEST(Detection, knowsRawStreamsOfFewPicturesAtTheirEnd) {
    std::string text = bytes("00000001 6742 00000001 68CE 00000001 65") + std::string(kWindow, '.');
    CLogicData window;
    window.JoinData(reinterpret_cast<unsigned char*>(text.data()), static_cast<int>(text.size()));
    CParserCreator creator;
    EXPECT_EQ(creator.GetAnalyType(&window), 0);
    window.JoinSaved();
    EXPECT_EQ(creator.GetAnalyType(&window), SP_STREAM_TYPE_RAW_H264);
}

TEST(Detection, waitsForThePacketsBehindTheFirstOfTS) {
    const std::string sets = bytes("000001 4001 000001 4201 000001 4401 000001 2601");
    const std::string filler(187, '.');
    EXPECT_EQ(detect(sets, true), SP_STREAM_TYPE_RAW_H265);
    EXPECT_EQ(detect(times(2, "G" + filler) + "G" + sets, true), 0);
}

TEST(Detection, takesFileMarksOnlyAtTheBeginning) {
    for (std::string mark : {bytes("1A45DFA3"), std::string("FLV\1"), std::string("4HKH")})
        EXPECT_EQ(detect("." + mark), 0) << mark;
}

TEST(Detection, countsOnOverTheWindows) {
    CParserCreator creator;
    std::string text = std::string(kWindow - 2, ' ') + "mo";
    for (int type : {0, static_cast<int>(SP_STREAM_TYPE_MP4)}) {
        CLogicData window;
        window.Init(0);
        auto join = [&](std::string& block) {
            window.JoinData(reinterpret_cast<unsigned char*>(block.data()),
                            static_cast<int>(block.size()));
            return creator.GetAnalyType(&window);
        };
        std::string rest = "ov" + std::string(kWindow, ' ');
        EXPECT_EQ(join(text), 0);
        EXPECT_EQ(join(rest), type);  // a mark across two windows, and its second appearance
    }
}

TEST(Detection, waitsForAWholeWindow) {
    EXPECT_EQ(detect("FLV\1", false, kWindow - 1), 0);
    EXPECT_EQ(detect("FLV\1", false, kWindow), SP_STREAM_TYPE_FLV);
}

// No test may read behind the window, wherever a mark stands.
TEST(Detection, staysInsideTheWindow) {
    for (const Marker& marker : markers()) {
        for (unsigned char fill : {0x00, 0x01, 0xFF}) {
            std::string mark(4 + 64, static_cast<char>(fill));
            for (int i = 0; i < 4; ++i)
                mark[static_cast<size_t>(i)] = static_cast<char>(marker.id >> (24 - 8 * i));
            for (size_t size = 4; size < mark.size(); ++size) detect(mark.substr(0, size), true);
        }
    }
    for (size_t size = 4; size < 20; ++size)
        detect((bytes("000001BA 000001BC FFFF 000001E0 FFFF")).substr(0, size), true);
}

}  // namespace
}  // namespace Norvale::Avsplit
