#pragma once

#include <deque>

#include "media/avsplit/framework/Told.h"

namespace Norvale::Avsplit {

// Finds the times of pictures that are cut out of joined packets: a packet's time is that of the
// first picture that begins in it, and the others there have none. Places are those in the joined
// stream.
class PictureTimes {
  public:
    void add(int64_t place, const Told& times) { m_packets.push_back({place, times}); }
    Told take(int64_t picture) {
        Told times;
        times.sharesPacket = true;
        for (; !m_packets.empty() && m_packets.front().place <= picture; m_packets.pop_front())
            times = m_packets.front().times;
        return times;
    }

    // Whether a picture begins in front of the last packet.
    bool isInFront(int64_t picture) const {
        return !m_packets.empty() && m_packets.back().place > picture;
    }

  private:
    struct Packet {
        int64_t place;
        Told times;
    };
    std::deque<Packet> m_packets;
};

}  // namespace Norvale::Avsplit
