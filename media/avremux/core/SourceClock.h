#pragma once

#include <optional>

#include "media/avsplit/include/avsplit.h"
#include "media/common/StreamClocks.h"

namespace Norvale::Avremux {

// When a frame is to be shown or heard.
struct FrameTime {
    // In 90 kHz ticks; none for sound where the source doesn't tell. Pictures always have one,
    // later than that of the picture before. B pictures, but for those that others refer to, repeat
    // that one.
    std::optional<int64_t> ticks;
    uint32_t stamp = 0;  // the source's own, in ms
};

// Puts the times of a source in order. What the parser gives wraps, jitters, stands still and
// jumps, and some formats tell a frame's time with the one before it. Steps back, and those of more
// than 5 seconds, as in recordings of events, count as one frame. Pictures without times are
// counted by their rate.
class SourceClock {
  public:
    // `rate`: of the last key picture.
    FrameTime picture(const SP_FRAME_INFO& frame, Media::PictureRate rate);
    FrameTime sound(const SP_FRAME_INFO& frame);

  private:
    struct Stream {
        std::optional<uint32_t> ahead;  // the next frame's time stamp, where it comes before
        uint32_t lastTold = 0;          // which says nothing when it comes again
        std::optional<int64_t> stamp;   // the last one, as if it never wrapped; ms
        int64_t shift = 0;              // what was cut out of the time so far
        int64_t step = 40;              // between the last two frames
    };

    std::optional<int64_t> tell(const SP_FRAME_INFO& picture, uint32_t& stamp, uint32_t usualStep);
    static std::optional<int64_t> place(uint32_t stamp, uint32_t wrap, Stream& stream,
                                        const Stream& other);
    int64_t steady(int64_t now, int64_t usualStep);

    Stream m_pictures, m_sound;
    std::optional<int64_t> m_offset;  // from the source's time to ours, once it has told any
    int64_t m_now = 0;                // our time of the last picture, exactly
    // Where B pictures are kept, each comes behind the one that it is shown before. They take turns
    // in the order of decoding.
    bool m_keepsB = false;
    int64_t m_shown = 0;         // m_now of the last other picture
    uint32_t m_stamp = 0;        // the last picture's
    int64_t m_pictureCount = 0;  // without B pictures
    uint32_t m_second = 0;       // the time stamp of what is shown behind the first one
    Media::Steps m_steps;

    // The same in equal steps, whose length is the mean of `m_count` ones since `m_begin`.
    int64_t m_ticks = 0;
    int64_t m_step = 0;
    int64_t m_begin = 0;
    int64_t m_count = 0;
    int64_t m_exact = 0;      // where m_ticks should be
    int64_t m_otherStep = 0;  // the last one, if it was of another length
};

}  // namespace Norvale::Avremux
