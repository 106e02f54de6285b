#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

#include "media/common/StreamClocks.h"

namespace Norvale::Media {

// What the header of a frame of MPEG audio tells, layer II or III.
struct MpegAudioHead {
    static constexpr size_t kSize = 4;

    size_t size = 0;  // of the frame, in bytes; 0 when none begins here
    uint32_t samples = 0;
    uint32_t rate = 0;
    uint32_t channels = 0;
    int layer = 0;

    // Sources name layer III like layer II.
    explicit MpegAudioHead(std::span<const uint8_t> at) {
        constexpr uint16_t kKbits[3][16] = {
            {0, 8, 16, 24, 32, 40, 48, 56, 64, 80, 96, 112, 128, 144, 160},
            {0, 32, 40, 48, 56, 64, 80, 96, 112, 128, 160, 192, 224, 256, 320},
            {0, 32, 48, 56, 64, 80, 96, 112, 128, 160, 192, 224, 256, 320, 384}};
        constexpr uint32_t kRates[4] = {44100, 48000, 32000};
        if (at.size() < kSize || at[0] != 0xFF || (at[1] & 0xF0) != 0xF0) return;
        layer = 4 - (at[1] >> 1 & 3);
        const bool isMpeg1 = at[1] & 8;  // MPEG-2 has the lower rates
        if (layer != 2 && layer != 3) return;
        rate = kRates[at[2] >> 2 & 3] / (isMpeg1 ? 1 : 2);
        const uint32_t kbits = kKbits[isMpeg1 ? 4 - layer : 0][at[2] >> 4];
        if (!rate || !kbits) return;
        channels = at[3] >> 6 == 3 ? 1 : 2;
        samples = layer == 3 && !isMpeg1 ? 576 : 1152;
        size = samples / 8 * 1000 * kbits / rate + (at[2] >> 1 & 1);
    }
};

// Whether the bytes are whole frames of layer II and nothing else.
inline bool areLayer2Frames(std::span<const uint8_t> bytes) {
    while (!bytes.empty()) {
        const MpegAudioHead head(bytes);
        if (head.layer != 2 || !head.size || head.size > bytes.size()) return false;
        bytes = bytes.subspan(head.size);
    }
    return true;
}

// How long the frames last that these bytes begin with, in 90 kHz ticks.
inline uint64_t ticksOf(std::span<const uint8_t> frames, Steps& steps) {
    uint64_t ticks = 0;
    for (MpegAudioHead head(frames); head.size; head = MpegAudioHead(frames)) {
        ticks += steps.next(uint64_t{head.samples} * kTicksPerSecond, head.rate);
        frames = frames.subspan(std::min(head.size, frames.size()));
    }
    return ticks;
}

}  // namespace Norvale::Media
