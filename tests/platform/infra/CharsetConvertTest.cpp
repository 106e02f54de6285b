#include "platform/infra/CharsetConvert.h"

#include <gtest/gtest.h>
#include <iconv.h>

#include <string>
#include <vector>

namespace {

using namespace Norvale::Utils;
using Bytes = std::vector<unsigned char>;
using Units = std::vector<unsigned short>;

// Every pair of the code page, both ways, against the system's own conversion.
TEST(CharsetConvert, HoldsAllOfCodePage936) {
    iconv_t system = iconv_open("UTF-16LE", "CP936");
    ASSERT_NE(system, reinterpret_cast<iconv_t>(-1));
    int known = 0;
    for (unsigned lead = 0x81; lead < 0xFF; ++lead) {
        for (unsigned trail = 1; trail < 0x100; ++trail) {
            unsigned char pair[] = {static_cast<unsigned char>(lead),
                                    static_cast<unsigned char>(trail)};
            unsigned short expected = 0, unit = 9;
            char *in = reinterpret_cast<char*>(pair), *out = reinterpret_cast<char*>(&expected);
            size_t inLeft = 2, outLeft = 2;
            iconv(system, nullptr, nullptr, nullptr, nullptr);
            if (iconv(system, &in, &inLeft, &out, &outLeft) != 0) expected = 0;
            ASSERT_EQ(char2uni(pair, 2, &unit), expected ? 2 : -1) << lead << " " << trail;
            ASSERT_EQ(unit, expected);
            if (!expected) continue;
            ++known;
            unsigned char back[2];
            ASSERT_EQ(uni2char(unit, back, 2), unit > 0xFF ? 2 : 1);
            ASSERT_TRUE(unit <= 0xFF || (back[0] == lead && back[1] == trail));
        }
    }
    iconv_close(system);
    EXPECT_EQ(known, 21791);

    int writable = 0;
    unsigned char out[2];
    for (int unit = 0x100; unit < 0x10000; ++unit)
        writable += uni2char(static_cast<unsigned short>(unit), out, 2) == 2;
    EXPECT_EQ(writable, 22151) << "with the characters that only have a similar one";
}

TEST(CharsetConvert, SingleCharactersOfCodePage936) {
    struct {
        unsigned short unit;
        int room, result;
        Bytes bytes;
    } cases[] = {{0xE9, 2, 1, {0xE9}},         {0, 2, -1, {}},
                 {0x4E00, 2, 2, {0xD2, 0xBB}}, {0x4E00, 1, -1, {}},
                 {0x100, 2, 2, {0xA8, 0xA1}},  {0x3192, 2, 2, {0xD2, 0xBB}},
                 {0xE000, 2, -1, {}}};
    for (const auto& c : cases) {
        unsigned char out[2];
        ASSERT_EQ(uni2char(c.unit, out, c.room), c.result) << c.unit;
        EXPECT_TRUE(std::equal(c.bytes.begin(), c.bytes.end(), out));
    }
    unsigned short unit = 0;
    unsigned char euro[] = {0x80}, cutPair[] = {0xB0};
    EXPECT_EQ(char2uni(euro, 1, &unit), 1);
    EXPECT_EQ(unit, 0x20AC);
    EXPECT_EQ(char2uni(cutPair, 1, &unit), 1);
    EXPECT_EQ(unit, 0xB0);
}

TEST(CharsetConvert, ReadsUtf8) {
    struct {
        std::string text;
        int room;
        Units units;
    } cases[] = {
        {"A\xC3\xA9\xE4\xB8\xAD", 99, {'A', 0xE9, 0x4E2D}},
        {"\xC0\x80x", 99, {'x'}},            // overlong
        {"\xF0\x9F\x98\x80", 99, {0xF600}},  // only the low 16 bits are kept
        {"\xE4\xB8", 99, {}},                // cut
        {"\xE4\xB8\xAD!", 2, {}},            // cut by the room
        {"\xE4\xB8\xAD!", 3, {0x4E2D}},
        {"\xFFz", 99, {'z'}},
    };
    for (const auto& c : cases) {
        Units units(c.text.size());
        int count = utf8_mbstowcs(units.data(),
                                  reinterpret_cast<const unsigned char*>(c.text.c_str()), c.room);
        units.resize(static_cast<size_t>(count));
        EXPECT_EQ(units, c.units) << c.text;
    }
}

TEST(CharsetConvert, WritesUtf8WithinItsRoom) {
    const unsigned short text[] = {0x41, 0x4E2D, 0x42, 0xE9, 0};
    struct {
        int room;
        std::string bytes;
    } cases[] = {{99,
                  "A\xE4\xB8\xAD"
                  "B\xC3\xA9"},
                 {3, "AB"},
                 {4, "A\xE4\xB8\xAD"},
                 {0, ""}};
    for (const auto& c : cases) {
        std::string out(c.bytes.size(), '\0');
        ASSERT_EQ(utf8_wcstombs(reinterpret_cast<unsigned char*>(out.data()), text, c.room),
                  static_cast<int>(c.bytes.size()));
        EXPECT_EQ(out, c.bytes);
    }
}

TEST(CharsetConvert, FirstCharacterOfAText) {
    struct {
        std::string text;
        unsigned short unit;
        int length;
    } cases[] = {{"x", 'x', 1},
                 {"\xC3\xA9x", 0xE9, 2},
                 {"\xE4\xB8\xAD", 0x4E2D, 3},
                 {"\xE4"
                  "A",
                  0x4000, 3},
                 {"\x80", 0, 0},
                 {"\xF0\x9F\x98\x80", 0, 0},
                 {"\xE4\xB8", 0, 3},
                 {"", 0, 0}};
    for (const auto& c : cases) {
        int length = -1;
        EXPECT_EQ(GetUnicodeFromUtf8(c.text.c_str(), &length), c.unit) << c.text;
        EXPECT_EQ(length, c.length) << c.text;
    }
}

TEST(CharsetConvert, TextsBetweenUtf8AndCodePage936) {
    const std::string utf8 = "\xE4\xB8\xAD\xE6\x96\x87 ok", chinese = "\xD6\xD0\xCE\xC4 ok";
    char out[16];
    EXPECT_EQ(utf8TGb2312(utf8.c_str(), out, 99, sizeof out), 5);
    EXPECT_EQ(out, chinese);
    EXPECT_EQ(utf8TGb2312(utf8.c_str(), out, 99, 4), 1) << "room for one pair and the end";
    EXPECT_STREQ(out, "\xD6\xD0");
    unsigned char back[16];
    EXPECT_EQ(Gb2312TUtf8(chinese.c_str(), back, sizeof back), 9);
    EXPECT_EQ(reinterpret_cast<char*>(back), utf8);
    EXPECT_EQ(Gb2312TUtf8(chinese.c_str(), back, 3), 3);

    // FE FE has no character; 81 cannot begin a pair with a blank.
    unsigned short units[8];
    ASSERT_EQ(Gb2312ToUni("a\xFE\xFE"
                          "b\x81 c\xD6",
                          units, 8),
              7);
    EXPECT_EQ(Units(units, units + 8), (Units{'a', 0, 'b', 0, ' ', 'c', 0xD6, 0}));
}

TEST(CharsetConvert, CodePage1252ToUtf8) {
    unsigned char text[] = {0x41, 0x80, 0x42}, undefined[] = {0x41, 0x81, 0x42};
    unsigned char out[8] = {};
    EXPECT_EQ(cp1252_to_utf8(out, 4, text, 3), 5);
    EXPECT_EQ(out[0], 0);
    EXPECT_EQ(cp1252_to_utf8(out, 5, text, 3), 0);
    EXPECT_STREQ(reinterpret_cast<char*>(out),
                 "A\xE2\x82\xAC"
                 "B");
    EXPECT_EQ(cp1252_to_utf8(out, 3, undefined, 3), 0);
    EXPECT_EQ(Bytes(out, out + 3), (Bytes{0x41, 0, 0}));
    EXPECT_EQ(cp1252_to_utf8(out, 8, text, 0), -1);
}

}  // namespace
