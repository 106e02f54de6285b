#pragma once

#include <cstdint>

#include "media/common/Bytes.h"

// The descriptors that the platform's variant of the MPEG-2 program stream puts into the program
// stream map, one for the video (stream E0) and one for the audio (stream C0) entry.
namespace Norvale::Media::Nvps {

inline constexpr uint32_t kTag = 0x4E564553;  // "NVES", read as a big-endian number
inline constexpr uint16_t kVersion = 1;
inline constexpr int kDescriptorSize = 20;

// Added to picture size and audio format when they are written.
inline constexpr uint16_t kFieldOffset = 0x1000;

struct VideoDescriptor {
    uint16_t encoding;
    uint16_t width;
    uint16_t height;
    uint16_t rateValue;
    uint16_t rateDenominator;
    uint32_t date;  // Nav::packDate

    uint8_t* write(uint8_t* to) const {
        to = writeBe16(writeBe16(writeBe32(to, kTag), kVersion), encoding);
        to = writeBe16(to, static_cast<uint16_t>(width + kFieldOffset));
        to = writeBe16(to, static_cast<uint16_t>(height + kFieldOffset));
        return writeLe32(writeBe16(writeBe16(to, rateValue), rateDenominator), date);
    }
    static VideoDescriptor read(const uint8_t* from) {
        return {readBe16(from + 6),
                static_cast<uint16_t>(readBe16(from + 8) - kFieldOffset),
                static_cast<uint16_t>(readBe16(from + 10) - kFieldOffset),
                readBe16(from + 12),
                readBe16(from + 14),
                readLe32(from + 16)};
    }
};

struct AudioDescriptor {
    uint16_t encoding;
    uint32_t sampleRate;
    uint16_t bitsPerSample;
    uint16_t channels;
    uint32_t date;

    uint8_t* write(uint8_t* to) const {
        to = writeBe16(writeBe16(writeBe32(to, kTag), kVersion), encoding);
        to = writeBe32(to, sampleRate + kFieldOffset);
        to = writeBe16(to, static_cast<uint16_t>(bitsPerSample + kFieldOffset));
        to = writeBe16(to, static_cast<uint16_t>(channels + kFieldOffset));
        return writeLe32(to, date);
    }
    static AudioDescriptor read(const uint8_t* from) {
        return {readBe16(from + 6), readBe32(from + 8) - kFieldOffset,
                static_cast<uint16_t>(readBe16(from + 12) - kFieldOffset),
                static_cast<uint16_t>(readBe16(from + 14) - kFieldOffset), readLe32(from + 16)};
    }
};

}  // namespace Norvale::Media::Nvps
