#include "media/avsplit/streams/PesPacket.h"

#include <algorithm>
#include <utility>

#include "media/common/Adts.h"
#include "media/common/Bytes.h"
#include "media/common/MpegAudio.h"
#include "media/common/PesTimestamp.h"
#include "media/common/PsFormat.h"

namespace Norvale::Avsplit {

using namespace Media;

namespace {

// Clocks jitter, and some count milliseconds: the whole rate next to the step is meant. 29 and the
// like stand for 29.97, which isn't 30.
int rateOf(int32_t step) {
    constexpr auto kTicks = static_cast<int32_t>(kTicksPerSecond);
    const auto standsForMore = [](int rate) {
        return PictureRate(static_cast<uint32_t>(rate)).seconds > 1;
    };
    const int rate = kTicks / step, nearest = (kTicks + (step - 1) / 2) / step;
    return rate == 0 || standsForMore(rate) || standsForMore(nearest) ? rate : nearest;
}

}  // namespace

CPESPacket::CPESPacket(std::span<unsigned char> bytes, bool isMpeg1) : m_bytes(bytes) {
    isMpeg1 ? ReadMpeg1Header() : ReadHeader();
    m_headerSize = std::min(m_headerSize, m_bytes.size());
    m_timeCount =
        std::min(m_timeCount, (m_headerSize - std::min(m_times, m_headerSize)) / kPesTimestampSize);
}

void CPESPacket::ReadHeader() {
    m_times = Ps::kPesHeadSize;
    m_headerSize = m_bytes.size();
    if (m_bytes.size() < Ps::kPesHeadSize) return;
    m_headerSize = Ps::kPesHeadSize + m_bytes[8];
    if (m_bytes[7] & Ps::kPts)
        m_timeCount = (m_bytes[7] & Ps::kPtsAndDts) == Ps::kPtsAndDts ? 2 : 1;
}

// Bytes to fill up, the size of the decoder's buffer, and the times, each of which may be missing.
void CPESPacket::ReadMpeg1Header() {
    const auto byteAt = [&](size_t at) { return at < m_bytes.size() ? m_bytes[at] : 0; };
    m_times = 6;
    while (byteAt(m_times) == 0xFF) ++m_times;
    if (byteAt(m_times) >> 6 == 1) m_times += 2;
    const int prefix = byteAt(m_times) >> 4;
    if (prefix == 2 || prefix == 3) m_timeCount = static_cast<size_t>(prefix - 1);
    m_headerSize = m_times + (m_timeCount ? m_timeCount * kPesTimestampSize : 1);
}

std::span<unsigned char> CPESPacket::GetPayloadDataForTS() const {
    return m_bytes.subspan(m_headerSize);
}

std::span<unsigned char> CPESPacket::GetPayloadDataForPS() const {
    constexpr size_t kLengthEnd = 6;
    if (m_bytes.size() < kLengthEnd) return {};
    const size_t end = std::min(m_bytes.size(), kLengthEnd + readBe16(&m_bytes[4]));
    return m_bytes.first(std::max(end, m_headerSize)).subspan(m_headerSize);
}

std::optional<uint64_t> CPESPacket::GetTime(size_t number) const {
    if (number >= m_timeCount) return {};
    return readPesTimestamp(&m_bytes[m_times + number * kPesTimestampSize]);
}

PesClock CPESPacket::GetClock() const {
    return {static_cast<uint32_t>(GetPts().value_or(0)),
            static_cast<uint32_t>(GetDts().value_or(0))};
}

int CPESPacket::GetRate(PesClock& clock) const {
    PesClock now = GetClock();
    if (now.pts == 0 || now.pts == clock.pts) return -1;
    // Some streams tell a time of decoding only once, at their beginning.
    now.hasDecodingTimes = clock.hasDecodingTimes || (now.dts && clock.dts);
    if (now.hasDecodingTimes && now.dts == 0) now.dts = now.pts;
    const PesClock last = std::exchange(clock, now);
    if (last.pts == 0) return -1;
    // Pictures are stored in the order of decoding. Where they are shown in another one, only the
    // times of decoding are evenly spaced.
    const bool areDecodingTimes = now.dts && last.dts;
    const auto step =
        static_cast<int32_t>(areDecodingTimes ? now.dts - last.dts : now.pts - last.pts);
    return step > 0 ? rateOf(step) : 0;
}

Told PesTimer::read(const CPESPacket& packet) {
    Told told;
    const std::optional<uint64_t> pts = packet.GetPts(), dts = packet.GetDts();
    m_timesOfDecoding += dts.has_value();
    if (pts && m_timesOfDecoding) told.decoded = m_clock.next(dts.value_or(*pts));
    if (pts) told.shown = m_clock.next(*pts);
    return told;
}

int audioEncodingOf(uint8_t streamType) {
    switch (streamType) {
        case 0x03:
        case 0x04:
            return SP_ENCODE_AUDIO_MP2;
        case 0x0F:
            return SP_ENCODE_AUDIO_AAC;
        case 0x90:
            return SP_ENCODE_AUDIO_G711A;
        case 0x91:
            return SP_ENCODE_AUDIO_G711U;
        case 0x92:
            return SP_ENCODE_AUDIO_G722_1;
        default:
            return -1;
    }
}

int audioEncodingOf(std::span<const uint8_t> sound, int told) {
    const bool isALaw = told == SP_ENCODE_AUDIO_G711A;
    if (isALaw && areLayer2Frames(sound)) return SP_ENCODE_AUDIO_MP2;
    const bool mayBeAac = isALaw || told == SP_ENCODE_AUDIO_MP2;
    return mayBeAac && areAdtsFrames(sound) ? int{SP_ENCODE_AUDIO_AAC} : told;
}

void describeSound(int encoding, SP_FRAME_INFO& frame) {
    const bool isG711 = encoding == SP_ENCODE_AUDIO_G711A || encoding == SP_ENCODE_AUDIO_G711U;
    frame.frameType = SP_FRAME_TYPE_AUDIO;
    frame.frameEncodeType = encoding;
    frame.samplesPerSec = isG711 ? 8000 : 16000;
    frame.bitsPerSample = 16;
    frame.channels = 1;
}

}  // namespace Norvale::Avsplit
