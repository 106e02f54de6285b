#include "media/avremux/audio/PcmResample.h"

#include <algorithm>
#include <cstring>

#include "platform/codec/G711.h"

namespace Norvale::Avremux {
namespace {
constexpr size_t kMostSamples = 1 << 20;  // of one frame; what claims more is damaged
}

std::span<const int16_t> CPcmResample::Encode(const SGFrameInfo& sound, PcmFormat format) {
    const auto [rate, channels] = formatOf(sound);
    if (sound.frame_size > kMostSamples || !decode(bytesOf(sound), sound.frame_encode) ||
        !Pcm16ReChannel(channels, format.channels) ||
        !m_resampler.setFormat(rate, format.rate, format.channels))
        return {};
    const size_t room = m_resampler.roomFor(m_decoded.size());
    if (room > kMostSamples) return {};
    m_resampled.resize(room);
    return {m_resampled.data(), m_resampler.convert(m_decoded, m_resampled.data())};
}

bool CPcmResample::decode(std::span<const uint8_t> sound, uint32_t encodeType) {
    m_decoded.resize(sound.size());
    switch (encodeType) {
        case Avpack::SG_ENCODE_AUDIO_G711A:
            Codec::g711a_Decode(sound, m_decoded.data());
            return true;
        case Avpack::SG_ENCODE_AUDIO_G711U:
            Codec::g711u_Decode(sound, m_decoded.data());
            return true;
        case Avpack::SG_ENCODE_AUDIO_PCM:
            std::ranges::transform(sound, m_decoded.begin(), [](uint8_t byte) {
                return static_cast<int16_t>((byte - 128) * 256);
            });
            return true;
        case Avpack::SG_ENCODE_AUDIO_PCM16:
            m_decoded.resize(sound.size() / 2);
            std::memcpy(m_decoded.data(), sound.data(), 2 * m_decoded.size());
            return true;
        default:
            return false;
    }
}

// False when only other channel counts could be turned into one another.
bool CPcmResample::Pcm16ReChannel(int from, int to) {
    const size_t count = m_decoded.size();
    if (from == to) return true;
    if (from == 1 && to == 2) {
        m_decoded.resize(2 * count);
        for (size_t i = count; i-- > 0;) m_decoded[2 * i] = m_decoded[2 * i + 1] = m_decoded[i];
        return true;
    }
    if (from == 2 && to == 1) {
        for (size_t i = 0; i < count / 2; ++i)
            m_decoded[i] = static_cast<int16_t>(
                std::clamp(m_decoded[2 * i] + m_decoded[2 * i + 1], INT16_MIN, INT16_MAX));
        m_decoded.resize(count / 2);
        return true;
    }
    return false;
}

}  // namespace Norvale::Avremux
