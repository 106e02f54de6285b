#pragma once

#include <cstdlib>

#include "media/avpack/core/Frame.h"

namespace Norvale::Avpack {

// Pictures and sound count from their own first frame on. Where the second of them begins later,
// and the frames' own times tell so, its clock waits for it. Places are in 90 kHz ticks.
class CommonStart {
  public:
    // When the frame is shown or heard: `counted`, but for the first one behind such a wait.
    uint64_t place(const SGFrameInfo& frame, uint64_t counted) {
        constexpr int64_t kLeastWait = Media::kTicksPerSecond / 4;
        constexpr int64_t kFarOff = 5000;  // ms: these times are not of one clock
        const bool isAudio = frame.frame_type == SG_FRAME_TYPE_AUDIO;
        const Last& other = m_last[!isAudio];
        Last& own = m_last[isAudio];
        if (!frame.frame_time || frame.frame_time == own.time) return counted;
        const int64_t step = static_cast<int32_t>(frame.frame_time - other.time);
        const int64_t told = static_cast<int64_t>(other.place) + step * 90;
        const bool mayWait = !own.time && other.time && std::abs(step) <= kFarOff;
        const bool waits = mayWait && told - static_cast<int64_t>(counted) > kLeastWait;
        own = {frame.frame_time, waits ? static_cast<uint64_t>(told) : counted};
        return own.place;
    }

    // The same for a picture behind one at `last`.
    Media::PictureStep step(const SGFrameInfo& picture, uint32_t rate, uint64_t last) {
        const uint64_t counted = last + (rate ? Media::PictureRate(rate).timeOf(1) : 0);
        const uint64_t placed = place(picture, counted);
        if (placed == counted) return rate;
        return Media::PictureStep::ofTicks(static_cast<int64_t>(placed - last));
    }

  private:
    struct Last {
        uint32_t time = 0;  // as the frame tells it, in ms
        uint64_t place = 0;
    } m_last[2];  // of pictures and of sound
};

}  // namespace Norvale::Avpack
