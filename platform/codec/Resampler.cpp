#include "platform/codec/Resampler.h"

#include <speex/speex_resampler.h>

#include <algorithm>

namespace Norvale::Codec {
namespace {
constexpr int kQuality = 4;  // of 10
}

void Resampler::Destroy::operator()(SpeexResamplerState_* state) const {
    speex_resampler_destroy(state);
}

bool Resampler::setFormat(int inputRate, int outputRate, int channels) {
    if (inputRate == m_inputRate && outputRate == m_outputRate && channels == m_channels)
        return true;
    for (int rate : {inputRate, outputRate})
        if (rate < 1 || rate > kHighestRate) return false;
    if (channels < 1 || channels > 64) return false;

    decltype(m_state) state;
    if (inputRate != outputRate) {
        state.reset(speex_resampler_init(static_cast<spx_uint32_t>(channels),
                                         static_cast<spx_uint32_t>(inputRate),
                                         static_cast<spx_uint32_t>(outputRate), kQuality, nullptr));
        if (!state) return false;
    }
    m_state = std::move(state);
    m_inputRate = inputRate;
    m_outputRate = outputRate;
    m_channels = channels;
    return true;
}

size_t Resampler::roomFor(size_t samples) const {
    if (!m_state) return samples;
    const auto channels = static_cast<size_t>(m_channels);
    const auto in = static_cast<size_t>(m_inputRate), out = static_cast<size_t>(m_outputRate);
    return (samples / channels * out / in + 2) * channels;
}

size_t Resampler::convert(std::span<const int16_t> pcm, int16_t* out) {
    if (!m_state) {
        std::copy(pcm.begin(), pcm.end(), out);
        return pcm.size();
    }
    const auto channels = static_cast<size_t>(m_channels);
    auto used = static_cast<spx_uint32_t>(pcm.size() / channels);
    auto made = static_cast<spx_uint32_t>(roomFor(pcm.size()) / channels);
    speex_resampler_process_interleaved_int(m_state.get(), pcm.data(), &used, out, &made);
    return made * channels;
}

}  // namespace Norvale::Codec
