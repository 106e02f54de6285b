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
        if (places <= 0) return times;
        const int64_t step = (*times.shown - m_shown) / places;
        const bool isGap = m_step && step > 3 * m_step;
        if (m_shown && step > 0 && !isGap) m_step = step;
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

    // Of the picture that is shown last, among those with a time of their own.
    int64_t m_shown = 0;
    int64_t m_displayPlace = 0;
    int64_t m_step = 0;  // from one place to the next; 0 while that isn't known
};

}  // namespace Norvale::Avsplit
