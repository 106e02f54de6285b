#pragma once

#include <vector>

#include "media/avremux/core/StreamConv.h"
#include "platform/codec/Resampler.h"

namespace Norvale::Avremux {

struct PcmFormat {
    int rate;
    int channels;
};
inline PcmFormat formatOf(const SGFrameInfo& sound) {
    return {static_cast<int>(sound.sample_rate), static_cast<int>(sound.channels)};
}

// Reads a stream's sound, G.711 or PCM, as 16-bit PCM of the format that a target wants.
class CPcmResample {
  public:
    // The samples, good until the next call. Empty for sound that can't be read.
    std::span<const int16_t> Encode(const SGFrameInfo& sound, PcmFormat format);

  private:
    bool decode(std::span<const uint8_t> sound, uint32_t encodeType);
    bool Pcm16ReChannel(int from, int to);

    Codec::Resampler m_resampler;
    std::vector<int16_t> m_decoded;
    std::vector<int16_t> m_resampled;
};

// Samples that wait until an encoder has a whole block of them.
class WaitingPcm {
  public:
    void add(std::span<const int16_t> pcm) {
        m_samples.erase(m_samples.begin(), m_samples.begin() + static_cast<ptrdiff_t>(m_taken));
        m_samples.insert(m_samples.end(), pcm.begin(), pcm.end());
        m_taken = 0;
    }
    // Adds silence up to a whole number of blocks.
    void fill(size_t block) {
        if (size()) add(std::vector<int16_t>((block - size() % block) % block));
    }
    size_t size() const { return m_samples.size() - m_taken; }
    // How long they last, in 90 kHz ticks.
    int64_t ticks(PcmFormat format) const {
        const auto samples = static_cast<int64_t>(size());
        return samples ? samples * Media::kTicksPerSecond / (format.rate * format.channels) : 0;
    }
    // Good until the next add.
    const int16_t* take(size_t count) {
        m_taken += count;
        return m_samples.data() + m_taken - count;
    }

  private:
    std::vector<int16_t> m_samples;
    size_t m_taken = 0;
};

}  // namespace Norvale::Avremux
