#pragma once

#include <bit>
#include <cstdint>

namespace Norvale::Infra {

// The index of the highest set bit of the low 32 bits; 0 when none is set.
inline unsigned log2i(unsigned long value) {
    uint32_t low = static_cast<uint32_t>(value);
    return low ? static_cast<unsigned>(std::bit_width(low)) - 1 : 0;
}

}  // namespace Norvale::Infra
