#pragma once

#include <array>
#include <optional>

#include "media/avsplit/api/ToldFrame.h"

namespace Norvale::Avremux {

using Avsplit::Told;

// When a frame is to be shown or heard.
struct FrameTime {
    // In 90 kHz ticks; none for sound where the source doesn't tell. Pictures always have one, when
    // they are decoded, which rises, but for B pictures that can be left out.
    std::optional<int64_t> ticks;
    uint32_t stamp = 0;  // the source's own, in ms
    int64_t delay = 0;   // so much later than decoded the picture is shown
};

// Whether a picture is shown before the last other one, which stands in front of it. Not all
// sources mark these.
bool isB(const SP_FRAME_INFO& picture, const Told& told, std::optional<int64_t> lastOther);

// Places the times that a source tells on our clock. They jitter, stand still and jump: steps back,
// and those of more than 5 seconds, as in recordings of events, count as one frame. Pictures
// without times are counted by their rate.
class SourceClock {
  public:
    // `rate`: of the last key picture.
    FrameTime picture(const SP_FRAME_INFO& frame, const Told& told, Media::PictureRate rate);
    FrameTime sound(const Told& told);

    // B pictures that others refer to stand behind the next picture, in a source that doesn't tell
    // when pictures are decoded.
    void expectB() { m_keepsB = true; }

  private:
    static constexpr int64_t kTicksPerMs = Media::kTicksPerSecond / 1000;
    struct Stream {
        std::optional<int64_t> last;      // time told
        int64_t shift = 0;                // what was cut out of the time so far
        int64_t step = 40 * kTicksPerMs;  // between the last two frames
        int64_t counted = 0;              // for frames without a time since the last one
        int64_t back = 0;                 // the last step back that was left as it is
    };

    static std::optional<int64_t> place(std::optional<int64_t> told, Stream& stream,
                                        const Stream& other);
    int64_t timeShown(const Told& told, bool isB, int64_t usualStep);
    int64_t order(int64_t shown, int64_t usualStep);
    void steady(int64_t now, int64_t usualStep, int64_t latest);

    Stream m_pictures, m_sound;
    std::optional<int64_t> m_offset;  // from the source's time to ours, once it has told any
    int64_t m_now = 0;                // our time of the last picture, exactly
    int64_t m_shift = 0;              // from its own time to that
    int64_t m_delay = 0;              // of the last picture that is no B picture
    uint32_t m_stamp = 0;             // of the last picture
    bool m_tellsDecoding = false;
    bool m_tellsShown = false;  // if not of every picture
    bool m_isReordered = false;
    Media::Steps m_steps;

    // Of sources that don't tell when pictures are decoded, and of those with pictures that are
    // left out, without which the others are decoded more evenly.
    bool m_leavesOut = false;
    bool m_keepsB = false;
    int64_t m_shown = 0, m_shownBefore = 0;  // when the last two other pictures are shown
    std::array<int64_t, 3> m_waiting{};      // when pictures are shown, the earliest first

    // The same in equal steps, whose length is the mean of `m_count` ones since `m_begin`.
    int64_t m_ticks = 0;
    int64_t m_step = 0;
    int64_t m_begin = 0;
    int64_t m_count = 0;
    int64_t m_exact = 0;      // where m_ticks should be
    int64_t m_otherStep = 0;  // the last one, if it was of another length
};

}  // namespace Norvale::Avremux
