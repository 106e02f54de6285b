#include "media/avpack/avipacket/PictureGrid.h"

#include <algorithm>
#include <cmath>

namespace Norvale::Avpack {

using Media::kTicksPerSecond;
using Media::PictureRate;

uint32_t PictureGrid::add(int64_t time, uint32_t chunks) {
    if (!m_begin) {
        m_begin = m_last = time;
        return 0;
    }
    constexpr double kGap = 1.8;  // steps; sources that jitter may take more than one and a half
    constexpr double kShortest = kTicksPerSecond / 100.;
    const auto step = static_cast<double>(time - m_last);
    const auto passed = static_cast<double>(time - *m_begin);
    if (m_count == 1 && m_sum > kTicksPerSecond && 3 * step < m_sum)
        m_sum = m_count = 0;  // that was a gap
    const double usual = m_count ? m_sum / m_count : 0;
    // B pictures may be decoded close behind others: such a step is measured with the next one.
    if (step >= (m_count ? usual / 4 : kShortest)) {
        m_last = time;
        if (m_count == 0 || step < kGap * usual) {
            m_sum += step;
            ++m_count;
        }
    }
    if (m_count == 0) return 0;

    const double mean = m_sum / m_count;
    m_step = m_step > 0 ? std::min(mean, std::max(m_step, m_longest)) : mean;
    // No picture comes later than that, however many there are.
    const double latest = passed + kTicksPerSecond / 20. + m_step / 2;
    m_step = std::min(m_step, latest / chunks);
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
