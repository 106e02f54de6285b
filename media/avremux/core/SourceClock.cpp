#include "media/avremux/core/SourceClock.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <utility>

#include "media/avremux/core/Payload.h"

namespace Norvale::Avremux {
namespace {

constexpr int64_t kTicksPerMs = Media::kTicksPerSecond / 1000;

constexpr Teller kTellers[] = {
    {SP_STREAM_TYPE_NVSTD, 1 << 16},
    {SP_STREAM_TYPE_SVC, 1 << 16},
    {SP_STREAM_TYPE_PS, 0, true},
    {SP_STREAM_TYPE_VOB, 0, true},
    {SP_STREAM_TYPE_TS, 0, true, true},
    {SP_STREAM_TYPE_FLV},
    {SP_STREAM_TYPE_RTP},
    {SP_STREAM_TYPE_RM},
    {SP_STREAM_TYPE_NVPS},
    {SP_STREAM_TYPE_HIK_PS},
    {SP_STREAM_TYPE_STAR},
};

}  // namespace

const Teller* tellerOf(const SP_FRAME_INFO& frame) {
    const auto found = std::ranges::find(kTellers, frame.streamType, &Teller::streamType);
    return found == std::end(kTellers) ? nullptr : found;
}

void SourceClock::expectB(std::optional<uint32_t> first) {
    m_keepsB = true;
    if (first) m_pictures.ahead = first;
}

// What the source tells of a picture, in its own time. `stamp` becomes the picture's own.
std::optional<int64_t> SourceClock::tell(const SP_FRAME_INFO& frame, uint32_t& stamp,
                                         uint32_t usualStep) {
    const Teller* const teller = tellerOf(frame);
    if (!teller) return {};
    const bool isB = frame.frameSubType == SP_FRAME_SUB_TYPE_VIDEO_B_FRAME;
    if (teller->picturesAhead)
        stamp = std::exchange(m_pictures.ahead, stamp).value_or(stamp - usualStep);
    const bool isNew = stamp != std::exchange(m_pictures.lastTold, stamp);
    // The first picture's own time is known once the one comes that is shown behind it.
    if (teller->picturesAhead && ++m_pictureCount == 3 && isB && !m_keepsB && m_pictures.stamp &&
        m_offset)
        *m_offset += (*m_pictures.stamp - stamp) * kTicksPerMs;
    // Times of the other pictures rise. They are as many pictures apart as came between.
    return isNew && !isB ? place(stamp, teller->wrap, m_pictures, m_sound) : std::nullopt;
}

FrameTime SourceClock::picture(const SP_FRAME_INFO& frame, Media::PictureRate rate) {
    const auto usualStep = static_cast<int64_t>(rate.timeOf(1));
    const bool isB = frame.frameSubType == SP_FRAME_SUB_TYPE_VIDEO_B_FRAME;
    auto stamp = static_cast<uint32_t>(frame.timeStamp);
    const std::optional<int64_t> told =
        tell(frame, stamp, static_cast<uint32_t>(usualStep / kTicksPerMs));
    if (told && m_offset) {
        m_now = *told * kTicksPerMs + *m_offset;
    } else {
        m_now += static_cast<int64_t>(m_steps.next(rate));
        if (told) m_offset = m_now - *told * kTicksPerMs;
    }
    const bool isKeptB =
        isB && isReference({frame.streamPointer, static_cast<size_t>(frame.streamLen)},
                           static_cast<uint32_t>(frame.frameEncodeType));
    m_keepsB |= isKeptB;
    int64_t delay = 0;
    if (!isB) {
        m_shownBefore = std::exchange(m_shown, m_now);
        m_shownStamp = stamp;
    }
    if (m_keepsB && m_step && (!isB || isKeptB)) {
        const int64_t shown = isB ? timeOfB(tellerOf(frame), stamp) : m_now;
        // Half a picture early, as steady() may give that much more. Less than all of it, as
        // sources tell whole milliseconds.
        const int64_t decoded = (isB ? shown : m_shownBefore) - usualStep / 2;
        delay = shown - steady(decoded, usualStep * 7 / 8);
    } else if (!isB) {
        steady(m_now, usualStep);
    }
    if (!m_offset) stamp = static_cast<uint32_t>((m_now - usualStep) / kTicksPerMs);
    m_stamp = stamp;
    return {m_ticks, stamp, delay};
}

// When a B picture is shown. Not all sources tell; then it is halfway.
int64_t SourceClock::timeOfB(const Teller* teller, uint32_t stamp) const {
    const int64_t earlier = teller ? teller->since(stamp, m_shownStamp) * kTicksPerMs : 0;
    const bool isBetween = earlier > 0 && earlier < m_shown - m_shownBefore;
    return isBetween ? m_shown - earlier : (m_shownBefore + m_shown) / 2;
}

FrameTime SourceClock::sound(const SP_FRAME_INFO& frame) {
    auto stamp = static_cast<uint32_t>(frame.timeStamp);
    const Teller* const teller = tellerOf(frame);
    if (!teller) return {{}, m_stamp};
    if (teller->soundAhead) {
        const auto before = static_cast<uint32_t>(durationOf(frame) / kTicksPerMs);
        stamp = std::exchange(m_sound.ahead, stamp).value_or(stamp - before);
    }
    if (stamp == std::exchange(m_sound.lastTold, stamp)) return {{}, stamp};
    const std::optional<int64_t> told = place(stamp, teller->wrap, m_sound, m_pictures);
    if (!told || !m_offset) return {{}, stamp};
    return {*told * kTicksPerMs + *m_offset, stamp};
}

// Where a time stamp lies, in milliseconds without wraps and gaps. None when it says nothing.
std::optional<int64_t> SourceClock::place(uint32_t stamp, uint32_t wrap, Stream& stream,
                                          const Stream& other) {
    constexpr int64_t kLongestStep = 5000, kMostJitter = 200;
    int64_t now = stamp;
    if (const auto& near = stream.stamp ? stream.stamp : other.stamp; near && wrap) {
        int64_t step = (stamp - static_cast<uint32_t>(*near)) % wrap;
        if (step > wrap - kLongestStep) step -= wrap;
        now = *near + step;
    }
    if (stamp == 0) return {};

    const bool isOtherNear = other.stamp && std::abs(now - *other.stamp) <= kLongestStep;
    const int64_t step = stream.stamp ? now - *stream.stamp : stream.step;
    const bool isJump = step > kLongestStep || step < -kMostJitter;
    const bool hasOtherJumped = stream.shift != other.shift && step > kLongestStep / 5;
    // Both streams go through the same gap, one of them first. Where one alone has a gap, the other
    // one tells that the time went by.
    if (isOtherNear && (isJump || hasOtherJumped || !stream.stamp))
        stream.shift = other.shift;
    else if (isJump)
        stream.shift += step - stream.step;
    else if (!stream.stamp && other.stamp)
        stream.shift = now - (*other.stamp - other.shift);
    else if (step > 0)
        stream.step = step;
    stream.stamp = now;
    return now - stream.shift;
}

// Equal steps take less room in a file, and nobody sees a difference of less than half a picture.
// The step is the mean, from which single longer ones, where pictures are missing, are left out.
int64_t SourceClock::steady(int64_t now, int64_t usualStep) {
    if (m_step == 0) {
        m_step = usualStep;
        m_exact = m_begin = now;
        return m_ticks = now;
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
    if (isLike(now, next)) return m_ticks = next;
    m_step = std::max<int64_t>((now - m_begin) / m_count, 1);
    return m_ticks = std::max(now, m_ticks + half);
}

}  // namespace Norvale::Avremux
