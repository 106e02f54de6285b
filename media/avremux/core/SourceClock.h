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
    // Where B pictures are kept, `ticks` tells when a picture is decoded. It is shown so much
    // later.
    int64_t delay = 0;
};

// A format whose time stamps are milliseconds, and what is peculiar about it.
struct Teller {
    int streamType;
    uint32_t wrap = 0;                               // 0: not before many hours have gone by
    bool picturesAhead = false, soundAhead = false;  // each stamp is that of the next frame

    // How much later than `before` a stamp is.
    uint32_t since(uint32_t before, uint32_t stamp) const {
        return wrap ? (stamp - before) % wrap : stamp - before;
    }
};
const Teller* tellerOf(const SP_FRAME_INFO& frame);  // null: the format tells none

// Puts the times of a source in order. What the parser gives wraps, jitters, stands still and
// jumps, and some formats tell a frame's time with the one before it. Steps back, and those of more
// than 5 seconds, as in recordings of events, count as one frame. Pictures without times are
// counted by their rate.
class SourceClock {
  public:
    // `rate`: of the last key picture.
    FrameTime picture(const SP_FRAME_INFO& frame, Media::PictureRate rate);
    FrameTime sound(const SP_FRAME_INFO& frame);

    // B pictures that others refer to stand behind the next picture. `first` is that one's own time
    // stamp, where only the picture before it would tell.
    void expectB(std::optional<uint32_t> first);

  private:
    struct Stream {
        std::optional<uint32_t> ahead;  // the next frame's time stamp, where it comes before
        uint32_t lastTold = 0;          // which says nothing when it comes again
        std::optional<int64_t> stamp;   // the last one, as if it never wrapped; ms
        int64_t shift = 0;              // what was cut out of the time so far
        int64_t step = 40;              // between the last two frames
    };

    std::optional<int64_t> tell(const SP_FRAME_INFO& picture, uint32_t& stamp, uint32_t usualStep);
    int64_t timeOfB(const Teller* teller, uint32_t stamp) const;
    static std::optional<int64_t> place(uint32_t stamp, uint32_t wrap, Stream& stream,
                                        const Stream& other);
    int64_t steady(int64_t now, int64_t usualStep);

    Stream m_pictures, m_sound;
    std::optional<int64_t> m_offset;  // from the source's time to ours, once it has told any
    int64_t m_now = 0;                // our time of the last picture, exactly
    uint32_t m_stamp = 0;             // the last picture's
    int64_t m_pictureCount = 0;

    // Where B pictures are kept, each comes behind the one that it is shown before. That one is
    // decoded once the one before it is shown.
    bool m_keepsB = false;
    int64_t m_shown = 0, m_shownBefore = 0;  // when the last two other pictures are shown
    uint32_t m_shownStamp = 0;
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
