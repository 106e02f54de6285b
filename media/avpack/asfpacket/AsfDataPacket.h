#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

// The data packets of an ASF file: all of one size, each with one piece of one frame.
namespace Norvale::Avpack {

inline constexpr uint32_t kAsfPacketSize = 2076;
inline constexpr uint32_t kAsfPayloadSize = 2048;

inline uint64_t asfPacketCount(uint64_t frameSize) {
    return (frameSize + kAsfPayloadSize - 1) / kAsfPayloadSize;
}

struct AsfFrame {
    uint8_t stream;  // with bit 7 set for a key frame
    uint8_t number;  // counts the stream's frames
    uint32_t time;   // ms
    std::span<const uint8_t> bytes;
};

uint8_t* writeAsfPackets(uint8_t* to, const AsfFrame& frame);

}  // namespace Norvale::Avpack
