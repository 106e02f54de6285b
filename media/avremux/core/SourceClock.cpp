#include "media/avremux/core/SourceClock.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "media/avremux/core/Payload.h"

namespace Norvale::Avremux {

bool isB(const SP_FRAME_INFO& picture, const Told& told, std::optional<int64_t> lastOther) {
    if (picture.frameSubType == SP_FRAME_SUB_TYPE_VIDEO_B_FRAME) return true;
    const bool mayBe = picture.frameSubType == SP_FRAME_SUB_TYPE_VIDEO_P_FRAME;
    if (!mayBe || told.decoded || !told.shown || !lastOther) return false;
    constexpr int64_t kMostJitter = Media::kTicksPerSecond / 2, kFarBack = Media::kTicksPerSecond;
    const int64_t earlier = *lastOther - *told.shown;
    return earlier * std::max(picture.frameRate, 1) > kMostJitter && earlier < kFarBack;
}

FrameTime SourceClock::picture(const SP_FRAME_INFO& frame, const Told& told,
                               Media::PictureRate rate) {
    const auto usualStep = static_cast<int64_t>(rate.timeOf(1));
    const bool isB = Avremux::isB(frame, told, m_pictures.last);
    // The last picture may have been shown when this one is decoded. The clock doesn't stand still.
    if (told.decoded && !std::exchange(m_tellsDecoding, true) && told.decoded == m_pictures.last)
        --*m_pictures.last;
    m_tellsShown |= told.shown.has_value();
    const bool isAsDecoded = m_tellsDecoding || !m_tellsShown;
    // What rises from picture to picture.
    std::optional<int64_t> rising = isAsDecoded ? told.decoded : told.shown;
    if (isB && !isAsDecoded) rising.reset();
    if (const auto placed = place(rising, m_pictures, m_sound); placed && m_offset) {
        m_now = *placed + *m_offset;
    } else {
        const auto step = static_cast<int64_t>(m_steps.next(rate));
        m_now += step;
        if (placed)
            m_offset = m_now - *placed;
        else if (!told.shown)
            m_pictures.counted += step;
    }
    if (rising) m_shift = m_now - *rising;

    const int64_t shown = timeShown(told, isB, usualStep);
    m_stamp = static_cast<uint32_t>(told.shown.value_or(shown - m_shift) / kTicksPerMs);
    if (canBeLeftOut(frame)) {
        m_leavesOut = true;
        return {m_ticks, m_stamp};
    }
    const int64_t ordered = order(shown, usualStep);
    m_keepsB |= isB;
    int64_t decoded = m_keepsB ? ordered : shown;
    if (isAsDecoded && !m_leavesOut) decoded = m_now;
    m_isReordered |= shown != decoded;
    steady(decoded, usualStep, m_isReordered ? shown : INT64_MAX);
    return {m_ticks, m_stamp, m_isReordered ? std::max<int64_t>(shown - m_ticks, 0) : 0};
}

int64_t SourceClock::timeShown(const Told& told, bool isB, int64_t usualStep) {
    if (told.shown && told.decoded && !isB) m_delay = *told.shown - *told.decoded;
    // Sources that never tell have three B pictures in a row, like most: the first picture is shown
    // two steps behind its decoding, the others five.
    const int64_t delay = m_delay || !m_keepsB ? m_delay : usualStep * (m_shown ? 5 : 2);
    const int64_t shown = told.shown ? *told.shown + m_shift : m_now + delay;
    if (!isB) m_shownBefore = std::exchange(m_shown, shown);
    // Not all sources tell the time of B pictures; then it is halfway.
    const bool isExact = told.shown && told.decoded;
    const bool isWrong = isB && !isExact && (shown <= m_shownBefore || shown >= m_shown);
    return isWrong ? (m_shownBefore + m_shown) / 2 : shown;
}

// When a picture is decoded that is shown then: two that are shown earlier may stand behind it.
int64_t SourceClock::order(int64_t shown, int64_t usualStep) {
    if (m_step == 0) m_waiting = {shown - 3 * usualStep, shown - 2 * usualStep, shown - usualStep};
    m_waiting[0] = shown;
    std::ranges::sort(m_waiting);
    return m_waiting[0];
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
    int64_t step = stream.last ? *told - *stream.last : stream.step;
    if (step > 0) step = std::max<int64_t>(step - stream.counted, 0);
    stream.counted = 0;
    const bool isJump = step > kLongestStep || step < -kMostJitter;
    const bool hasOtherJumped = stream.shift != other.shift && step > kLongestStep / 5;
    // The streams stood together: their clock was set back, and the other one will follow. It has
    // led the way if it stepped back as far, but for the frames' lengths, and nothing was cut out.
    const bool isTogether = other.last && stream.shift == other.shift;
    const bool isSetBack = isTogether && step < -kLongestStep / 5 - other.step &&
                           std::abs(*stream.last - *other.last) < -step / 2 &&
                           std::abs(step - other.back) > kMostJitter + stream.step + other.step;
    if (isJump && isTogether) stream.back = isSetBack ? 0 : step;
    // Both streams go through the same gap, one of them first. Where one alone has a gap, the other
    // one tells that the time went by.
    if (isOtherNear && !isSetBack && (isJump || hasOtherJumped || !stream.last))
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
