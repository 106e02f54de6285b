#pragma once

#include "media/common/Bytes.h"

namespace Norvale::Avpack {

// A size of up to 28 bits in groups of 7, the highest first; every byte but the last has bit 7 set.
// As few bytes as hold it.
inline uint8_t* writeCompactInt(uint8_t* to, uint32_t value) {
    int last = value < 1u << 7 ? 0 : value < 1u << 14 ? 1 : value < 1u << 21 ? 2 : 3;
    for (int group = last; group > 0; --group)
        to = Media::write8(to, static_cast<uint8_t>(value >> 7 * group | 0x80));
    return Media::write8(to, value & 0x7F);
}

}  // namespace Norvale::Avpack
