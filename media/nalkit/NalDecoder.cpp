#include "media/nalkit/NalDecoder.h"

#include <cstdio>

#include "media/common/Annexb.h"
#include "media/common/Bytes.h"

namespace Norvale::Nalkit {
namespace {

constexpr uint8_t kEmulationPrevention = 3;

bool acceptHeader(uint8_t header, const NalUnit& unit) {
    // Units of the other types are read even with the bit set.
    constexpr uint32_t kStrictTypes = ~(1u << 1 | 0x1FFu << 5 | 1u << 19);
    if (header & 0x80 && kStrictTypes >> unit.nal_unit_type & 1) {
        std::printf("forbidden_zero_bit (0) and  nal_unit_type(%d)\n\n", unit.nal_unit_type);
        return false;
    }
    if (unit.nal_unit_type == kNalIdrSlice && unit.nal_ref_idc == 0) {
        std::puts("IDR nal with nal_ref_idc(0)");
        return false;
    }
    return true;
}

}  // namespace

std::optional<NalUnit> NV_H264_Parser_decode_nal(std::span<const uint8_t> stream, Storage& work) {
    const uint8_t header = stream[0];
    NalUnit unit{static_cast<uint8_t>(header >> 5 & 3), static_cast<uint8_t>(header & 31), {}, 0};
    if (!acceptHeader(header, unit) || !work.data()) return {};

    stream = stream.subspan(1);
    size_t begin = 0, copied = 0;
    size_t end = Media::findZeroPair(stream);
    while (end < stream.size() && stream[end + 2] == kEmulationPrevention) {
        end += 2;
        Media::writeBytes(work.data() + copied, &stream[begin], end - begin);
        copied += end - begin;
        begin = end + 1;
        end = Media::findZeroPair(stream, begin);
    }
    unit.consumed = end + 1;
    unit.payload = stream.first(end);
    if (begin != 0) {
        Media::writeBytes(work.data() + copied, stream.data() + begin, end - begin);
        unit.payload = {work.data(), copied + end - begin};
    }
    return unit;
}

}  // namespace Norvale::Nalkit
