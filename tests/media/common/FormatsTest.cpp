#include <gtest/gtest.h>

#include <string_view>

#include "media/common/Adts.h"
#include "media/common/AvcConfig.h"
#include "media/common/BitReader.h"
#include "media/common/Checks.h"
#include "media/common/NavFormat.h"
#include "media/common/NvpsFormat.h"
#include "media/common/PesTimestamp.h"

namespace {

using namespace Norvale::Media;
using Bytes = std::vector<uint8_t>;

std::span<const uint8_t> text(std::string_view text) {
    return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}

TEST(Checks, GiveTheStandardValues) {
    EXPECT_EQ(crc32(text("123456789")), 0xCBF43926u);
    EXPECT_EQ(crc32(text("The quick brown fox jumps over the lazy dog")), 0x414FA339u);
    EXPECT_EQ(crc32Mpeg(text("123456789")), 0x0376E6E7u);
    EXPECT_EQ(sum32(Bytes{1, 2, 3, 4, 5}), 0x04030206u);
    EXPECT_EQ(sum32(Bytes{1, 0, 0, 0, 0, 0, 2}), 0x00020001u);
    EXPECT_EQ(sum8(Bytes{200, 100}), 44);
    EXPECT_EQ(xor8(Bytes{0x0F, 0xF0}), 0xFF);
    EXPECT_EQ(xor8(Bytes{0x0F}), 0);
    EXPECT_EQ(crc32({}), 0u);
}

TEST(Bytes, AreWrittenAndReadInTheirOrder) {
    uint8_t bytes[8];
    EXPECT_EQ(writeBe24(bytes, 0xFF123456), bytes + 3);
    EXPECT_EQ(Bytes(bytes, bytes + 3), (Bytes{0x12, 0x34, 0x56}));
    EXPECT_EQ(readBe24(bytes), 0x123456u);
    EXPECT_EQ(readLe24(bytes), 0x563412u);
    writeBeDouble(bytes, 25.0);
    EXPECT_EQ(readBe64(bytes), 0x4039000000000000u);
}

TEST(BitReader, ReadsFieldsAndCodes) {
    const Bytes bytes = {0x12, 0x34, 0x56, 0x78, 0x9A, 0xBC};
    BitReader reader(bytes);
    EXPECT_EQ(reader.read(12), 0x123u);
    EXPECT_EQ(reader.read(32), 0x456789ABu);
    EXPECT_EQ(reader.position(), 44u);
    EXPECT_FALSE(reader.atEnd());
    EXPECT_EQ(reader.read(8), 0xC0u) << "bits behind the end are 0";
    EXPECT_TRUE(reader.atEnd());
    reader.skip(uint64_t{1} << 40);
    EXPECT_EQ(reader.read(32), 0u);

    // 1 010 011 00100 00101 and the 17-bit code of 255
    const Bytes codes = {0b10100110, 0b01000010, 0b10000000, 0b01000000, 0b00000000};
    BitReader unsignedCodes(codes), signedCodes(codes);
    for (uint32_t value : {0u, 1u, 2u, 3u, 4u, 255u}) EXPECT_EQ(unsignedCodes.ue(), value);
    EXPECT_EQ(unsignedCodes.position(), 34u);
    for (int32_t value : {0, 1, -1, 2, -2, 128}) EXPECT_EQ(signedCodes.se(), value);

    const Bytes longest = {0, 0, 0, 1, 0xFF, 0xFF, 0xFF, 0xFE}, none = {0, 0, 0, 0, 0x80};
    EXPECT_EQ(BitReader(longest).ue(), 0xFFFFFFFEu);
    BitReader invalid(none);
    EXPECT_EQ(invalid.ue(), 0u);
    EXPECT_EQ(invalid.position(), 32u);
}

TEST(AvcConfig, ReadsWhatItWrites) {
    const Bytes sps = {0x67, 0x64, 0x00, 0x28, 0xAC}, pps = {0x68, 0xEE};
    const Bytes record = makeAvcConfig(sps, pps);
    EXPECT_EQ(record, (Bytes{1, 0x64, 0, 0x28, 0xFF, 0xE1, 0, 5, 0x67, 0x64, 0, 0x28, 0xAC,  //
                             1, 0, 2, 0x68, 0xEE}));

    AvcConfig config = readAvcConfig(record);
    EXPECT_EQ(config.level, 0x28);
    EXPECT_EQ(config.lengthSize, 4);
    ASSERT_EQ(config.sps.size(), 1u);
    ASSERT_EQ(config.pps.size(), 1u);
    EXPECT_TRUE(std::ranges::equal(config.sps[0], sps));
    EXPECT_TRUE(std::ranges::equal(config.pps[0], pps));
    EXPECT_EQ(parameterSets(config),
              (Bytes{0, 0, 0, 1, 0x67, 0x64, 0, 0x28, 0xAC, 0, 0, 0, 1, 0x68, 0xEE}));

    for (size_t size = 0; size < record.size(); ++size) {
        Bytes cut(record.begin(), record.begin() + static_cast<ptrdiff_t>(size));
        AvcConfig partial = readAvcConfig(cut);
        EXPECT_EQ(partial.sps.size(), size >= 13 ? 1u : 0u);
        EXPECT_TRUE(partial.pps.empty());
    }

    // Pictures may refer to any of several sets.
    const Bytes frame = {0, 0,    1, 0x67, 1, 2, 3,    0, 0, 1, 0x68, 4,    0, 0,
                         1, 0x68, 5, 0,    0, 1, 0x68, 4, 0, 0, 1,    0x65, 6};
    const Bytes several = makeAvcConfig(frame);
    EXPECT_EQ(several, (Bytes{1, 1, 2, 3,    0xFF, 0xE1, 0, 4,    0x67, 1, 2, 3,  //
                              2, 0, 2, 0x68, 4,    0,    2, 0x68, 5}));
    EXPECT_EQ(parameterSets(readAvcConfig(several)),
              (Bytes{0, 0, 0, 1, 0x67, 1, 2, 3, 0, 0, 0, 1, 0x68, 4, 0, 0, 0, 1, 0x68, 5}));

    const Bytes empty = makeAvcConfig({}, {});
    EXPECT_EQ(empty, (Bytes{1, 0x4D, 0x40, 0x1E, 0xFF, 0xE0, 0, 0, 0, 0, 0}));
}

TEST(Adts, DescribesAFrame) {
    const uint8_t specific[] = {0x12, 0x10};
    AacConfig config = AacConfig::read(specific);
    EXPECT_EQ(config.objectType, 2);
    EXPECT_EQ(kAacRates[config.rateIndex], 44100u);
    EXPECT_EQ(config.channels, 2);

    uint8_t bytes[AdtsHeader::kSize];
    adtsFor(config, 300).write(bytes);
    EXPECT_EQ(Bytes(bytes, bytes + 7), (Bytes{0xFF, 0xF1, 0x50, 0x80, 0x26, 0x7F, 0xFC}));
    AdtsHeader header = AdtsHeader::read(bytes);
    EXPECT_EQ(header.profile, 1);
    EXPECT_EQ(header.rateIndex, 4);
    EXPECT_EQ(header.channels, 2);
    EXPECT_EQ(header.frameLength, 307);
}

TEST(PesTimestamp, KeepsAll33Bits) {
    uint8_t bytes[kPesTimestampSize];
    writePesTimestamp(bytes, PesTimestampPrefix::PtsAlone, 0);
    EXPECT_EQ(Bytes(bytes, bytes + 5), (Bytes{0x21, 0, 1, 0, 1}));
    for (uint64_t ticks : {uint64_t{60000}, uint64_t{0x1FFFFFFFF}, uint64_t{0x155555555}}) {
        writePesTimestamp(bytes, PesTimestampPrefix::PtsBeforeDts, ticks);
        EXPECT_EQ(bytes[0] >> 4, 3);
        EXPECT_EQ(readPesTimestamp(bytes), ticks);
    }
    writePesTimestamp(bytes, PesTimestampPrefix::Dts, 0x1FFFFFFFF);
    bytes[2] &= 0xFE;
    EXPECT_EQ(readPesTimestamp(bytes), 0x1C0007FFFu);
}

TEST(NavFormat, WalksExtensionRecords) {
    Bytes signature = {0x9C, 0, 0, 0, 3, 0, 0, 0, 1, 2, 3};
    Bytes split(8 + 16 * 6);
    split[0] = 0x99, split[1] = 2, split[2] = 3;
    struct {
        Bytes record;
        size_t length;
    } cases[] = {{{0x80, 2, 240, 135}, 4},
                 {{0x82, 2, 0, 0, 0, 5, 0, 3, 0x81}, 8},
                 {{0x7F, 0, 0, 0}, 4},
                 {signature, 11},
                 {split, 104},
                 {{0xB0, 10, 0, 0, 0, 0, 0, 2, 7, 7}, 10},
                 {{0xB0, 0, 0, 0, 0, 0, 0, 0}, 0},
                 {{0x88, 0, 0, 0}, 0},
                 {{}, 0}};
    for (const auto& c : cases) EXPECT_EQ(Nav::recordLength(c.record), c.length);
    signature.pop_back();
    EXPECT_EQ(Nav::recordLength(signature), 0u);
}

TEST(NavFormat, PacksDatesAndCodes) {
    std::tm date{};
    date.tm_year = 115, date.tm_mon = 10, date.tm_mday = 6;
    date.tm_hour = 23, date.tm_min = 59, date.tm_sec = 58;
    uint32_t packed = Nav::packDate(date);
    EXPECT_EQ(packed, 58u | 59u << 6 | 23u << 12 | 6u << 17 | 11u << 22 | 15u << 26);
    std::tm read = Nav::unpackDate(packed);
    EXPECT_EQ(std::tie(read.tm_year, read.tm_mon, read.tm_mday), std::tuple(115, 10, 6));
    EXPECT_EQ(std::tie(read.tm_hour, read.tm_min, read.tm_sec), std::tuple(23, 59, 58));

    EXPECT_EQ(Nav::sampleRateCode(8000), 2);
    EXPECT_EQ(Nav::sampleRateCode(44000), 8) << "is 44100";
    EXPECT_EQ(Nav::sampleRateCode(96000), 0);
    EXPECT_EQ(Nav::videoCode(4), 8);
    EXPECT_EQ(Nav::videoEncoding(14), 129u);
    EXPECT_EQ(Nav::videoCode(8), 0);

    Nav::FrameHead head{};
    head.tag = Nav::kHeadTag;
    head.check = 77;
    EXPECT_EQ(Nav::headCheck(head), ('N' + 'V' + 'A' + 'V') & 0xFF);
}

TEST(NvpsFormat, ReadsWhatItWrites) {
    uint8_t bytes[Nvps::kDescriptorSize];
    Nvps::VideoDescriptor{8, 1920, 1080, 250, 10, 0x01020304}.write(bytes);
    EXPECT_EQ(Bytes(bytes, bytes + 20),
              (Bytes{'N', 'V', 'E', 'S', 0, 1, 0, 8, 0x17, 0x80, 0x14, 0x38,  //
                     0,   250, 0,   10,  4, 3, 2, 1}));
    auto video = Nvps::VideoDescriptor::read(bytes);
    EXPECT_EQ(std::tuple(video.encoding, video.width, video.height), std::tuple(8, 1920, 1080));

    Nvps::AudioDescriptor{26, 48000, 16, 2, 9}.write(bytes);
    auto audio = Nvps::AudioDescriptor::read(bytes);
    EXPECT_EQ(std::tuple(audio.sampleRate, audio.bitsPerSample, audio.channels, audio.date),
              std::tuple(48000u, 16, 2, 9u));
}

}  // namespace
