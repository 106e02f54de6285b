#pragma once

#include <cstdint>
#include <span>

// The check values that frame heads, payloads and stream tables carry. All are 0 for no bytes,
// but for crc32Mpeg, which is then all ones.
namespace Norvale::Media {

// CRC-32 of IEEE 802.3, as zlib computes it.
uint32_t crc32(std::span<const uint8_t> data);

// CRC-32 of MPEG-2 tables: not reflected, not inverted at the end.
uint32_t crc32Mpeg(std::span<const uint8_t> data);

// Sum of the little-endian 32-bit words; the last one to three bytes are the low end of one more.
uint32_t sum32(std::span<const uint8_t> data);

uint8_t sum8(std::span<const uint8_t> data);

// Exclusive or of all bytes; by definition 0 for a single byte.
uint8_t xor8(std::span<const uint8_t> data);

}  // namespace Norvale::Media
