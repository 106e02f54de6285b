#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

#include "media/common/Annexb.h"

// MPEG-4 Visual: a key frame brings the decoder configuration in front of its picture. Containers
// keep it apart, and each has its own list of the start codes that the search goes by.
namespace Norvale::Media {

// The position of the first start code 00 00 01 with one of these values and something behind it;
// frame.size() when there is none.
inline size_t findMpeg4Code(std::span<const uint8_t> frame, std::span<const uint8_t> values,
                            size_t from = 0) {
    for (size_t at = findStartCode(frame, from); at + 4 < frame.size();
         at = findStartCode(frame, at + 3))
        for (uint8_t value : values)
            if (frame[at + 3] == value) return at;
    return frame.size();
}

// A key frame in two parts. Without a configuration, the picture is the whole frame.
struct Mpeg4KeyFrame {
    std::span<const uint8_t> config;
    std::span<const uint8_t> picture;
};

// The configuration begins with the first start code of `begin` and ends in front of the first one
// of `end` behind that. What stands before it belongs to neither part.
inline Mpeg4KeyFrame splitMpeg4KeyFrame(std::span<const uint8_t> frame,
                                        std::span<const uint8_t> begin,
                                        std::span<const uint8_t> end) {
    const size_t config = findMpeg4Code(frame, begin);
    const size_t picture = findMpeg4Code(frame, end, config);
    if (picture == frame.size()) return {{}, frame};
    return {frame.subspan(config, picture - config), frame.subspan(picture)};
}

}  // namespace Norvale::Media
