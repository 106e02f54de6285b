#pragma once

#include <cstdint>
#include <deque>
#include <optional>
#include <vector>

#include "media/avpack/core/Frame.h"

namespace Norvale::Avpack {

// Frames behind what looks like a gap in the source's times, and all that came since, in their
// order. Where camera or network were only held up, frames catch up, and nothing is missing: each
// tells when those before it were due at the latest.
class WaitingFrames {
  public:
    struct Frame {
        SGFrameInfo info;
        std::vector<uint8_t> bytes;
        int64_t duration;             // of this and the other times: ticks
        std::optional<int64_t> told;  // the source's time
        std::optional<int64_t> due;   // the same without what it was held up
    };

    bool empty() const { return m_frames.empty(); }
    void put(const SGFrameInfo& frame, std::optional<int64_t> time, int64_t duration);
    const Frame& front() const { return m_frames.front(); }
    Frame takeFront();

    // Whether the first frame goes on now, though a gap of that length still seems to be before it.
    bool hasWaitedFor(int64_t gap) const;

  private:
    std::deque<Frame> m_frames;
    size_t m_nBytes = 0;
    int64_t m_now = 0;  // the source's time of the last one
};

}  // namespace Norvale::Avpack
