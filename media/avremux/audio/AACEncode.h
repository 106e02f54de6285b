#pragma once

#include "media/avremux/audio/PcmResample.h"
#include "platform/codec/AacEncoder.h"

namespace Norvale::Avremux {

// Turns a stream's sound into AAC frames with ADTS headers, in the format of the first frame, if
// AAC has its rate:
//     encoder.put(sound);
//     for (auto frame = encoder.next(); !frame.empty(); frame = encoder.next()) ...
class CAACEncode {
  public:
    // False for sound that can't be read.
    bool put(const SGFrameInfo& sound);
    // The next frame that is complete, good until the call after it; empty when there is none.
    std::span<const uint8_t> next();
    // Completes the last frames with silence. Sound that is put behind them begins a frame,
    // in front of which comes one of silence.
    void finish();
    PcmFormat format() const { return m_format; }
    // How far the next frame's beginning lies before that of sound that is put now, in 90 kHz
    // ticks.
    int64_t waiting() const;

  private:
    void addSilence(size_t samples) {
        m_waiting.add(std::vector<int16_t>(samples * static_cast<size_t>(m_format.channels)));
    }

    PcmFormat m_format{};  // all 0: no sound was put yet
    bool m_isBegun = false;
    int m_unheard = 0;  // frames to come that lie before the sound
    CPcmResample m_resample;
    WaitingPcm m_waiting;
    Codec::AacEncoder m_encoder;
};

}  // namespace Norvale::Avremux
