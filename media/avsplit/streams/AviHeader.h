#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "media/common/AviFormat.h"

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

    bool goesOn = false;  // in further RIFFs, which have indexes of their own
};

// Reads what stands in the "hdrl" list, behind the list's type.
AviHeader readAviHeader(std::span<const uint8_t> list);

}  // namespace Norvale::Avsplit
