#pragma once

#include <utility>

#include "media/avsplit/streams/PesPacket.h"

namespace Norvale::Avsplit {

// Pictures per second, by the times of the packets that they begin in. Where several begin in a
// packet, only the first has a time, and the step to the next time says nothing.
class MeasuredRate {
  public:
    // Moves the clock on.
    void addPacket(const CPESPacket& packet, PesClock& clock) {
        const uint32_t before = clock.pts;
        m_rate = packet.GetRate(clock);
        m_isNewStep = clock.pts != before;
        if (m_isNewStep) m_picturesInStep = std::exchange(m_pictures, 0);
    }
    // A picture begins, in the last packet or in front of it: where a packet has no more than the
    // first bytes of a picture, only the next one shows it.
    void addPicture(bool isInFront) {
        ++(isInFront && m_isNewStep ? m_picturesInStep : m_pictures);
    }
    // Above 0 if it is known.
    int get() const { return m_picturesInStep > 1 ? 0 : m_rate; }

  private:
    int m_rate = 0;
    bool m_isNewStep = false;  // the last packet has moved the clock
    int m_picturesInStep = 0;  // that began in the last step
    int m_pictures = 0;        // and since then
};

}  // namespace Norvale::Avsplit
