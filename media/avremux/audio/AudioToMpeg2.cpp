#include "media/avremux/audio/AudioToMpeg2.h"

#include <algorithm>

namespace Norvale::Avremux {

using Codec::Mp2Encoder;

namespace {

struct FrameHead {
    static constexpr size_t kSize = 4;

    size_t size = 0;  // of the frame, in bytes; 0 when none begins here
    uint32_t samples = 0;
    uint32_t rate = 0;

    // Sources name layer III like layer II.
    explicit FrameHead(std::span<const uint8_t> at) {
        constexpr uint16_t kKbits[3][16] = {
            {0, 8, 16, 24, 32, 40, 48, 56, 64, 80, 96, 112, 128, 144, 160},
            {0, 32, 40, 48, 56, 64, 80, 96, 112, 128, 160, 192, 224, 256, 320},
            {0, 32, 48, 56, 64, 80, 96, 112, 128, 160, 192, 224, 256, 320, 384}};
        constexpr uint32_t kRates[4] = {44100, 48000, 32000};
        if (at.size() < kSize || at[0] != 0xFF || (at[1] & 0xF0) != 0xF0) return;
        const int layer = 4 - (at[1] >> 1 & 3);
        const bool isMpeg1 = at[1] & 8;  // MPEG-2 has the lower rates
        if (layer != 2 && layer != 3) return;
        rate = kRates[at[2] >> 2 & 3] / (isMpeg1 ? 1 : 2);
        const uint32_t kbits = kKbits[isMpeg1 ? 4 - layer : 0][at[2] >> 4];
        if (!rate || !kbits) return;
        samples = layer == 3 && !isMpeg1 ? 576 : 1152;
        size = samples / 8 * 1000 * kbits / rate + (at[2] >> 1 & 1);
    }
};

}  // namespace

uint32_t CAudioToMpeg2::ticksOf(std::span<const uint8_t> frames) {
    uint32_t ticks = 0;
    for (FrameHead head(frames); head.size; head = FrameHead(frames)) {
        m_tickRest += head.samples * 90000;
        ticks += m_tickRest / head.rate;
        m_tickRest %= head.rate;
        frames = frames.subspan(std::min(head.size, frames.size()));
    }
    return ticks;
}

// Sound has such bytes as headers by chance. One is trusted at the beginning of a piece and behind
// a frame; elsewhere another one must follow where the frame ends.
std::span<const uint8_t> CAudioToMpeg2::join(std::span<const uint8_t> piece) {
    m_source.insert(m_source.end(), piece.begin(), piece.end());
    m_frames.clear();
    std::span<const uint8_t> left = m_source;
    while (left.size() >= FrameHead::kSize) {
        const size_t size = FrameHead(left).size;
        const bool isTrusted = m_isInStep || left.size() == piece.size();
        if (size + (isTrusted ? 0 : FrameHead::kSize) > left.size()) break;
        m_isInStep = size && (isTrusted || FrameHead(left.subspan(size)).size);
        const size_t taken = m_isInStep ? size : 1;
        if (m_isInStep)
            m_frames.insert(m_frames.end(), left.begin(), left.begin() + ptrdiff_t(taken));
        left = left.subspan(taken);
    }
    m_source.erase(m_source.begin(), m_source.end() - ptrdiff_t(left.size()));
    return m_frames;
}

std::span<const uint8_t> CAudioToMpeg2::Convert(const SGFrameInfo& sound) {
    if (sound.frame_encode == Avpack::SG_ENCODE_AUDIO_MP2) return join(bytesOf(sound));
    const int channels = m_nAudioChn ? m_nAudioChn : formatOf(sound).channels;
    const auto pcm = m_resample.Encode(sound, {kRate, channels});
    if (pcm.empty()) return {};
    if (!m_nAudioChn) {
        if (!m_encoder.setFormat(kRate, 160000, channels)) return {};
        m_nAudioChn = channels;
    }
    m_waiting.add(pcm);
    return encode(block() + 1);
}

std::span<const uint8_t> CAudioToMpeg2::finish() {
    m_waiting.fill(block());
    return encode(block());
}

std::span<const uint8_t> CAudioToMpeg2::encode(size_t atLeast) {
    m_frames.clear();
    while (m_waiting.size() && m_waiting.size() >= atLeast) {
        const auto frame = m_encoder.encode(m_waiting.take(block()));
        m_frames.insert(m_frames.end(), frame.begin(), frame.end());
    }
    return m_frames;
}

}  // namespace Norvale::Avremux
