#pragma once

#include <algorithm>
#include <deque>

#include "media/avsplit/framework/Told.h"

namespace Norvale::Avsplit {

// Finds the times of pictures that are cut out of joined packets: a packet's time is that of the
// first picture that begins in it. When the others are shown follows from the order of display, if
// their headers tell it.
class PictureTimes {
  public:
    // Places are those in the joined stream.
    void add(int64_t place, const Told& times) { m_packets.push_back({place, times}); }
    Told take(int64_t place, std::optional<int64_t> displayPlace = {}) {
        Told times;
        for (; !m_packets.empty() && m_packets.front().place <= place; m_packets.pop_front())
            times = m_packets.front().times;
        if (!displayPlace) return times;
        const int64_t places = *displayPlace - m_displayPlace;
        if (!times.shown) {
            if (m_step) times.shown = m_shown + places * m_step;
            return times;
        }
        // A longer one may be a gap.
        const int64_t step = places ? (*times.shown - m_shown) / places : 0;
        if (m_shown && step > 0) m_step = m_step ? std::min(m_step, step) : step;
        m_shown = *times.shown;
        m_displayPlace = *displayPlace;
        return times;
    }

  private:
    struct Packet {
        int64_t place;
        Told times;
    };
    std::deque<Packet> m_packets;

    // Of the last picture with a time of its own.
    int64_t m_shown = 0;
    int64_t m_displayPlace = 0;
    int64_t m_step = 0;  // from one place to the next; 0 while that isn't known
};

}  // namespace Norvale::Avsplit
