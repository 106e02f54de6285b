#include "media/avremux/audio/AudioToMpeg2.h"

#include <utility>

#include "media/common/MpegAudio.h"

namespace Norvale::Avremux {

using Codec::Mp2Encoder;

std::span<const uint8_t> CAudioToMpeg2::timed(std::span<const uint8_t> frames) {
    if (!frames.empty()) {
        m_time = m_clock.next(std::exchange(m_next, {}));
        m_clock.add(Media::ticksOf(frames, m_steps));
    }
    return frames;
}

std::span<const uint8_t> CAudioToMpeg2::Convert(const SGFrameInfo& sound, Time time) {
    if (isMpegAudio(sound)) {
        Media::JoinedSound joined =
            m_joiner.join(Media::SoundKind::MpegAudio, bytesOf(sound), time);
        if (!joined.frames.empty()) m_next = joined.frames[0].time;
        m_frames = std::move(joined.bytes);
        return timed(m_frames);
    }
    if (time) m_next = *time - m_waiting.ticks({kRate, m_nAudioChn});
    const int channels = m_nAudioChn ? m_nAudioChn : formatOf(sound).channels;
    const auto pcm = m_resample.Encode(sound, {kRate, channels});
    if (pcm.empty()) return {};
    if (!m_nAudioChn) {
        if (!m_encoder.setFormat(kRate, 160000, channels)) return {};
        m_nAudioChn = channels;
    }
    m_waiting.add(pcm);
    return timed(encode(block() + 1));
}

std::span<const uint8_t> CAudioToMpeg2::finish() {
    m_waiting.add(std::vector<int16_t>(Mp2Encoder::kDelay * static_cast<size_t>(m_nAudioChn)));
    m_waiting.fill(block());
    return timed(encode(block()));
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
