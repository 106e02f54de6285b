#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "media/common/BitReader.h"

namespace Norvale::Nalkit {

// How coarsely each frequency of a block is quantised, in raster order.
struct ScalingLists {
    std::array<std::array<uint8_t, 16>, 6> lists4x4;  // intra Y, Cb, Cr, inter Y, Cb, Cr
    std::array<std::array<uint8_t, 64>, 2> lists8x8;  // intra Y, inter Y
};

extern const ScalingLists kDefaultScalingLists;

// The raster positions of a block's values in the order in which a stream lists them.
std::span<const uint8_t> zigzagScan(size_t listSize);

// Reads a list of 16 or 64 values. One that the stream leaves out equals `fallBack`. Returns
// whether it was there.
bool H264_Parser_decode_scaling_list(Media::BitReader& bits, std::span<uint8_t> list,
                                     std::span<const uint8_t> defaults,
                                     std::span<const uint8_t> fallBack);

// Reads the lists of a parameter set, those of 8x8 blocks only if it has them. Returns which ones
// were there, the first list in the lowest bit.
uint8_t H264_Parser_decode_scaling_matrices(Media::BitReader& bits, ScalingLists& lists,
                                            const ScalingLists& fallBack, bool with8x8);

}  // namespace Norvale::Nalkit
