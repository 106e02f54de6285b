#include "media/avremux/audio/AudioToMpeg2.h"

#include <algorithm>

namespace Norvale::Avremux {

using Codec::Mp2Encoder;

namespace {

struct FrameHead {
    size_t size;  // of the frame, in bytes; 0 when none begins here
    uint32_t rate;

    explicit FrameHead(std::span<const uint8_t> at) : size(0), rate(0) {
        constexpr uint16_t kKbits[2][16] = {
            {0, 8, 16, 24, 32, 40, 48, 56, 64, 80, 96, 112, 128, 144, 160},
            {0, 32, 48, 56, 64, 80, 96, 112, 128, 160, 192, 224, 256, 320, 384}};
        constexpr uint32_t kRates[4] = {44100, 48000, 32000};
        if (at.size() < 4 || at[0] != 0xFF || (at[1] & 0xF6) != 0xF4) return;
        const bool isMpeg1 = at[1] & 8;  // MPEG-2 has the lower rates
        rate = kRates[at[2] >> 2 & 3] / (isMpeg1 ? 1 : 2);
        if (rate) size = 144000u * kKbits[isMpeg1][at[2] >> 4] / rate + (at[2] >> 1 & 1);
    }
};

}  // namespace

uint32_t CAudioToMpeg2::ticksOf(std::span<const uint8_t> frames) {
    uint32_t ticks = 0;
    for (FrameHead head(frames); head.size; head = FrameHead(frames)) {
        ticks += static_cast<uint32_t>(Mp2Encoder::kSamples) * 90000 / head.rate;
        frames = frames.subspan(std::min(head.size, frames.size()));
    }
    return ticks;
}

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
