#pragma once

#include <cstdint>

// The five-byte form in which PES headers carry a time of 90 kHz ticks: a prefix and the 33 bits
// in three groups, each followed by a marker bit.
namespace Norvale::Media {

inline constexpr int kPesTimestampSize = 5;

enum class PesTimestampPrefix : uint8_t { Dts = 1, PtsAlone = 2, PtsBeforeDts = 3 };

inline uint8_t* writePesTimestamp(uint8_t* to, PesTimestampPrefix prefix, uint64_t ticks) {
    to[0] = static_cast<uint8_t>(static_cast<unsigned>(prefix) << 4 | (ticks >> 29 & 0x0E) | 1);
    to[1] = static_cast<uint8_t>(ticks >> 22);
    to[2] = static_cast<uint8_t>(ticks >> 14 | 1);
    to[3] = static_cast<uint8_t>(ticks >> 7);
    to[4] = static_cast<uint8_t>(ticks << 1 | 1);
    return to + kPesTimestampSize;
}

// A group whose marker bit is missing counts as 0.
inline uint64_t readPesTimestamp(const uint8_t* from) {
    uint64_t ticks = 0;
    if (from[0] & 1) ticks |= static_cast<uint64_t>(from[0] & 0x0E) << 29;
    if (from[2] & 1) ticks |= static_cast<uint64_t>(from[1]) << 22 | (from[2] & 0xFEu) << 14;
    if (from[4] & 1) ticks |= static_cast<uint64_t>(from[3]) << 7 | from[4] >> 1;
    return ticks;
}

}  // namespace Norvale::Media
