#pragma once

#include "media/avremux/audio/PcmResample.h"
#include "platform/codec/G711.h"

namespace Norvale::Avremux {

// Turns a stream's sound into G.711 A-law, mono at 8 kHz.
class CAudioToG711A {
  public:
    // Good until the next call. Empty for sound that can't be read.
    std::span<const uint8_t> Convert(const SGFrameInfo& sound) {
        const auto pcm = m_resample.Encode(sound, {8000, 1});
        m_code.resize(pcm.size());
        Codec::g711a_Encode(pcm, m_code.data());
        return m_code;
    }

  private:
    CPcmResample m_resample;
    std::vector<uint8_t> m_code;
};

}  // namespace Norvale::Avremux
