#include "media/avremux/audio/AACEncode.h"

namespace Norvale::Avremux {

using Codec::AacEncoder;

namespace {

// Silence fills up what the encoder puts in front of the sound to so many frames, which can be left
// out then.
constexpr int kLead = 2;
constexpr int64_t kFrameTicks = int64_t{AacEncoder::kSamples} * Media::kTicksPerSecond;  // at 1 Hz

// The rate itself, or the next one that the encoder has.
int aacRate(int rate) {
    for (int known : {8000, 11025, 12000, 16000, 22050, 24000, 32000, 44100})
        if (rate <= known) return known;
    return 48000;
}

}  // namespace

bool CAACEncode::put(const SGFrameInfo& sound) {
    PcmFormat format = m_format;
    if (!format.rate) {
        format = formatOf(sound);
        format.rate = aacRate(format.rate);
    }
    const auto pcm = m_resample.Encode(sound, format);
    if (pcm.empty()) return false;
    if (!m_isBegun) {
        if (!m_encoder.setFormat(format.rate, 2 * format.rate, format.channels)) return false;
        // A frame is whole only together with the one before it, for which there is room in a gap.
        m_unheard = m_format.rate ? kLead - 1 : kLead;
        m_format = format;
        m_isBegun = true;
        addSilence(kLead * AacEncoder::kSamples - AacEncoder::kDelay);
    }
    m_waiting.add(pcm);
    return true;
}

void CAACEncode::finish() {
    if (!m_isBegun) return;
    m_isBegun = false;
    addSilence(AacEncoder::kDelay);
    m_waiting.fill(AacEncoder::kSamples * static_cast<size_t>(m_format.channels));
}

int64_t CAACEncode::waiting() const {
    if (!m_isBegun) return m_format.rate ? kFrameTicks / m_format.rate : 0;
    const int64_t inEncoder =
        int64_t{AacEncoder::kDelay} - m_unheard * int64_t{AacEncoder::kSamples};
    return m_waiting.ticks(m_format) + inEncoder * Media::kTicksPerSecond / m_format.rate;
}

std::span<const uint8_t> CAACEncode::next() {
    const size_t block = AacEncoder::kSamples * static_cast<size_t>(m_format.channels);
    while (block && m_waiting.size() >= block) {
        const auto frame = m_encoder.encode(m_waiting.take(block));
        if (m_unheard == 0) return frame;
        --m_unheard;
    }
    return {};
}

}  // namespace Norvale::Avremux
