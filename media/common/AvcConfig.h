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

// Whether a record has what a decoder needs: both kinds of parameter sets.
bool isComplete(std::span<const uint8_t> record);

// All parameter sets, each behind a start code: what a decoder needs before a key frame.
std::vector<uint8_t> parameterSets(const AvcConfig& config);

// A record of one SPS and one PPS for 4-byte lengths. A set that is empty, or longer than the
// record can tell, counts as missing.
std::vector<uint8_t> makeAvcConfig(std::span<const uint8_t> sps, std::span<const uint8_t> pps);

// The same with all sets in a frame with start codes.
std::vector<uint8_t> makeAvcConfig(std::span<const uint8_t> frame);

}  // namespace Norvale::Media
