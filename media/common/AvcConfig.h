#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

namespace Norvale::Media {

// The decoder configuration record of H.264 in MP4, Matroska and FLV ("avcC"). The parameter
// sets are NAL units without start code; they point into the bytes that were read.
struct AvcConfig {
    uint8_t profile = 0;
    uint8_t compatibility = 0;
    uint8_t level = 0;
    uint8_t lengthSize = 4;  // bytes of the length in front of each unit of a frame
    std::vector<std::span<const uint8_t>> sps;
    std::vector<std::span<const uint8_t>> pps;
};

// Reads a record. One that is cut short gives the parameter sets that are whole.
AvcConfig readAvcConfig(std::span<const uint8_t> record);

// Writes a record of one SPS and one PPS, each of which may be missing (empty), for 4-byte
// lengths; avcConfigSize bytes. Each set holds at most 65,535 bytes.
size_t avcConfigSize(std::span<const uint8_t> sps, std::span<const uint8_t> pps);
uint8_t* writeAvcConfig(uint8_t* to, std::span<const uint8_t> sps, std::span<const uint8_t> pps);

}  // namespace Norvale::Media
