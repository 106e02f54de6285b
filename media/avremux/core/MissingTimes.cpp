#include "media/avremux/core/MissingTimes.h"

#include <algorithm>
#include <utility>

namespace Norvale::Avremux {
namespace {

constexpr size_t kMostHeld = 200;                              // frames, with the sound
constexpr int64_t kGap = 5 * int64_t{Media::kTicksPerSecond};  // no step is as long

bool isKey(const SP_FRAME_INFO& picture) {
    return picture.frameSubType == SP_FRAME_SUB_TYPE_VIDEO_I_FRAME;
}

}  // namespace

void MissingTimes::put(SP_FRAME_INFO& frame, const Told& told) {
    if (frame.frameType == SP_FRAME_TYPE_VIDEO) expectTimes(frame, told);
    if (m_expected || !m_held.empty()) {
        m_held.emplace_back(frame, told);
        m_tellsTimes &= m_held.size() < kMostHeld;
        if (m_expected == 0 || !m_tellsTimes) release();
        return;
    }
    Told filled = told;
    add(frame, filled);
    fill();
    m_next(frame, filled);
}

void MissingTimes::expectTimes(const SP_FRAME_INFO& picture, const Told& told) {
    m_hasB |= picture.frameSubType == SP_FRAME_SUB_TYPE_VIDEO_B_FRAME;
    m_tellsTimes |= told.shown.has_value();
    // Behind a key picture the rate may be another one, which takes two times to see.
    if (told.shown)
        m_expected = std::max(m_expected - 1, 0);
    else if (m_tellsTimes && told.sharesPacket && (told.displayPlace || !m_hasB))
        m_expected = std::max(m_expected, isKey(picture) ? 2 : 1);
}

void MissingTimes::release() {
    for (HeldFrame& held : m_held) add(held.info, held.told);
    fill();
    m_expected = 0;
    for (HeldFrame& held : std::exchange(m_held, {})) m_next(held.info, held.told);
}

void MissingTimes::add(const SP_FRAME_INFO& frame, Told& told) {
    if (frame.frameType != SP_FRAME_TYPE_VIDEO) return;
    ++m_pictures;
    const bool isInOrder = !m_hasB && (told.shown || told.sharesPacket || !told.rate);
    if (!told.displayPlace && !isInOrder) return;
    m_whenShown.push_back({told.displayPlace.value_or(m_pictures), told.shown, isKey(frame)});
    m_whenDecoded.push_back({m_pictures, told.decoded, isKey(frame)});
}

void MissingTimes::fill() {
    m_shown.fill(m_whenShown);
    m_decoded.fill(m_whenDecoded);
    m_whenShown.clear();
    m_whenDecoded.clear();
}

void MissingTimes::Course::fill(std::span<const Picture> pictures) {
    for (; !pictures.empty(); pictures = pictures.subspan(1)) {
        const Picture& picture = pictures.front();
        if (picture.time) {
            if (m_time) learnStep(picture, picture.isKey);
            goTo(picture);
        } else if (m_time) {
            lookAhead(pictures);
            if (m_step) picture.time = *m_time + (picture.place - m_place) * m_step;
        }
    }
}

// Recordings of events begin with a key picture, and so does another rate: what stands in front of
// it goes on as before, and the others lead to the next time.
void MissingTimes::Course::lookAhead(std::span<const Picture> pictures) {
    const auto isTold = [](const Picture& picture) { return picture.time.has_value(); };
    const auto isKey = [](const Picture& picture) { return picture.isKey; };
    const auto next = std::ranges::find_if(pictures, isTold);
    if (next == pictures.end()) return;
    if (!pictures.front().isKey) {
        learnStep(*next, std::any_of(pictures.begin(), next + 1, isKey));
        return;
    }
    goTo(*next);
    m_longest = INT64_MAX;
    const auto second = std::find_if(next + 1, pictures.end(), isTold);
    if (second != pictures.end()) learnStep(*second, std::any_of(next + 1, second + 1, isKey));
}

void MissingTimes::Course::goTo(const Picture& told) {
    m_longest = told.isKey ? INT64_MAX : 3 * stepTo(told);
    m_time = told.time;
    m_place = told.place;
    m_isKey = told.isKey;
}

// 0 where times or places go back, or nothing but a gap leads there.
int64_t MissingTimes::Course::stepTo(const Picture& told) const {
    if (!m_time || told.place <= m_place || *told.time <= *m_time) return 0;
    const int64_t step = (*told.time - *m_time) / (told.place - m_place);
    return step < kGap ? step : 0;
}

// A gap makes the step longer, and never shorter. Where key pictures alone have times, a step may
// be somewhat longer, and where none stands as well, or as long as the one before.
void MissingTimes::Course::learnStep(const Picture& told, bool hasKey) {
    const int64_t step = stepTo(told);
    int64_t longest = std::max(3 * m_step, m_longest);
    if (hasKey) longest = m_isKey && told.isKey ? 3 * m_step : m_step;
    if (step && (!m_step || step <= longest)) m_step = step;
}

}  // namespace Norvale::Avremux
