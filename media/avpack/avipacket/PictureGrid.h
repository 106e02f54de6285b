#pragma once

#include <cstdint>
#include <limits>
#include <optional>

#include "media/common/StreamClocks.h"

namespace Norvale::Avpack {

// Fits the pictures of a source that tells times, in 90 kHz ticks, to a file with one rate for all.
// That is their mean one without the gaps, which chunks without a picture fill.
//
// Where pictures begin to come less often, the rate stays: another one would move those before.
// Only when they come more often it has to change, and then it does move them.
class PictureGrid {
  public:
    // A picture of that time comes behind so many chunks. Returns how many are missing before it.
    uint32_t add(int64_t time, uint32_t chunks);
    // From the second picture on.
    Media::PictureRate rate() const;

    std::optional<int64_t> begin() const { return m_begin; }  // the time of the first picture

  private:
    std::optional<int64_t> m_begin;
    double m_from = 0;      // from there on steps are counted
    double m_count = 0;     // of steps, with those that gaps are long
    double m_mean = 0;      // of their lengths
    double m_expected = 0;  // when the last picture should have come, without its jitter
    double m_step = 0;      // from picture to picture in the file
    double m_longest = std::numeric_limits<double>::max();  // that leaves the others in their place
};

}  // namespace Norvale::Avpack
