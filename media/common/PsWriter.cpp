#include "media/common/PsWriter.h"

#include <algorithm>

#include "media/common/Annexb.h"
#include "media/common/PesTimestamp.h"

namespace Norvale::Media {

using Ps::PesTimes;

namespace {

constexpr uint32_t kMuxRate = 6150;

// The position of the first 00 00 00 01 at or behind `from`; data.size() when there is none.
size_t findLongStartCode(std::span<const uint8_t> data, size_t from) {
    for (size_t at = from + 1; at < data.size(); at += 3) {
        at = findStartCode(data, at);
        if (at < data.size() && data[at - 1] == 0) return at - 1;
    }
    return data.size();
}

uint8_t* take(std::span<uint8_t>& out, size_t size) {
    if (size > out.size()) return nullptr;
    uint8_t* taken = out.data();
    out = out.subspan(size);
    return taken;
}

}  // namespace

size_t PsWriter::video(std::span<uint8_t> out, std::span<const uint8_t> frame,
                       PictureStep pictureStep, bool hasStartCodes,
                       std::span<const uint8_t> tables) {
    Clocks clocks = m_clocks;
    const uint64_t step = pictureStep.count(clocks.steps);
    clocks.m_nScrb += step;
    clocks.m_nDts += step;
    clocks.m_nVideoPts += step;
    clocks.delay = pictureStep.delay();
    std::span<uint8_t> left = out;
    if (frame.empty() || !beginPack(left, clocks.m_nScrb, tables)) return 0;

    auto nextUnit = [&](size_t from) {
        return hasStartCodes ? findLongStartCode(frame, from) : frame.size();
    };
    const PesTimes usual = clocks.delay ? Ps::kPtsAndDts : Ps::kPts;
    PesTimes times = m_bFirst && !m_isAligned ? Ps::kPtsAndDts : usual;
    size_t unit = findStartCode(frame) == 0 ? 0 : nextUnit(0);
    if (unit == frame.size()) unit = 0;
    while (unit < frame.size()) {
        const size_t end = nextUnit(unit + 1);
        // The last unit is always cut, the others when no packet can hold them.
        size_t piece = end - unit;
        if (end == frame.size() || 3 + headerData(times, piece) + piece > Ps::kLongestPes)
            piece = Ps::kPieceSize;
        while (unit < end) {
            const auto payload = frame.subspan(unit, std::min(piece, end - unit));
            if (!addVideoPes(left, times, clocks, payload)) return 0;
            times = m_isAligned ? Ps::kNoTime : usual;
            unit += payload.size();
        }
    }
    m_clocks = clocks;
    m_bFirst = false;
    return out.size() - left.size();
}

size_t PsWriter::audio(std::span<uint8_t> out, std::span<const uint8_t> frame, uint64_t pts,
                       std::span<const uint8_t> tables) const {
    const size_t length = 3 + kPesTimestampSize + frame.size();
    std::span<uint8_t> left = out;
    if (frame.empty() || length > Ps::kLongestPes || !beginPack(left, m_clocks.m_nScrb, tables))
        return 0;
    uint8_t* to = take(left, 6 + length);
    if (!to) return 0;
    to = Ps::writePesHead(to, Ps::PS_Audio_Pes_Header, Ps::kPts, kPesTimestampSize, frame.size());
    to = writePesTimestamp(to, PesTimestampPrefix::PtsAlone, pts);
    writeBytes(to, frame.data(), frame.size());
    return out.size() - left.size();
}

bool PsWriter::beginPack(std::span<uint8_t>& out, uint64_t scr,
                         std::span<const uint8_t> tables) const {
    const int stuffing = m_isAligned ? 2 : 0;
    uint8_t* to = take(out, Ps::kPackHeaderSize + static_cast<size_t>(stuffing) + tables.size());
    if (!to) return false;
    to = Ps::writePackHeader(to, scr, kMuxRate, stuffing);
    writeBytes(to, tables.data(), tables.size());
    return true;
}

// Times and stuffing of a video packet.
size_t PsWriter::headerData(PesTimes times, size_t payload) const {
    size_t data = times == Ps::kPtsAndDts ? 10 : times == Ps::kPts ? 5 : 0;
    while (m_isAligned && (Ps::kPesHeadSize + data + payload) % 4) ++data;
    return data;
}

bool PsWriter::addVideoPes(std::span<uint8_t>& out, PesTimes times, const Clocks& clocks,
                           std::span<const uint8_t> payload) const {
    const size_t data = headerData(times, payload.size());
    uint8_t* to = take(out, Ps::kPesHeadSize + data + payload.size());
    if (!to) return false;
    to = Ps::writePesHead(to, Ps::PS_Video_Pes_Header, times, data, payload.size());
    uint8_t* const behindHeader = to + data;
    if (times == Ps::kPtsAndDts) {
        // What has no DTS is decoded when it is shown: the others must keep to that clock.
        const uint64_t dts = clocks.delay ? clocks.m_nVideoPts : clocks.m_nDts;
        to = writePesTimestamp(to, PesTimestampPrefix::PtsBeforeDts,
                               clocks.m_nVideoPts + static_cast<uint64_t>(clocks.delay));
        to = writePesTimestamp(to, PesTimestampPrefix::Dts, dts);
    } else if (times == Ps::kPts) {
        to = writePesTimestamp(to, PesTimestampPrefix::PtsAlone, clocks.m_nVideoPts);
    }
    std::fill(to, behindHeader, uint8_t{0xFF});
    writeBytes(behindHeader, payload.data(), payload.size());
    return true;
}

}  // namespace Norvale::Media
