#include "media/avpack/avipacket/PictureGrid.h"

#include <algorithm>
#include <cmath>

namespace Norvale::Avpack {

using Media::kTicksPerSecond;
using Media::PictureRate;

uint32_t PictureGrid::add(int64_t time, uint32_t chunks) {
    if (!m_begin) {
        m_begin = time;
        m_from = m_expected = static_cast<double>(time);
        return 0;
    }
    const auto now = static_cast<double>(std::max(time, *m_begin));
    const double passed = now - static_cast<double>(*m_begin);
    const double step = now - m_expected;
    if (m_count == 1 && m_mean > kTicksPerSecond && 3 * step < m_mean) {
        m_from = m_expected;  // that was a gap
        m_count = 0;
    }
    if (m_count == 0) {
        constexpr double kShortest = kTicksPerSecond / 100.;
        if (step < kShortest) return 0;
        m_mean = step;
    }
    // Jitter and B pictures, which are decoded close behind others, make steps that say nothing
    // alone: each picture is one step from where the last one should have been, or several.
    constexpr double kSeveral = 1.9, kGap = 4.5;
    double steps = step / m_mean;
    if (steps < kSeveral)
        steps = 1;
    else if (steps < kGap)
        steps = std::round(steps);
    m_count += steps;
    m_expected += steps * m_mean;
    m_expected += (now - m_expected) / 10;
    m_mean = std::max(now - m_from, 1.) / m_count;

    m_step = m_step > 0 ? std::min(m_mean, std::max(m_step, m_longest)) : m_mean;
    // No picture comes later than that, however many there are.
    const double latest = passed + kTicksPerSecond / 20. + m_step / 2;
    // Only damaged sources have more of them than a thousand a second.
    m_step = std::max(std::min(m_step, latest / chunks), kTicksPerSecond / 1000.);
    const auto place =
        static_cast<uint32_t>(std::lround(passed * rate().perSecond() / kTicksPerSecond));
    const uint32_t missing = std::max(place, chunks) - chunks;
    m_longest = std::min(m_longest, latest / (chunks + missing));
    return missing;
}

// A whole number if one fits: readers divide without a rest.
PictureRate PictureGrid::rate() const {
    if (m_step == 0) return {};
    const double whole = std::max(std::round(kTicksPerSecond / m_step), 1.);
    const double atWhole = kTicksPerSecond / whole;
    if (std::abs(atWhole - m_step) <= m_step / 4000 && atWhole <= std::max(m_step, m_longest))
        return {static_cast<uint32_t>(whole), 1};
    constexpr uint32_t kFine = 100;  // parts of a tick
    const double scale = std::min(m_step * kFine, double{UINT32_MAX});
    return {kFine * kTicksPerSecond, static_cast<uint32_t>(scale)};
}

}  // namespace Norvale::Avpack
