#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "media/avremux/core/SourceClock.h"

namespace Norvale::Avremux {

// Holds a picture back while B pictures may follow, with everything up to the next other picture:
// where others refer to one of these, the picture in front has to be decoded earlier. The clock
// goes on in that way, so that nothing waits any more then; nor does it in streams without B
// pictures.
class Lookahead {
  public:
    using Convert = std::function<void(SP_FRAME_INFO&)>;
    Lookahead(SourceClock& clock, Convert convert)
        : m_clock(clock), m_convert(std::move(convert)) {}

    // Frames are converted in their order, now or in a later call.
    void put(SP_FRAME_INFO& frame);
    void release();  // what is held

  private:
    struct Held {
        explicit Held(const SP_FRAME_INFO& info);
        Held(Held&&) = default;  // a copy would point to the other's bytes
        SP_FRAME_INFO info;
        std::vector<uint8_t> frame, stream;
    };

    bool waits(const SP_FRAME_INFO& picture);
    std::optional<uint32_t> firstStamp() const;

    SourceClock& m_clock;
    const Convert m_convert;
    std::vector<Held> m_held;
    std::vector<uint32_t> m_stamps;  // of the pictures held
    bool m_holdsFirst = false;       // the stream's first picture, whose own time stamp isn't told
    bool m_holdsKeptB = false;
    bool m_isOver = false;           // the clock knows of kept B pictures
    std::optional<uint32_t> m_last;  // the time stamp to which that of the next picture is compared
    uint32_t m_step = 0;             // from there to the picture held
    uint32_t m_stepWithoutB = 0;     // the longest one behind which no B picture came
};

}  // namespace Norvale::Avremux
