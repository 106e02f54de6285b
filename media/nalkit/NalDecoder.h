#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "media/nalkit/Context.h"

namespace Norvale::Nalkit {

enum NalUnitType {
    kNalSlice = 1,
    kNalPartitionA = 2,
    kNalIdrSlice = 5,
    kNalSequenceSet = 7,
    kNalPictureSet = 8,
    kNalDelimiter = 9,
};

struct NalUnit {
    uint8_t nal_ref_idc;
    uint8_t nal_unit_type;
    std::span<const uint8_t> payload;  // without header and emulation-prevention bytes
    size_t consumed;                   // bytes of the stream, with the header
};

// Decodes the unit whose header byte is the first one. Its payload stays where it is, or stands in
// `work`, which holds as much as the stream, where bytes had to be taken out. Nothing for a unit
// that breaks the rules of its header.
std::optional<NalUnit> NV_H264_Parser_decode_nal(std::span<const uint8_t> stream, Storage& work);

}  // namespace Norvale::Nalkit
