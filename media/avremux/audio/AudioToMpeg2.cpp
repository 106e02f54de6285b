#include "media/avremux/audio/AudioToMpeg2.h"

#include <algorithm>
#include <utility>

#include "media/common/MpegAudio.h"

namespace Norvale::Avremux {

using Codec::Mp2Encoder;
using Media::MpegAudioHead;

std::span<const uint8_t> CAudioToMpeg2::timed(std::span<const uint8_t> frames) {
    if (!frames.empty()) {
        m_time = m_clock.next(std::exchange(m_next, {}));
        m_clock.add(Media::ticksOf(frames, m_steps));
    }
    return frames;
}

// Sound has such bytes as headers by chance. One is trusted at the beginning of a piece and behind
// a frame; elsewhere another one must follow where the frame ends.
std::span<const uint8_t> CAudioToMpeg2::join(std::span<const uint8_t> piece) {
    m_source.insert(m_source.end(), piece.begin(), piece.end());
    m_frames.clear();
    std::span<const uint8_t> left = m_source;
    while (left.size() >= MpegAudioHead::kSize) {
        const size_t size = MpegAudioHead(left).size;
        const bool isTrusted = m_isInStep || left.size() == piece.size();
        if (size + (isTrusted ? 0 : MpegAudioHead::kSize) > left.size()) break;
        m_isInStep = size && (isTrusted || MpegAudioHead(left.subspan(size)).size);
        const size_t taken = m_isInStep ? size : 1;
        if (m_isInStep)
            m_frames.insert(m_frames.end(), left.begin(), left.begin() + ptrdiff_t(taken));
        left = left.subspan(taken);
    }
    m_source.erase(m_source.begin(), m_source.end() - ptrdiff_t(left.size()));
    return m_frames;
}

std::span<const uint8_t> CAudioToMpeg2::Convert(const SGFrameInfo& sound, Time time) {
    if (sound.frame_encode == Avpack::SG_ENCODE_AUDIO_MP2) {
        const bool isBegun = !m_source.empty();
        const auto frames = join(bytesOf(sound));
        // A piece has the time of the first frame that begins in it, and none otherwise.
        if (const MpegAudioHead head(frames); time && isBegun && head.size) {
            *time -= int64_t{head.samples} * Media::kTicksPerSecond / head.rate;
            if (frames.size() == head.size && m_source.empty()) time.reset();
        }
        m_next = time;
        return timed(frames);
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
