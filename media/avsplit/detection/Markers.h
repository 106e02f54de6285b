#pragma once

#include <cstdint>
#include <span>

#include "media/common/Bytes.h"

// Tests of the marks by which formats are recognised. `at` is where a mark's 4-byte id begins;
// a test that would need bytes behind the window fails, unless it says kNotYet.
namespace Norvale::Avsplit {

using Window = std::span<const uint8_t>;

using Media::fourcc;

// A frame's head, which is believed only together with the one behind the frame.
inline constexpr int kNotYet = -1;

// A mark that decides at its first appearance, if the test agrees.
struct Marker {
    uint32_t id;  // big-endian
    uint32_t mask;
    int (*test)(Window window, size_t at);  // the SP_STREAM_TYPE, 0: not this format, or kNotYet
};
std::span<const Marker> markers();

// An MPEG-2 pack header: which kind of program stream it begins, from what follows it. Counts the
// pack headers it passes; many of them make a plain program stream.
int checkPS(Window window, size_t at, int& packs);

}  // namespace Norvale::Avsplit
