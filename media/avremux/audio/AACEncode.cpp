#include "media/avremux/audio/AACEncode.h"

namespace Norvale::Avremux {

using Codec::AacEncoder;

namespace {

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
    if (!m_format.rate) {
        if (!m_encoder.setFormat(format.rate, 2 * format.rate, format.channels)) return false;
        m_format = format;
    }
    m_waiting.add(pcm);
    return true;
}

void CAACEncode::finish() {
    m_waiting.fill(AacEncoder::kSamples * static_cast<size_t>(m_format.channels));
}

std::span<const uint8_t> CAACEncode::next() {
    const size_t block = AacEncoder::kSamples * static_cast<size_t>(m_format.channels);
    if (!block || m_waiting.size() < block) return {};
    return m_encoder.encode(m_waiting.take(block));
}

}  // namespace Norvale::Avremux
