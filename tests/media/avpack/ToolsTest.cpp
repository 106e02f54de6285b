#include <gtest/gtest.h>

#include "media/avpack/tools/Bytes.h"
#include "media/avpack/tools/Clock.h"
#include "media/avpack/tools/EnumMap.h"
#include "platform/component/ComponentTypes.h"
#include "tests/support/Bytes.h"

namespace Norvale::Avpack {
namespace {

using namespace Component;

TEST(Tools, WritesCompactIntegers) {
    struct {
        uint32_t value;
        const char* bytes;
    } cases[] = {
        {100, "64"},
        {127, "7F"},
        {200, "81 48"},
        {16383, "FF 7F"},
        {16384, "81 80 00"},
        {0x1FFFFF, "FF FF 7F"},
        {0x200000, "81 80 80 00"},
        {0xF0000001, "80 80 80 01"},
    };
    for (const auto& c : cases) {
        uint8_t out[4];
        std::string written(reinterpret_cast<char*>(out),
                            static_cast<size_t>(writeCompactInt(out, c.value) - out));
        EXPECT_EQ(written, bytes(c.bytes)) << c.value;
    }
}

TEST(Tools, PacksLocalTime) {
    std::tm date{};
    date.tm_year = 115, date.tm_mon = 5, date.tm_mday = 1, date.tm_hour = 12, date.tm_isdst = -1;
    EXPECT_EQ(get_current_nav_time(mktime(&date)), 15u << 26 | 6 << 22 | 1 << 17 | 12 << 12);
    EXPECT_GE(get_current_nav_time(0) >> 26, 24u);
}

TEST(Tools, MapsComponentDescriptions) {
    EXPECT_EQ(ConvertFrameType('V'), 1u);
    EXPECT_EQ(ConvertFrameType('X'), 3u);
    EXPECT_EQ(ConvertFrameType('B'), 0u);
    EXPECT_EQ(ConvertFrameSubType(frameSubtypeJpegFrame), 8u);
    EXPECT_EQ(ConvertFrameSubType(frameSubtypeSFrame), 9u);
    EXPECT_EQ(ConvertDataSubType(frameSubtypeGpsData), 10u);
    EXPECT_EQ(ConvertDataSubType(frameSubtypeEventData), 9u);

    // Value by value; 0 for those that the C interface has no number for.
    const uint32_t encodings[] = {0,  1,  2,  3,  11, 12, 9,  35, 0,  0,  0,  0,  0,  129, 0,
                                  0,  0,  0,  0,  0,  0,  7,  8,  9,  10, 11, 12, 13, 14,  15,
                                  16, 22, 25, 26, 27, 28, 29, 30, 31, 32, 33, 34, 0};
    for (int type = 0; type < 43; ++type)
        EXPECT_EQ(ConvertEncodeType(type), encodings[type]) << type;
    EXPECT_EQ(ConvertEncodeType(int64_t{1} << 32 | 1), 0u);

    EXPECT_EQ(get_codec_id(SG_ENCODE_AUDIO_AMR), 0x4201);
    EXPECT_EQ(get_codec_id(SG_ENCODE_AUDIO_AAC), 0);
    EXPECT_EQ(get_codec_id(1000), 0);
}

}  // namespace
}  // namespace Norvale::Avpack
