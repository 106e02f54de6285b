#include "media/common/ZediPs.h"

#include <algorithm>

#include "media/common/PesTimestamp.h"

namespace Norvale::Media {

namespace {

constexpr uint32_t kMuxRate = 6106;
constexpr size_t kPesHeaderSize = Ps::kPesHeadSize + kPesTimestampSize;

// Every header has room for a time, which only counts when `times` says so. A picture that is shown
// `delay` later than decoded has both times.
uint8_t* ps_pack_add_pes(uint8_t* to, uint32_t startCode, Ps::PesTimes times, uint64_t scr,
                         std::span<const uint8_t> payload, int64_t delay = 0) {
    if (delay) {
        to = Ps::writePesHead(to, startCode, Ps::kPtsAndDts, 2 * kPesTimestampSize, payload.size());
        to = writePesTimestamp(to, PesTimestampPrefix::PtsBeforeDts,
                               scr + static_cast<uint64_t>(delay));
        to = writePesTimestamp(to, PesTimestampPrefix::Dts, scr);
    } else {
        to = Ps::writePesHead(to, startCode, times, kPesTimestampSize, payload.size());
        to = writePesTimestamp(to, PesTimestampPrefix::PtsAlone, times ? scr : 0);
    }
    return writeBytes(to, payload.data(), payload.size());
}

}  // namespace

uint64_t calc_scr(uint64_t now, uint64_t& last, uint64_t& scr) {
    constexpr uint64_t kWrap = 65535 * 90;
    if (last == 0)
        scr = 0;
    else
        scr = (scr + (now - last) * 90 + (now < last ? kWrap : 0)) & 0x1FFFFFFFF;
    last = now;
    return scr;
}

size_t ZediPs::video(std::span<uint8_t> out, std::span<const uint8_t> frame, const Ps::Map* map,
                     std::optional<PictureStep> told) {
    const size_t packets = (frame.size() + Ps::kPieceSize - 1) / Ps::kPieceSize;
    const size_t tables = map ? Ps::kSystemHeader.size() + Ps::Map::kSize : 0;
    const PictureStep step = told.value_or(map ? map->frameRate : m_map.frameRate);
    const size_t size = Ps::kPackHeaderSize + tables + packets * kPesHeaderSize +
                        (step.delay() ? kPesTimestampSize : 0) + frame.size();
    if (frame.empty() || size > out.size()) return 0;

    if (map) {
        const uint8_t audioType = m_map.audioType;
        m_map = *map;
        m_map.audioType = audioType;
    }
    m_ticks += step.count(m_steps);
    if (m_ticks) calc_scr(m_ticks / 90, m_nTimeStamp, m_nSrc);
    uint8_t* to = Ps::writePackHeader(out.data(), m_nSrc, kMuxRate);
    if (map) to = m_map.write(writeBytes(to, Ps::kSystemHeader.data(), Ps::kSystemHeader.size()));
    for (size_t at = 0; at < frame.size(); at += Ps::kPieceSize) {
        const auto piece = frame.subspan(at, std::min(Ps::kPieceSize, frame.size() - at));
        to = ps_pack_add_pes(to, Ps::PS_Video_Pes_Header, at == 0 ? Ps::kPts : Ps::kNoTime, m_nSrc,
                             piece, at == 0 ? step.delay() : 0);
    }
    return size;
}

size_t ZediPs::audio(std::span<uint8_t> out, std::span<const uint8_t> frame, Ps::AudioType type,
                     uint64_t time) {
    const size_t packet = kPesHeaderSize + frame.size();
    const bool isNew = m_map.videoType && type != m_map.audioType;
    const size_t size = packet + (isNew ? Ps::Map::kSize : 0);
    if (frame.empty() || size > out.size() || packet - 6 > Ps::kLongestPes) return 0;
    m_map.audioType = type;
    uint8_t* const to = isNew ? m_map.write(out.data()) : out.data();
    ps_pack_add_pes(to, Ps::PS_Audio_Pes_Header, Ps::kPts, time, frame);
    return size;
}

}  // namespace Norvale::Media
