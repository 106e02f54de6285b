#include <gtest/gtest.h>

#include "media/avsplit/es/FLV1ESParser.h"
#include "media/avsplit/es/H264ESParser.h"
#include "media/avsplit/es/H265ESParser.h"
#include "media/avsplit/es/MPEG2ESParser.h"
#include "media/avsplit/es/MPEG4ESParser.h"
#include "media/avsplit/es/SvacESParser.h"
#include "tests/media/avsplit/AnyCut.h"
#include "tests/media/avsplit/Bits.h"
#include "tests/support/Bytes.h"
#include "tests/support/media/Samples.h"

namespace Norvale::Avsplit {
namespace {

const unsigned char* raw(const std::string& text) {
    return reinterpret_cast<const unsigned char*>(text.data());
}

template <class Parser>
int parse(Parser&& parser, const std::string& text, SP_FRAME_INFO& frame) {
    return parser.Parse(raw(text), static_cast<unsigned>(text.size()), frame);
}

TEST(EsParsers, tellTheCodecByTheFirstStartCodeThatSays) {
    struct {
        const char* bytes;
        SP_ES_TYPE type;
    } cases[] = {{"000001B6 00", SP_ES_MPEG4},
                 {"00000001 67", SP_ES_H264},
                 {"00000001 40 01", SP_ES_H265},
                 {"000001B3", SP_ES_MPEG2},
                 {"000001FF 000001B8", SP_ES_MPEG2},
                 {"0102030405", SP_ES_UNKOWN},
                 {"000001", SP_ES_UNKOWN}};
    for (const auto& [text, type] : cases) {
        std::string stream = bytes(text);
        EXPECT_EQ(CESParser::GetESType(raw(stream), static_cast<unsigned>(stream.size())), type)
            << text;
    }
    EXPECT_EQ(CESParser::GetESType(nullptr, 9), SP_ES_UNKOWN);
}

TEST(H264EsParser, readsWholeFrames) {
    std::vector<uint8_t> stream = sample("large.h264");
    std::vector<OwnedFrame> frames =
        parseInBlocks(SP_STREAM_TYPE_RAW_H264, stream, {stream.size()});
    CH264ESParser parser, fresh;
    for (size_t i : {0, 1}) {
        const std::vector<uint8_t>& bytes = frames[i].frame;
        auto size = static_cast<unsigned>(bytes.size());
        SP_FRAME_INFO frame{};
        EXPECT_EQ(parser.Parse(bytes.data(), size, frame), 0);
        EXPECT_EQ(frame.frameSubType, static_cast<int>(i));
        EXPECT_EQ(frame.width, 1920);
        EXPECT_EQ(frame.height, 1080);  // cropped, unlike the raw stream's
        EXPECT_EQ(frame.frameRate, 30);
        EXPECT_EQ(frame.pictrueStructure, 3);
        EXPECT_EQ(parser.GetFrameSubType(bytes.data(), size), static_cast<int>(i));
        EXPECT_TRUE(parser.IsFullFrame(bytes.data(), size));
    }
    SP_FRAME_INFO frame{};
    const std::vector<uint8_t>& second = frames[1].frame;
    EXPECT_EQ(fresh.Parse(second.data(), static_cast<unsigned>(second.size()), frame), -7);
    EXPECT_EQ(frame.frameSubType, -1);
    EXPECT_EQ(frame.frameRate, 25);
}

TEST(H264EsParser, readsSliceKindsAndStructures) {
    CH264ESParser parser;
    // first_mb 0, slice_type 7 and 8
    EXPECT_EQ(parser.GetFrameSubType(raw(bytes("000001 65 88 80")), 6), 0);
    EXPECT_EQ(parser.GetFrameSubType(raw(bytes("000001 65 84 80")), 6), -1);
    EXPECT_EQ(parser.GetFrameSubType(raw(bytes("000001 67 88 80")), 6), -1);
    // Until a sequence set says otherwise, slices may be fields: 0, P, set 0, frame_num 4 bits.
    h264Slice slice;
    std::string field = bytes("000001 41") + bits({{1, 1}, {1, 1}, {1, 1}, {3, 4}, {3, 2}});
    parser.ParseSlice(raw(field), 12, slice);
    EXPECT_EQ(slice.picture_structure, 2u);
    EXPECT_EQ(slice.frame_num, 3u);
    EXPECT_EQ(slice.frame_type, 1u);
    EXPECT_EQ(parser.GetPicStructure(raw(field), 12), 2);
    EXPECT_EQ(parser.GetPicStructure(raw(field), 3), 0);
}

TEST(Mpeg2EsParser, readsHeadersUpToTheFirstSlice) {
    const std::string sequence = bytes("000001B3 780438 13 FFFFE000"), slice = bytes("00000101");
    const std::string larger = bytes("000001B5 1482 8001 00000000");  // 4096 pixels more
    const std::string picture = bytes("00000100 0000 0000"), kind = "000001B5 8";
    struct {
        const char* what;
        std::string text;
        int result, width, rate, subType;
    } cases[] = {
        {"a P picture", sequence + picture + bytes("000001B5 811FF3") + slice, 0, 1920, 25, 1},
        {"an I picture", sequence + picture + bytes("000001B5 8FFFF3") + slice, 0, 1920, 25, 0},
        {"a B picture", sequence + picture + bytes("000001B5 811113") + slice, 0, 1920, 25, 2},
        {"a large picture", sequence + larger + slice, 0, 1920 + 4096, 25, 9},
        {"rate code 13", bytes("000001B3 780438 1D") + slice, -3, 0, 0, 9},
        {"no aspect ratio", bytes("000001B3 780438 03") + slice, -2, 0, 0, 9},
        {"no width", bytes("000001B3 000438 13") + slice, -1, 0, 0, 9},
        {"an extension without its picture", sequence + bytes("000001B5 811FF3"), -4, 1920, 25, 9},
        {"no slice", sequence, -1, 1920, 25, 9},
    };
    for (const auto& [what, text, result, width, rate, subType] : cases) {
        SP_FRAME_INFO frame{};
        frame.frameSubType = 9;
        EXPECT_EQ(parse(CMPEG2ESParser(), text, frame), result) << what;
        EXPECT_EQ(frame.width, width) << what;
        EXPECT_EQ(frame.frameRate, rate) << what;
        EXPECT_EQ(frame.frameSubType, subType) << what;
    }
    CMPEG2ESParser parser;
    auto subType = [&](const std::string& text) {
        return parser.GetFrameSubType(raw(text), static_cast<unsigned>(text.size()));
    };
    EXPECT_EQ(subType(cases[0].text), 1);
    EXPECT_EQ(subType(sequence + slice), 256);
}

TEST(Mpeg4EsParser, readsTheLayerHeader) {
    auto layer = [](unsigned resolution, bool fixed, unsigned increment, int incrementBits) {
        return bytes("000001B0 F5 000001B5 09 00000100 00000120") +
               bits({{0, 1},
                     {1, 8},
                     {0, 1},
                     {1, 4},
                     {0, 1},
                     {0, 2},
                     {1, 1},
                     {resolution, 16},
                     {1, 1},
                     {fixed, 1},
                     {increment, incrementBits},
                     {1, 1},
                     {704, 13},
                     {1, 1},
                     {576, 13}});
    };
    struct {
        std::string text;
        int rate;
    } cases[] = {{layer(25, true, 1, 5), 25},
                 {layer(30000, true, 2000, 15), 15},
                 {layer(30, true, 0, 5), 25},
                 {layer(30, false, 0, 0), 25}};
    for (const auto& [text, rate] : cases) {
        SP_FRAME_INFO frame{};
        EXPECT_EQ(parse(CMPEG4ESParser(), text, frame), 0);
        EXPECT_EQ(frame.width, 704);
        EXPECT_EQ(frame.height, 576);
        EXPECT_EQ(frame.frameRate, rate);
    }
    SP_FRAME_INFO frame{};
    EXPECT_EQ(parse(CMPEG4ESParser(), bytes("000001B6 80"), frame), -1);
    EXPECT_EQ(CMPEG4ESParser().GetFrameSubType(raw(bytes("000001B6 80")), 5), 2);
}

TEST(Mpeg4EsParser, readsRatesOfOldRecorders) {
    struct {
        const char* bytes;
        int rate;
        bool isHBE;
    } cases[] = {{"00C888 00 0C 80 00 40", 25, false},  // 25 / 1
                 {"00C888 00 0C 80 00 00", 25, false},  // an increment of 0
                 {"0086 000064 0000000000", 25, false},
                 {"0086 0000A0 0000000000", 25, false},  // 40 is above 30
                 {"00C80880 0C 80 0000000000", 25, false},
                 {"00CA 000000 78 0000000000", 15, true},
                 {"01CA 000000 78 0000000000", 0, false}};
    for (const auto& [text, rate, isHBE] : cases) {
        SP_FRAME_INFO frame{};
        bool found = false;
        std::string behind = bytes(text) + std::string(11, '\0');
        CMPEG4ESParser::ParseBlock20(raw(behind), frame, found);
        EXPECT_EQ(frame.frameRate, rate) << text;
        EXPECT_EQ(found, isHBE) << text;
    }
}

TEST(SvacEsParser, readsSizeAndKind) {
    // A sequence header of 120 x 68 macroblocks (ue: 119, 67), then a key picture.
    std::string stream = bytes("000001 1C") +
                         bits({{0, 16}, {1, 1}, {0, 2}, {1, 1}, {1, 1}, {120, 13}, {68, 13}}) +
                         bytes("000001 08 00");
    SP_FRAME_INFO frame{};
    EXPECT_EQ(parse(CSvacESParser(), stream, frame), 0);
    EXPECT_EQ(frame.width, 1920);
    EXPECT_EQ(frame.height, 1080);
    EXPECT_EQ(frame.frameSubType, 0);
    EXPECT_EQ(frame.frameRate, 25);
    EXPECT_EQ(parse(CSvacESParser(), bytes("000001 04 FFFF"), frame), 0);
    EXPECT_EQ(frame.frameSubType, 1);
    EXPECT_EQ(frame.width, 1920);  // a picture alone says nothing of its size
}

TEST(Flv1EsParser, readsThePictureHeader) {
    struct {
        std::string text;
        int width, height, kind;
    } cases[] = {
        {bits({{1, 17}, {0, 5}, {0, 8}, {0, 3}, {160, 8}, {90, 8}, {2, 2}}), 160, 90, 2},
        {bits({{1, 17}, {0, 5}, {0, 8}, {1, 3}, {640, 16}, {360, 16}, {1, 2}}), 640, 360, 1},
        {bits({{1, 17}, {0, 5}, {0, 8}, {5, 3}, {0, 2}}), 320, 240, 0}};
    for (const auto& [text, width, height, kind] : cases) {
        CFLV1ESParser parser;
        SP_FRAME_INFO frame{};
        parse(parser, text, frame);
        EXPECT_EQ(frame.width, width);
        EXPECT_EQ(frame.height, height);
        EXPECT_EQ(frame.frameSubType, kind);
        EXPECT_EQ(parser.GetFrameSubType(nullptr, 0), kind);
        EXPECT_TRUE(parser.IsFullFrame(raw(text), 8));
    }
}

}  // namespace
}  // namespace Norvale::Avsplit
