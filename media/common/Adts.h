#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "media/common/Bytes.h"

namespace Norvale::Media {

// Samples per second by the sampling frequency index of AAC; 0 where none is defined.
inline constexpr std::array<uint32_t, 16> kAacRates = {
    96000, 88200, 64000, 48000, 44100, 32000, 24000, 22050, 16000, 12000, 11025, 8000, 7350};

// The first two bytes of an AudioSpecificConfig: how the AAC frames of a track are coded.
struct AacConfig {
    uint8_t objectType;
    uint8_t rateIndex;
    uint8_t channels;
    bool operator==(const AacConfig&) const = default;

    static AacConfig read(const uint8_t* from) {
        unsigned bits = readBe16(from);
        return {static_cast<uint8_t>(bits >> 11), static_cast<uint8_t>(bits >> 7 & 15),
                static_cast<uint8_t>(bits >> 3 & 15)};
    }
};

// The header in front of a raw AAC frame that stands outside a container.
struct AdtsHeader {
    static constexpr size_t kSize = 7;

    uint8_t profile;  // object type - 1
    uint8_t rateIndex;
    uint8_t channels;
    uint16_t frameLength;  // header and frame; 13 bits

    // `from` holds kSize bytes; the sync word is not looked at.
    static AdtsHeader read(const uint8_t* from) {
        return {static_cast<uint8_t>(from[2] >> 6), static_cast<uint8_t>(from[2] >> 2 & 15),
                static_cast<uint8_t>((from[2] & 1) << 2 | from[3] >> 6),
                static_cast<uint16_t>((from[3] & 3) << 11 | from[4] << 3 | from[5] >> 5)};
    }

    uint8_t* write(uint8_t* to) const {
        to = writeBe16(to, 0xFFF1);  // sync word, MPEG-4, no check value
        to = write8(
            to, static_cast<uint8_t>(profile << 6 | (rateIndex & 15) << 2 | (channels >> 2 & 1)));
        // The last field says that the buffer fullness is unknown.
        return writeBe32(to, static_cast<uint32_t>(channels & 3) << 30 |
                                 static_cast<uint32_t>(frameLength & 0x1FFF) << 13 | 0x7FF << 2);
    }
};

// Whether the bytes are whole frames with headers and nothing else.
inline bool areAdtsFrames(std::span<const uint8_t> bytes) {
    while (!bytes.empty()) {
        const bool isHead =
            bytes.size() > AdtsHeader::kSize && (readBe16(bytes.data()) & 0xFFF6) == 0xFFF0;
        const size_t length = isHead ? AdtsHeader::read(bytes.data()).frameLength : 0;
        if (length <= AdtsHeader::kSize || length > bytes.size()) return false;
        bytes = bytes.subspan(length);
    }
    return true;
}

// The header for a raw frame of a track with this configuration.
inline AdtsHeader adtsFor(const AacConfig& config, size_t rawLength, uint8_t profile = 1) {
    return {profile, config.rateIndex, static_cast<uint8_t>(config.channels & 7),
            static_cast<uint16_t>(rawLength + AdtsHeader::kSize)};
}

}  // namespace Norvale::Media
