#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace Norvale::Nalkit {

// Adds the emulation-prevention bytes to a payload, and 00 00 03 behind it while it is shorter than
// `minimum`.
std::vector<uint8_t> H264_Parser_RBSPtoEBSP(std::span<const uint8_t> rbsp, size_t minimum = 0);

// Writes a unit behind a start code of four bytes. Returns its length with the start code, or -1
// when that exceeds `capacity`.
int H264_Parser_writeUnit(uint8_t header, std::span<const uint8_t> payload, uint8_t* out,
                          size_t capacity);

}  // namespace Norvale::Nalkit
