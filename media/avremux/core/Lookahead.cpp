#include "media/avremux/core/Lookahead.h"

#include <algorithm>
#include <utility>

#include "media/avremux/core/Payload.h"

namespace Norvale::Avremux {
namespace {

constexpr size_t kMostHeld = 200;                              // frames, with the sound
constexpr int64_t kGap = 5 * int64_t{Media::kTicksPerSecond};  // which no B pictures fill

}  // namespace

void Lookahead::put(SP_FRAME_INFO& frame, const Told& told) {
    const bool isPicture = frame.frameType == SP_FRAME_TYPE_VIDEO;
    const bool mustWait = !m_isOver && (isPicture ? waits(frame, told) : !m_held.empty());
    if (!mustWait) return m_convert(frame, told);
    m_held.emplace_back(frame, told);
    if (m_held.size() == kMostHeld) release();
}

// Releases what another picture ends.
bool Lookahead::waits(const SP_FRAME_INFO& picture, const Told& told) {
    const bool isB = Avremux::isB(picture, told, m_last);
    if (isB && !m_held.empty()) {
        m_holdsB = true;
        if (!canBeLeftOut(picture)) {
            m_clock.expectB();
            m_isOver = true;
            release();
        }
        return !m_isOver;
    }
    const bool isExact = told.shown && told.decoded;
    const bool mayLead =
        !isB && !isExact && mayReferToB(static_cast<uint32_t>(picture.frameEncodeType));
    // The first two wait together: with B pictures the first one is decoded earlier as well.
    if (mayLead && m_others < 2) {
        ++m_others;
        m_last = told.shown;
        return true;
    }
    release();
    if (!mayLead || !told.shown) return false;
    m_step = *told.shown - std::exchange(m_last, told.shown).value_or(*told.shown);
    // Two B pictures at least, of which one refers to the other, leave room for themselves.
    const int64_t rate = std::max(picture.frameRate, 1);
    return m_step < kGap && 2 * m_step * rate > 5 * int64_t{Media::kTicksPerSecond} &&
           m_step > m_stepWithoutB;
}

void Lookahead::release() {
    if (!m_held.empty() && !std::exchange(m_holdsB, false))
        m_stepWithoutB = std::max(m_stepWithoutB, m_step);
    for (HeldFrame& held : std::exchange(m_held, {})) m_convert(held.info, held.told);
}

}  // namespace Norvale::Avremux
