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
    // Completes the last frame with silence.
    void finish();
    PcmFormat format() const { return m_format; }
    // How far the next frame's beginning lies before that of sound that is put now, in 90 kHz
    // ticks.
    int64_t waiting() const { return m_waiting.ticks(m_format); }

  private:
    PcmFormat m_format{};  // all 0: not begun
    CPcmResample m_resample;
    WaitingPcm m_waiting;
    Codec::AacEncoder m_encoder;
};

}  // namespace Norvale::Avremux
