#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "media/avsplit/tools/Aes.h"
#include "media/avsplit/tools/Convert.h"
#include "media/avsplit/tools/Math.h"

namespace Norvale::Avsplit {
namespace {

using Bytes = std::vector<unsigned char>;

Bytes count(unsigned n, unsigned step = 1) {
    Bytes bytes(n);
    for (unsigned i = 0; i < n; ++i) bytes[i] = static_cast<unsigned char>(i * step);
    return bytes;
}

// Both ways to compute it: the processor's instructions and the tables.
class Aes : public testing::TestWithParam<bool> {
  protected:
    void SetUp() override { CSPAes::s_useInstructions = GetParam() && m_available; }
    void TearDown() override { CSPAes::s_useInstructions = m_available; }
    const bool m_available = CSPAes::s_useInstructions;
};
INSTANTIATE_TEST_SUITE_P(Both, Aes, testing::Bool());

TEST_P(Aes, givesTheStandardsExamples) {
    struct {
        unsigned keyLength;
        Bytes cipher;
    } examples[] = {
        {16,
         {0x69, 0xC4, 0xE0, 0xD8, 0x6A, 0x7B, 0x04, 0x30, 0xD8, 0xCD, 0xB7, 0x80, 0x70, 0xB4, 0xC5,
          0x5A}},
        {24,
         {0xDD, 0xA9, 0x7C, 0xA4, 0x86, 0x4C, 0xDF, 0xE0, 0x6E, 0xAF, 0x70, 0xA0, 0xEC, 0x0D, 0x71,
          0x91}},
        {32,
         {0x8E, 0xA2, 0xB7, 0xCA, 0x51, 0x67, 0x45, 0xBF, 0xEA, 0xFC, 0x49, 0x90, 0x4B, 0x49, 0x60,
          0x89}},
    };
    for (const auto& [keyLength, cipher] : examples) {
        CSPAes aes;
        ASSERT_TRUE(aes.SetKey(count(keyLength).data(), keyLength));
        Bytes bytes = count(16, 0x11);
        unsigned length = 16;
        ASSERT_TRUE(aes.Encrypt(bytes.data(), 16, bytes.data(), length));
        EXPECT_EQ(bytes, cipher) << keyLength;
        ASSERT_TRUE(aes.Decrypt(bytes.data(), 16, bytes.data(), length));
        EXPECT_EQ(bytes, count(16, 0x11)) << keyLength;
    }
}

TEST_P(Aes, leavesWhatFillsNoBlock) {
    CSPAes aes;
    Bytes in = count(40), out(40, 0xEE);
    unsigned length = 40;
    EXPECT_FALSE(aes.Encrypt(in.data(), 40, out.data(), length));  // no key
    ASSERT_TRUE(aes.SetKey(in.data(), 16));
    ASSERT_TRUE(aes.Encrypt(in.data(), 40, out.data(), length));
    EXPECT_EQ(length, 32u);
    EXPECT_EQ(Bytes(out.begin() + 32, out.end()), Bytes(8, 0xEE));

    length = 31;  // no room for the two blocks
    EXPECT_FALSE(aes.Encrypt(in.data(), 40, out.data(), length));
    length = 40;
    EXPECT_FALSE(aes.Encrypt(in.data(), 15, out.data(), length));
    EXPECT_TRUE(aes.Decrypt(in.data(), 15, out.data(), length));
    EXPECT_EQ(length, 0u);
    EXPECT_FALSE(aes.SetKey(in.data(), 20));
    EXPECT_FALSE(aes.HaveKey());
}

TEST(Convert, datesKeepTheirFields) {
    setenv("TZ", "UTC", 1);
    tzset();
    SP_TIME epoch = CSPConvert::UTCToSPTime(0);
    EXPECT_EQ(epoch.nYear * 10000 + epoch.nMonth * 100 + epoch.nDay, 19700101);
    SP_TIME packed =
        CSPConvert::DateTimeToSPTime(63u << 26 | 12u << 22 | 31 << 17 | 23 << 12 | 59 << 6 | 58);
    EXPECT_EQ(packed.nYear * 10000 + packed.nMonth * 100 + packed.nDay, 20631231);
    EXPECT_EQ(packed.nHour * 10000 + packed.nMinute * 100 + packed.nSecond, 235958);
    SP_TIME back = CSPConvert::UTCToSPTime(CSPConvert::SPTimeToTimeStamp(packed));
    EXPECT_EQ(memcmp(&back, &packed, sizeof back), 0);

    setenv("TZ", "CET-1CEST", 1);  // summer: the clock reads an hour more than standard time
    tzset();
    EXPECT_EQ(CSPConvert::SPTimeToTimeStamp({2024, 7, 1, 12, 0, 0, 0}), 1719831600);
}

TEST(Math, countsBitsAndRoundsHalfUp) {
    EXPECT_EQ(CSPMath::Log2(0), 1);
    EXPECT_EQ(CSPMath::Log2(3), 2);
    EXPECT_EQ(CSPMath::Log2(1024), 11);
    EXPECT_EQ(CSPMath::Round(2.5), 3);
    EXPECT_EQ(CSPMath::Round(2.4), 2);
    EXPECT_EQ(CSPMath::Round(-2.7), -2);
}

}  // namespace
}  // namespace Norvale::Avsplit
