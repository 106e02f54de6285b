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
    int64_t m_last = 0;
    double m_sum = 0;  // of `m_count` steps without gaps
    int m_count = 0;
    double m_step = 0;                                      // from picture to picture in the file
    double m_longest = std::numeric_limits<double>::max();  // that leaves the others in their place
};

}  // namespace Norvale::Avpack
