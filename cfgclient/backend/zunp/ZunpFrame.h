#pragma once

#include <cstdint>

namespace opt_net {

// Opens each frame on the wire; one piece of a message follows as a padded zlib stream. The
// last four words travel masked with the first four.
struct ZunpFrameHeader {
    uint32_t random[4];
    uint32_t padded;      // bytes that follow this header, a multiple of 64
    uint32_t compressed;  // of them, the zlib stream
    uint32_t raw;         // length of the piece
    uint32_t flags;
};
static_assert(sizeof(ZunpFrameHeader) == 32);

enum ZunpFrameFlags : uint32_t {
    ZUNP_FRAME_FIRST = 0x01,  // begins a message
    ZUNP_FRAME_LAST = 0x02,   // completes a message
    ZUNP_FRAME_ZLIB = 0x10,   // in every frame
};

// Draws new random words and masks the others with them.
void MaskFrameHeader(ZunpFrameHeader& header);
void UnmaskFrameHeader(ZunpFrameHeader& header);

}  // namespace opt_net
