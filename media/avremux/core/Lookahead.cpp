#include "media/avremux/core/Lookahead.h"

#include <algorithm>
#include <utility>

#include "media/avremux/core/Payload.h"

namespace Norvale::Avremux {
namespace {

constexpr size_t kMostHeld = 200;  // frames, with the sound
constexpr uint32_t kGap = 5000;    // ms, which no B pictures fill

bool isB(const SP_FRAME_INFO& picture) {
    return picture.frameSubType == SP_FRAME_SUB_TYPE_VIDEO_B_FRAME;
}

std::vector<uint8_t> copyOf(const uint8_t* bytes, int32_t size) {
    return bytes && size > 0 ? std::vector<uint8_t>(bytes, bytes + size) : std::vector<uint8_t>();
}

}  // namespace

Lookahead::Held::Held(const SP_FRAME_INFO& info)
    : info(info),
      frame(copyOf(info.framePointer, info.frameLen)),
      stream(copyOf(info.streamPointer, info.streamLen)) {
    this->info.framePointer = frame.data();
    this->info.streamPointer = stream.data();
}

void Lookahead::put(SP_FRAME_INFO& frame) {
    if (m_isOver) return m_convert(frame);
    const bool isPicture = frame.frameType == SP_FRAME_TYPE_VIDEO;
    const bool mustWait = isPicture ? waits(frame) : !m_held.empty();
    if (!mustWait || m_isOver) return m_convert(frame);
    m_held.emplace_back(frame);
    if (isPicture) m_stamps.push_back(static_cast<uint32_t>(frame.timeStamp));
    if (m_held.size() == kMostHeld) release();
}

// Releases what another picture ends.
bool Lookahead::waits(const SP_FRAME_INFO& picture) {
    const Teller* const teller = tellerOf(picture);
    const auto encode = static_cast<uint32_t>(picture.frameEncodeType);
    if (!teller || !mayReferToB(encode)) {
        release();
        return false;
    }
    const auto stamp = static_cast<uint32_t>(picture.timeStamp);
    if (isB(picture)) {
        if (teller->picturesAhead) m_last = stamp;
        m_holdsKeptB |=
            !m_held.empty() &&
            isReference({picture.streamPointer, static_cast<size_t>(picture.streamLen)}, encode);
        return !m_held.empty();
    }
    const std::optional<uint32_t> last = std::exchange(m_last, stamp);
    const uint32_t step = last ? teller->since(*last, stamp) : 0;
    if (teller->picturesAhead) {
        const bool leadsB = static_cast<int32_t>(step) < 0;  // the next one is shown earlier
        if (!(leadsB && m_holdsFirst && m_stamps.size() == 1)) release();
        m_holdsFirst |= !last;
        return leadsB || !last;
    }
    release();
    // Two B pictures at least, of which one refers to the other, leave room for themselves.
    const auto rate = static_cast<uint32_t>(std::max(picture.frameRate, 1));
    m_step = step;
    return step < kGap && 2 * step * rate > 5 * 1000 && step > m_stepWithoutB;
}

void Lookahead::release() {
    if (m_held.empty()) return;
    if (m_holdsKeptB) {
        m_clock.expectB(firstStamp());
        m_isOver = true;
    } else if (m_stamps.size() == 1) {
        m_stepWithoutB = std::max(m_stepWithoutB, m_step);
    }
    for (Held& held : std::exchange(m_held, {})) m_convert(held.info);
    m_stamps.clear();
    m_holdsFirst = false;
}

// Each picture held tells the next one's. The first one is shown just before the earliest of these.
std::optional<uint32_t> Lookahead::firstStamp() const {
    if (!m_holdsFirst || m_stamps.size() < 3) return {};
    const auto [earliest, latest] = std::minmax_element(m_stamps.begin(), m_stamps.end() - 1);
    const auto steps = static_cast<uint32_t>(m_stamps.size() - 2);
    return *earliest - (*latest - *earliest) / steps;
}

}  // namespace Norvale::Avremux
