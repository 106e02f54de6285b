#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>

struct twolame_options_struct;

namespace Norvale::Codec {

// Encodes 16-bit PCM as MPEG audio layer II.
class Mp2Encoder {
  public:
    static constexpr size_t kSamples = 1152;  // of a frame, in each channel
    static constexpr size_t kDelay = 481;     // how many samples later the sound comes out

    // False for a format that the encoding doesn't have.
    bool setFormat(int sampleRate, int bitRate, int channels);

    // The frame of kSamples for each channel; good until the next one. Empty on failure.
    std::span<const uint8_t> encode(const int16_t* pcm);

  private:
    struct Destroy {
        void operator()(twolame_options_struct* state) const;
    };

    std::unique_ptr<twolame_options_struct, Destroy> m_state;
    uint8_t m_frame[4096];  // the longest has 1729 bytes
};

}  // namespace Norvale::Codec
