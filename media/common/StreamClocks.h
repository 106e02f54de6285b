#pragma once

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <optional>

// How writers count the time of pictures and of sound, in ticks of 90 kHz unless they say
// otherwise.
namespace Norvale::Media {

inline constexpr uint32_t kTicksPerSecond = 90000;

inline uint32_t inMilliseconds(int64_t ticks) {
    return static_cast<uint32_t>(ticks / 90);
}

// Pictures a second, as a fraction.
struct PictureRate {
    uint32_t pictures = 25;
    uint32_t seconds = 1;

    constexpr PictureRate() = default;
    constexpr PictureRate(uint32_t pictures, uint32_t seconds)
        : pictures(pictures), seconds(seconds) {}
    // Whole rates are all that hosts and parsers know. 23, 29 and 59 are what is left of 23.976,
    // 29.97 and 59.94. What doesn't tell its rate has the usual one.
    explicit constexpr PictureRate(uint32_t whole) {
        const bool isCut = whole == 23 || whole == 29 || whole == 59;
        if (whole) pictures = isCut ? (whole + 1) * 1000 : whole;
        if (isCut) seconds = 1001;
    }

    constexpr double perSecond() const { return double(pictures) / seconds; }
    // From the beginning to the picture of that number; ticks are parts of a second.
    constexpr uint64_t timeOf(uint64_t number, uint32_t ticks = kTicksPerSecond) const {
        return number * seconds * ticks / pictures;
    }
    bool operator==(const PictureRate&) const = default;
};

// Steps of whole ticks, of which the fractions are carried on.
class Steps {
  public:
    // `amount` parts, of which a tick has `perTick`; what was carried of other parts is dropped.
    uint64_t next(uint64_t amount, uint64_t perTick) {
        if (perTick != m_perTick) m_rest = 0;
        m_perTick = perTick;
        m_rest += amount;
        const uint64_t step = m_rest / perTick;
        m_rest %= perTick;
        return step;
    }
    uint64_t next(PictureRate rate) {
        return next(uint64_t{kTicksPerSecond} * rate.seconds, rate.pictures);
    }

  private:
    uint64_t m_perTick = 1;
    uint64_t m_rest = 0;
};

// How far a picture is behind the last one: what the frame rate says, or so many ticks, where the
// source's own clock tells.
class PictureStep {
  public:
    PictureStep(uint32_t rate) : m_rate(rate) {}  // 0: none
    static PictureStep ofTicks(int64_t ticks, int64_t delay = 0) {
        PictureStep step(0);
        step.m_ticks = static_cast<uint64_t>(ticks);
        step.m_delay = delay;
        return step;
    }
    bool isNone() const { return !m_rate && !m_ticks; }
    // How much later than decoded the picture is shown.
    int64_t delay() const { return m_delay; }
    uint64_t count(Steps& steps) const {
        return m_rate ? steps.next(PictureRate(m_rate)) : m_ticks;
    }

  private:
    uint32_t m_rate;
    uint64_t m_ticks = 0;
    int64_t m_delay = 0;
};

// Where pieces of sound begin that follow one another, while the source tells times as well. These
// jitter, which a listener would hear: only what is further off is believed.
class SoundClock {
  public:
    static constexpr int64_t kMostJitter = kTicksPerSecond / 20;

    SoundClock() : SoundClock(kTicksPerSecond) {}
    explicit SoundClock(uint32_t ticksPerSecond)
        : m_mostJitter(kMostJitter * ticksPerSecond / kTicksPerSecond) {}

    // The time of the next piece. `told` is the source's, if it knows.
    int64_t next(std::optional<int64_t> told) {
        if (told && (!m_isSet || std::abs(*told - m_end) > m_mostJitter)) {
            // No piece ends at once. Those in front of the first time were only counted.
            m_end = m_isSet ? std::max(*told, m_begin + (m_end - m_begin) / 2) : *told;
            m_isSet = true;
        }
        return m_begin = m_end;
    }
    void add(uint64_t duration) { m_end += static_cast<int64_t>(duration); }
    void moveTo(int64_t time) {
        m_end = time;
        m_isSet = true;
    }

  private:
    int64_t m_mostJitter;
    int64_t m_begin = 0;  // of the last piece
    int64_t m_end = 0;
    bool m_isSet = false;
};

}  // namespace Norvale::Media
