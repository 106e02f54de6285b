#pragma once

#include <cstdint>
#include <memory>
#include <span>

struct SpeexResamplerState_;

namespace Norvale::Codec {

// Changes the sample rate of a stream of 16-bit PCM, whose samples of one moment stand side by
// side.
class Resampler {
  public:
    static constexpr int kHighestRate = 384000;

    // Begins a new stream unless nothing changes. False for a rate or channel count that can't be.
    bool setFormat(int inputRate, int outputRate, int channels);

    // No more samples than this come out for so many.
    size_t roomFor(size_t samples) const;

    // Returns how many samples were written.
    size_t convert(std::span<const int16_t> pcm, int16_t* out);

  private:
    struct Destroy {
        void operator()(SpeexResamplerState_* state) const;
    };

    int m_inputRate = 0;
    int m_outputRate = 0;
    int m_channels = 0;
    std::unique_ptr<SpeexResamplerState_, Destroy> m_state;  // null when the rates are equal
};

}  // namespace Norvale::Codec
