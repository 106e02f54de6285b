#pragma once

#include "media/avremux/audio/PcmResample.h"
#include "media/common/SoundJoiner.h"
#include "platform/codec/Mp2Encoder.h"

namespace Norvale::Avremux {

// Turns a stream's sound into MPEG audio layer II for transport and program streams: at 16 kHz,
// with the channels of the first frame.
class CAudioToMpeg2 {
  public:
    static constexpr int kRate = 16000;

    // Whole frames, good until the next call. Those of sound that is MPEG audio already come back
    // as they are. Empty while samples collect, and for sound that can't be read.
    std::span<const uint8_t> Convert(const SGFrameInfo& sound, Time time = {});

    // The last frames before the end or a pause, filled up with silence.
    std::span<const uint8_t> finish();

    // When the first of the frames that came last is to be heard, in 90 kHz ticks. It follows the
    // one before, unless the sound's own times say otherwise.
    int64_t time() const { return m_time; }

  private:
    std::span<const uint8_t> timed(std::span<const uint8_t> frames);
    // Encodes blocks as long as so many samples wait.
    std::span<const uint8_t> encode(size_t atLeast);
    size_t block() const { return Codec::Mp2Encoder::kSamples * static_cast<size_t>(m_nAudioChn); }

    int m_nAudioChn = 0;  // 0: not begun
    CPcmResample m_resample;
    WaitingPcm m_waiting;
    Codec::Mp2Encoder m_encoder;
    Media::SoundJoiner m_joiner{Media::SoundJoiner::kFramed};  // of MPEG audio
    std::vector<uint8_t> m_frames;
    Time m_next;  // when the first frame to come begins, if that was told
    int64_t m_time = 0;
    Media::SoundClock m_clock;
    Media::Steps m_steps;
};

}  // namespace Norvale::Avremux
