#include "media/avremux/core/SourceClock.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "media/avremux/core/Payload.h"

namespace Norvale::Avremux {

FrameTime SourceClock::picture(const SP_FRAME_INFO& frame, const Told& told,
                               Media::PictureRate rate) {
    const bool isB = frame.frameSubType == SP_FRAME_SUB_TYPE_VIDEO_B_FRAME;
    m_tellsDecoding |= told.decoded.has_value();
    // What rises from picture to picture.
    std::optional<int64_t> rising = m_tellsDecoding ? told.decoded : told.shown;
    if (isB && !m_tellsDecoding) rising.reset();
    if (const auto placed = place(rising, m_pictures, m_sound); placed && m_offset) {
        m_now = *placed + *m_offset;
    } else {
        m_now += static_cast<int64_t>(m_steps.next(rate));
        if (placed) m_offset = m_now - *placed;
    }
    if (rising) m_shift = m_now - *rising;

    int64_t shown = told.shown ? *told.shown + m_shift : m_now + m_delay;
    m_stamp = static_cast<uint32_t>((shown - m_shift) / kTicksPerMs);
    int64_t decoded = m_now;
    if (m_tellsDecoding) {
        if (!isB) m_delay = shown - decoded;
    } else if (isB && !isReference({frame.streamPointer, static_cast<size_t>(frame.streamLen)},
                                   static_cast<uint32_t>(frame.frameEncodeType))) {
        return {m_ticks, m_stamp};
    } else {
        decoded = order(shown, isB);
    }
    m_isReordered |= shown != decoded;
    steady(decoded, static_cast<int64_t>(rate.timeOf(1)), m_isReordered ? shown : INT64_MAX);
    return {m_ticks, m_stamp, m_isReordered ? std::max<int64_t>(shown - m_ticks, 0) : 0};
}

// When a picture is decoded, of which the source only tells when it is shown: two that are shown
// earlier may stand behind it. Not all sources tell the time of B pictures; then it is halfway.
int64_t SourceClock::order(int64_t& shown, bool isB) {
    m_keepsB |= isB;
    if (!isB)
        m_shownBefore = std::exchange(m_shown, shown);
    else if (shown <= m_shownBefore || shown >= m_shown)
        shown = (m_shownBefore + m_shown) / 2;
    m_waiting[0] = shown;
    std::ranges::sort(m_waiting);
    return m_keepsB ? m_waiting[0] : shown;
}

FrameTime SourceClock::sound(const Told& told) {
    if (!told.shown) return {{}, m_stamp};
    const auto stamp = static_cast<uint32_t>(*told.shown / kTicksPerMs);
    const std::optional<int64_t> placed = place(told.shown, m_sound, m_pictures);
    if (!placed || !m_offset) return {{}, stamp};
    return {*placed + *m_offset, stamp};
}

// Where a time lies on the source's clock without its gaps. None when it says nothing, as the one
// before was the same.
std::optional<int64_t> SourceClock::place(std::optional<int64_t> told, Stream& stream,
                                          const Stream& other) {
    constexpr int64_t kLongestStep = 5000 * kTicksPerMs, kMostJitter = 200 * kTicksPerMs;
    if (!told || told == stream.last) return {};

    const bool isOtherNear = other.last && std::abs(*told - *other.last) <= kLongestStep;
    const int64_t step = stream.last ? *told - *stream.last : stream.step;
    const bool isJump = step > kLongestStep || step < -kMostJitter;
    const bool hasOtherJumped = stream.shift != other.shift && step > kLongestStep / 5;
    // Both streams go through the same gap, one of them first. Where one alone has a gap, the other
    // one tells that the time went by.
    if (isOtherNear && (isJump || hasOtherJumped || !stream.last))
        stream.shift = other.shift;
    else if (isJump)
        stream.shift += step - stream.step;
    else if (!stream.last && other.last)
        stream.shift = *told - (*other.last - other.shift);
    else if (step > 0)
        stream.step = step;
    stream.last = told;
    return *told - stream.shift;
}

// Equal steps take less room in a file, and nobody sees a difference of less than half a picture.
// The step is the mean, from which single longer ones, where pictures are missing, are left out.
void SourceClock::steady(int64_t now, int64_t usualStep, int64_t latest) {
    if (m_step == 0) {
        m_step = usualStep;
        m_exact = m_begin = m_ticks = now;
        return;
    }
    const int64_t half = std::max<int64_t>(std::min(m_step, usualStep) / 2, 1);
    const auto isLike = [half](int64_t a, int64_t b) { return std::abs(a - b) <= half; };
    const int64_t step = now - std::exchange(m_exact, now);
    ++m_count;
    if (isLike(step, m_step)) {
        m_otherStep = 0;
    } else if (step > 0 && isLike(step, m_otherStep)) {  // twice: the pictures come at another rate
        m_step = step;
        m_begin = now - step;
        m_count = 1;
    } else {
        m_otherStep = step;
        m_begin += step - m_step;
    }
    const int64_t next = m_ticks + m_step;
    int64_t ticks = next;
    if (!isLike(now, next)) {
        m_step = std::max<int64_t>((now - m_begin) / m_count, 1);
        ticks = std::max(now, m_ticks + half);
    }
    m_ticks = std::max(std::min(ticks, latest), m_ticks + 1);
}

}  // namespace Norvale::Avremux
