#include "media/common/Checks.h"

#include <array>
#include <functional>
#include <numeric>

#include "media/common/Bytes.h"

namespace Norvale::Media {
namespace {

using Table = std::array<uint32_t, 256>;

constexpr uint32_t kIeeeReflected = 0xEDB88320;
constexpr uint32_t kIeee = 0x04C11DB7;

// kIeeeTables[k][b] is what byte b still does to the check value k bytes later, so that eight
// bytes are taken in one step.
constexpr std::array<Table, 8> kIeeeTables = [] {
    std::array<Table, 8> tables{};
    for (uint32_t byte = 0; byte < 256; ++byte) {
        uint32_t value = byte;
        for (int bit = 0; bit < 8; ++bit) value = value >> 1 ^ (value & 1 ? kIeeeReflected : 0);
        tables[0][byte] = value;
    }
    for (size_t k = 1; k < 8; ++k)
        for (size_t byte = 0; byte < 256; ++byte) {
            uint32_t before = tables[k - 1][byte];
            tables[k][byte] = before >> 8 ^ tables[0][before & 0xFF];
        }
    return tables;
}();

constexpr Table kMpegTable = [] {
    Table table{};
    for (uint32_t byte = 0; byte < 256; ++byte) {
        uint32_t value = byte << 24;
        for (int bit = 0; bit < 8; ++bit) value = value << 1 ^ (value >> 31 ? kIeee : 0);
        table[byte] = value;
    }
    return table;
}();

}  // namespace

uint32_t crc32(std::span<const uint8_t> data) {
    const auto& t = kIeeeTables;
    uint32_t value = 0xFFFFFFFF;
    for (; data.size() >= 8; data = data.subspan(8)) {
        uint32_t low = readLe32(data.data()) ^ value, high = readLe32(data.data() + 4);
        value = t[7][low & 0xFF] ^ t[6][low >> 8 & 0xFF] ^ t[5][low >> 16 & 0xFF] ^
                t[4][low >> 24] ^ t[3][high & 0xFF] ^ t[2][high >> 8 & 0xFF] ^
                t[1][high >> 16 & 0xFF] ^ t[0][high >> 24];
    }
    for (uint8_t byte : data) value = value >> 8 ^ t[0][(value ^ byte) & 0xFF];
    return ~value;
}

uint32_t crc32Mpeg(std::span<const uint8_t> data) {
    uint32_t value = 0xFFFFFFFF;
    for (uint8_t byte : data) value = value << 8 ^ kMpegTable[value >> 24 ^ byte];
    return value;
}

uint32_t sum32(std::span<const uint8_t> data) {
    uint32_t sum = 0;
    const size_t words = data.size() / 4;
    for (size_t i = 0; i < words; ++i) sum += readLe32(data.data() + i * 4);
    for (size_t i = words * 4; i < data.size(); ++i) sum += uint32_t{data[i]} << (i % 4 * 8);
    return sum;
}

uint8_t sum8(std::span<const uint8_t> data) {
    return std::accumulate(data.begin(), data.end(), uint8_t{0});
}

uint8_t xor8(std::span<const uint8_t> data) {
    if (data.size() < 2) return 0;
    return std::accumulate(data.begin(), data.end(), uint8_t{0}, std::bit_xor<uint8_t>());
}

}  // namespace Norvale::Media
