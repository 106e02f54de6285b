#include "platform/codec/G711.h"

#include <algorithm>
#include <array>
#include <bit>

namespace Norvale::Codec {
namespace {

// Both codes: a sign bit, three bits for the segment, in which steps are twice as wide as in the
// one below, and four bits for the step.

constexpr int16_t fromALaw(uint8_t code) {
    code ^= 0x55;
    const int segment = code >> 4 & 7;
    int value = (code & 15) << 4 | 8;
    if (segment > 0) value = (value + 0x100) << (segment - 1);
    return static_cast<int16_t>(code & 0x80 ? value : -value);
}

constexpr int16_t fromMuLaw(uint8_t code) {
    constexpr int kBias = 0x84;
    code = static_cast<uint8_t>(~code);
    const int value = (((code & 15) << 3 | kBias) << (code >> 4 & 7)) - kBias;
    return static_cast<int16_t>(code & 0x80 ? -value : value);
}

constexpr uint8_t toALaw(int16_t sample) {
    const bool isPositive = sample >= 0;
    // The code has no zero: -1 is the smallest negative value's mirror image of 0.
    const auto size = static_cast<unsigned>(isPositive ? sample : ~sample) >> 4;
    const int segment = std::max(0, static_cast<int>(std::bit_width(size)) - 4);
    const unsigned step = size >> std::max(0, segment - 1) & 15;
    const auto code = static_cast<unsigned>(segment) << 4 | step;
    return static_cast<uint8_t>((isPositive ? 0x80 | code : code) ^ 0x55);
}

template <int16_t (*decode)(uint8_t)>
constexpr std::array<int16_t, 256> makeTable() {
    std::array<int16_t, 256> table{};
    for (unsigned code = 0; code < 256; ++code) table[code] = decode(static_cast<uint8_t>(code));
    return table;
}
constexpr auto kALaw = makeTable<fromALaw>();
constexpr auto kMuLaw = makeTable<fromMuLaw>();

}  // namespace

void g711a_Decode(std::span<const uint8_t> code, int16_t* pcm) {
    std::transform(code.begin(), code.end(), pcm, [](uint8_t byte) { return kALaw[byte]; });
}

void g711u_Decode(std::span<const uint8_t> code, int16_t* pcm) {
    std::transform(code.begin(), code.end(), pcm, [](uint8_t byte) { return kMuLaw[byte]; });
}

void g711a_Encode(std::span<const int16_t> pcm, uint8_t* code) {
    std::transform(pcm.begin(), pcm.end(), code, toALaw);
}

}  // namespace Norvale::Codec
