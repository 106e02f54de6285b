#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "media/avremux/core/HeldFrame.h"
#include "media/avremux/core/SourceClock.h"

namespace Norvale::Avremux {

// Holds a picture back while B pictures may follow, with everything up to the next other picture:
// where others refer to one of these, the picture in front has to be decoded earlier. The clock
// goes on in that way, so that nothing waits any more then; nor does it in streams without B
// pictures.
class Lookahead {
  public:
    using Convert = std::function<void(SP_FRAME_INFO&, const Told&)>;
    Lookahead(SourceClock& clock, Convert convert)
        : m_clock(clock), m_convert(std::move(convert)) {}

    // Frames are converted in their order, now or in a later call.
    void put(SP_FRAME_INFO& frame, const Told& told);
    void release();  // what is held

  private:
    bool waits(const SP_FRAME_INFO& picture, const Told& told);

    SourceClock& m_clock;
    const Convert m_convert;
    std::vector<HeldFrame> m_held;
    bool m_holdsB = false;
    bool m_isOver = false;          // the clock knows of kept B pictures
    int m_others = 0;               // pictures that B pictures may follow, up to two
    std::optional<int64_t> m_last;  // when the last other picture is shown
    int64_t m_step = 0;             // from there to the picture held
    int64_t m_stepWithoutB = 0;     // the longest one behind which no B picture came
};

}  // namespace Norvale::Avremux
