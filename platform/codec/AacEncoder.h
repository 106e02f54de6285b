#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>

namespace Norvale::Codec {

// Encodes 16-bit PCM as AAC with ADTS headers.
class AacEncoder {
  public:
    static constexpr size_t kSamples = 1024;  // of a frame, in each channel
    static constexpr size_t kDelay = 1600;    // how many samples later the sound comes out

    AacEncoder();
    ~AacEncoder();

    // False for a format that the encoding doesn't have.
    bool setFormat(int sampleRate, int bitRate, int channels);

    // The frame of kSamples for each channel; good until the next one. Empty on failure.
    std::span<const uint8_t> encode(const int16_t* pcm);

  private:
    struct Library;
    std::unique_ptr<Library> m_library;
    size_t m_channels = 0;
    uint8_t m_frame[2048];  // the longest has 768 bytes for each channel
};

}  // namespace Norvale::Codec
