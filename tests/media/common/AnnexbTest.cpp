#include "media/common/Annexb.h"

#include <gtest/gtest.h>

#include <memory>
#include <random>

namespace {

using namespace Norvale::Media;
using Bytes = std::vector<uint8_t>;

Bytes toBytes(std::span<const uint8_t> bytes) {
    return {bytes.begin(), bytes.end()};
}

// The bytes in an allocation of exactly their size, so that the address sanitizer sees any read
// beyond them.
struct Exact {
    explicit Exact(const Bytes& bytes) : data(new uint8_t[bytes.size()]), size(bytes.size()) {
        std::copy(bytes.begin(), bytes.end(), data.get());
    }
    operator std::span<const uint8_t>() const { return {data.get(), size}; }
    std::unique_ptr<uint8_t[]> data;
    size_t size;
};

// The first 00 00 with a byte from `low` to `high` behind it.
size_t plainScan(const Bytes& bytes, size_t from, int low, int high) {
    for (; from + 3 <= bytes.size(); ++from)
        if (!bytes[from] && !bytes[from + 1] && bytes[from + 2] >= low && bytes[from + 2] <= high)
            return from;
    return bytes.size();
}

TEST(Annexb, FindsStartCodesLikeAPlainScan) {
    std::mt19937 random(7);
    for (int round = 0; round < 2000; ++round) {
        Bytes bytes(random() % 80);
        for (uint8_t& byte : bytes) byte = random() % 8 < 5 ? 0 : random() % 6;
        Exact data(bytes);
        for (size_t from = 0; from <= bytes.size(); from += 1 + random() % 9) {
            ASSERT_EQ(findStartCode(data, from), plainScan(bytes, from, 1, 1));
            ASSERT_EQ(findZeroPair(data, from), plainScan(bytes, from, 0, 3));
        }
    }
}

TEST(Annexb, CutsAStreamIntoUnits) {
    struct Unit {
        size_t offset, prefix;
        Bytes bytes;
        bool operator==(const Unit&) const = default;
    };
    struct {
        Bytes stream;
        std::vector<Unit> units;
    } cases[] = {
        {{0, 0, 0, 1, 0x67, 0xAA, 0, 0, 1, 0x68, 0xBB},
         {{0, 4, {0x67, 0xAA}}, {6, 3, {0x68, 0xBB}}}},
        // What stands before the first start code is no unit; a zero too many belongs to the unit.
        {{9, 9, 0, 0, 1, 0x65, 7, 0, 0, 0, 0, 1, 0x41}, {{2, 3, {0x65, 7, 0}}, {8, 4, {0x41}}}},
        {{0, 0, 1, 0, 0, 1, 0x41}, {{0, 3, {}}, {3, 3, {0x41}}}},
        {{0, 0, 1, 0x41, 0, 0, 1}, {{0, 3, {0x41, 0, 0, 1}}}},
        {{0, 0, 1}, {}},
        {{1, 2, 3, 4, 5}, {}},
        {{}, {}},
    };
    for (const auto& c : cases) {
        Exact stream(c.stream);
        std::vector<Unit> units;
        for (const NalUnit& unit : NalUnits(stream))
            units.push_back({unit.offset, unit.prefix, toBytes(unit.bytes)});
        EXPECT_EQ(units, c.units);
    }
}

TEST(Annexb, ConvertsToLengthsAndBack) {
    const Bytes stream = {0, 0, 0, 1, 0x67, 0xAA, 0, 0, 1, 0x68, 0xBB};
    const Bytes lengths = {0, 0, 0, 2, 0x67, 0xAA, 0, 0, 0, 2, 0x68, 0xBB};
    Bytes out(stream.size() * 4 / 3);
    ASSERT_EQ(toLengthPrefixed(stream, out), 12u);
    out.resize(12);
    EXPECT_EQ(out, lengths);

    Bytes small(8);
    EXPECT_EQ(toLengthPrefixed(stream, small), 6u);

    EXPECT_EQ(toStartCodes(out), 12u);
    EXPECT_EQ(out, (Bytes{0, 0, 0, 1, 0x67, 0xAA, 0, 0, 0, 1, 0x68, 0xBB}));

    Bytes cut = {0, 0, 0, 1, 0x65, 0, 0, 0, 9, 0x41};
    EXPECT_EQ(toStartCodes(cut), 5u);
    Bytes huge = {0xFF, 0xFF, 0xFF, 0xFF, 1};
    EXPECT_EQ(toStartCodes(huge), 0u);
}

TEST(Annexb, FindsAParameterSet) {
    const Bytes stream = {0, 0, 1, 0x09, 0xF0, 0, 0, 0, 1, 0x27, 1, 2, 0, 0, 1, 0x28, 3};
    EXPECT_EQ(toBytes(findH264Unit(stream, 7)), (Bytes{0x27, 1, 2}));
    EXPECT_EQ(toBytes(findH264Unit(stream, 8)), (Bytes{0x28, 3}));
    EXPECT_TRUE(findH264Unit(stream, 5).empty());
}

TEST(Annexb, DropsEmulationPreventionBytes) {
    struct {
        Bytes escaped, plain;
    } cases[] = {
        {{1, 0, 0, 3, 1, 5}, {1, 0, 0, 1, 5}},
        {{0, 0, 3, 0, 0, 3, 0, 0, 3}, {0, 0, 0, 0, 0, 0}},
        {{0, 0, 0, 3, 3}, {0, 0, 0, 3}},
        {{0, 3, 0, 0}, {0, 3, 0, 0}},
        {{}, {}},
    };
    for (const auto& c : cases) {
        Bytes rbsp = {99};
        unescapePayload(Exact(c.escaped), rbsp);
        EXPECT_EQ(rbsp, c.plain);
    }
}

}  // namespace
