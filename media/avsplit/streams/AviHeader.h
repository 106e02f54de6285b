#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "media/common/AviFormat.h"
#include "media/common/StreamClocks.h"

namespace Norvale::Avsplit {

// What the headers of an AVI file say of its streams, by the last video and the last audio stream.
struct AviHeader {
    int videoEncodeType = 0;  // 0: not known
    int frameRate = 0;
    uint16_t rateValue = 0, rateDenominator = 0;  // the same as a fraction, if it isn't whole
    Media::Avi_BitmapInfo picture;

    int audioEncodeType = 0;
    std::optional<Media::Avi_WaveFormat> sound;  // none without an audio stream
    uint32_t sampleSize = 0;                     // in bytes, as the stream's header has it

    // When a stream's samples come, which are pictures or pieces of sound.
    struct Clock {
        uint32_t rate = 0, scale = 0;  // samples a second, as a fraction; 0: not known
        uint32_t start = 0;            // of the first one, in samples
        std::optional<int64_t> timeOf(uint64_t sample) const {  // in 90 kHz ticks
            if (!rate) return {};
            return static_cast<int64_t>(Media::PictureRate(rate, scale).timeOf(start + sample));
        }
    };
    Clock pictureClock, soundClock;

    bool goesOn = false;  // in further RIFFs, which have indexes of their own
};

// Reads what stands in the "hdrl" list, behind the list's type.
AviHeader readAviHeader(std::span<const uint8_t> list);

}  // namespace Norvale::Avsplit
