#pragma once

#include "media/avremux/audio/PcmResample.h"
#include "platform/codec/Mp2Encoder.h"

namespace Norvale::Avremux {

// Turns a stream's sound into MPEG audio layer II for transport and program streams: at 16 kHz,
// with the channels of the first frame.
class CAudioToMpeg2 {
  public:
    static constexpr int kRate = 16000;

    // Whole frames, good until the next call. Sound that is layer II already comes back as it is.
    // Empty while samples collect, and for sound that can't be read.
    std::span<const uint8_t> Convert(std::span<const uint8_t> sound, const CONV_FRAME_INFO& info);

    // How long frames last, in 90 kHz ticks. Those of the source may have any rate.
    static uint32_t ticksOf(std::span<const uint8_t> frames);

  private:
    int m_nAudioChn = 0;  // 0: not begun
    CPcmResample m_resample;
    WaitingPcm m_waiting;
    Codec::Mp2Encoder m_encoder;
    std::vector<uint8_t> m_frames;
};

}  // namespace Norvale::Avremux
