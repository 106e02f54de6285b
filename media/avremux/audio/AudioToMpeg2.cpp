#include "media/avremux/audio/AudioToMpeg2.h"

namespace Norvale::Avremux {

using Codec::Mp2Encoder;

std::span<const uint8_t> CAudioToMpeg2::Convert(std::span<const uint8_t> sound,
                                                const CONV_FRAME_INFO& info) {
    if (info.frameEncodeType == SP_ENCODE_AUDIO_MP2) return sound;
    const int channels = m_nAudioChn ? m_nAudioChn : info.channels;
    const auto pcm = m_resample.Encode(sound, info, {kRate, channels});
    if (pcm.empty()) return {};
    if (!m_nAudioChn) {
        if (!m_encoder.setFormat(kRate, 160000, channels)) return {};
        m_nAudioChn = channels;
    }
    m_waiting.add(pcm);
    m_frames.clear();
    const size_t block = Mp2Encoder::kSamples * static_cast<size_t>(channels);
    while (m_waiting.size() > block) {
        const auto frame = m_encoder.encode(m_waiting.take(block));
        m_frames.insert(m_frames.end(), frame.begin(), frame.end());
    }
    return m_frames;
}

}  // namespace Norvale::Avremux
