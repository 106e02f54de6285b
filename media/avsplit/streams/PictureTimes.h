#pragma once

#include <algorithm>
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
    // The same where a packet may begin behind the first zero of the picture's start code. Its time
    // is then that of this picture, unless the next one begins in it too. `end`: of what has come.
    Told take(int64_t picture, int64_t next, int64_t end) {
        const auto packet = std::ranges::lower_bound(m_packets, picture + 1, {}, &Packet::place);
        if (packet != m_packets.end() && packet->place == picture + 1 && packet->times.shown) {
            const int64_t packetEnd = packet + 1 == m_packets.end() ? end : packet[1].place;
            if (packetEnd <= next + 1) ++picture;
        }
        return take(picture);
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
