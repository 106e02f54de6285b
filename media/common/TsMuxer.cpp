#include "media/common/TsMuxer.h"

#include <algorithm>
#include <cstring>

#include "media/common/Bytes.h"
#include "media/common/Checks.h"
#include "media/common/PesTimestamp.h"

namespace Norvale::Media {

namespace {

constexpr size_t kPacket = 188;
constexpr size_t kFirstPayload = 176;  // behind packet head, adaptation field and clock
constexpr size_t kNextPayload = 182;
constexpr uint16_t kMapPid = 0x10;

// A table in a packet of its own: `section` from table_id to the last byte before the CRC.
uint8_t* writeTable(uint8_t* to, uint16_t pid, std::span<const uint8_t> section) {
    uint8_t* end = to + kPacket;
    to = writeBe16(write8(to, 0x47), static_cast<uint16_t>(0x4000 | pid));
    to = write8(write8(to, 0x10), 0);
    to = writeBytes(to, section.data(), section.size());
    to = writeBe32(to, crc32Mpeg(section));
    std::fill(to, end, uint8_t{0xFF});
    return end;
}

uint8_t* writeTables(uint8_t* to, TsVideo video, uint8_t audioType) {
    constexpr uint8_t kPrograms[] = {0x00, 0xB0, 13, 0, 1, 0xC1, 0, 0, 0, 1, 0xE0, kMapPid};
    static constexpr uint8_t kRegistration[] = {0x05, 4, 'H', 'E', 'V', 'C'};
    const size_t descriptors = video == TsVideo::H265 ? sizeof kRegistration : 0;
    uint8_t map[22 + sizeof kRegistration];
    uint8_t* end = writeBe16(write8(map, 0x02), static_cast<uint16_t>(0xB000 | (23 + descriptors)));
    end = writeBe32(writeBe24(writeBe16(end, 1), 0xC10000), 0xE012F000);
    end = write8(end, static_cast<uint8_t>(video));
    end = writeBe32(end, static_cast<uint32_t>(0xE012F000 | descriptors));
    end = writeBytes(end, kRegistration, descriptors);
    end = writeBe32(write8(end, audioType), 0xE013F000);
    return writeTable(writeTable(to, 0, kPrograms), kMapPid, {map, end});
}

}  // namespace

// A PES packet, which is taken off piece by piece.
struct TsMuxer::Pes {
    uint8_t head[25];
    size_t headSize = 0;
    std::span<const uint8_t> frame;
    uint64_t time;
    size_t taken = 0;

    // Pictures are shown `delay` later than decoded.
    Pes(uint8_t streamId, std::span<const uint8_t> frame, uint64_t time, bool isVideo,
        bool withDelimiter, int64_t delay = 0)
        : frame(frame), time(time) {
        const int times = (isVideo ? 2 : 1) * kPesTimestampSize;
        size_t length = frame.size() + static_cast<size_t>(times) + 3;
        if (length >= 65501)
            length = 0;  // unbounded
        else if (withDelimiter)
            length += 6;
        uint8_t* to = writeBe32(head, 0x100u | streamId);
        to = writeBe16(to, static_cast<uint16_t>(length));
        to = write8(write8(write8(to, 0x80), isVideo ? 0xC0 : 0x80), static_cast<uint8_t>(times));
        if (isVideo) {
            to = writePesTimestamp(to, PesTimestampPrefix::PtsBeforeDts,
                                   time + static_cast<uint64_t>(delay));
            to = writePesTimestamp(to, PesTimestampPrefix::Dts, time);
        } else {
            to = writePesTimestamp(to, PesTimestampPrefix::PtsAlone, time);
        }
        if (withDelimiter) to = writeBe16(writeBe32(to, 1), 0x09F0);
        headSize = static_cast<size_t>(to - head);
    }

    size_t left() const { return headSize + frame.size() - taken; }
    void take(uint8_t* to, size_t count) {
        if (taken < headSize) {
            size_t part = std::min(count, headSize - taken);
            to = writeBytes(to, head + taken, part);
            taken += part;
            count -= part;
        }
        if (count == 0) return;
        std::memcpy(to, &frame[taken - headSize], count);
        taken += count;
    }
};

size_t TsMuxer::Video2Ts(std::span<uint8_t> out, std::span<const uint8_t> frame, TsVideo codec,
                         bool isKey, PictureStep step) {
    if (step.isNone()) step = m_lastStep;
    if (codec == TsVideo::kNone) codec = m_codec;
    Steps steps = m_steps;
    const int64_t time = m_nTimeStamp + m_skipped + static_cast<int64_t>(step.count(steps));
    const Pes pes(0xE0, frame, static_cast<uint64_t>(time), true, codec == TsVideo::H264,
                  step.delay());
    const bool withTables = m_video.frameNumber == 0 || (isKey && m_style.tablesBeforeKeyFrames);
    size_t written = Pes2Ts(out, pes, m_video, withTables, codec);
    if (written) {
        m_nTimeStamp = time;
        m_skipped = 0;
        m_codec = codec;
        m_lastStep = step;
        m_steps = steps;
    }
    return written;
}

void TsMuxer::SkipVideo(PictureStep step) {
    if (!step.isNone()) m_lastStep = step;
    m_skipped += static_cast<int64_t>(m_lastStep.count(m_steps));
}

size_t TsMuxer::Audio2Ts(std::span<uint8_t> out, std::span<const uint8_t> frame, int64_t time) {
    const Pes pes(m_style.audioStreamId, frame, static_cast<uint64_t>(time), false, false);
    return Pes2Ts(out, pes, m_audio, m_audio.frameNumber == 0, m_codec);
}

size_t TsMuxer::Pes2Ts(std::span<uint8_t> out, Pes pes, Stream& stream, bool withTables,
                       TsVideo codec) {
    const size_t behindFirst = pes.left() > kFirstPayload ? pes.left() - kFirstPayload : 0;
    const size_t packets =
        1 + (behindFirst + kNextPayload - 1) / kNextPayload + (withTables ? 2 : 0);
    if (pes.frame.empty() || packets > out.size() / kPacket) return 0;

    uint8_t* to = out.data();
    if (withTables) to = writeTables(to, codec, m_style.audioType);
    stream.frameNumber = (stream.frameNumber + 1) % 10;
    for (bool isFirst = true; pes.left() > 0; isFirst = false) {
        const size_t payload = std::min(pes.left(), isFirst ? kFirstPayload : kNextPayload);
        uint8_t* const end = to + kPacket;
        to = write8(to, 0x47);
        to = writeBe16(to, static_cast<uint16_t>((isFirst ? 0x4000 : 0) | stream.pid));
        to = write8(to, static_cast<uint8_t>(0x30 | stream.continuityCounter));
        stream.continuityCounter = (stream.continuityCounter + 1) % 16;
        // The adaptation field takes what the payload leaves.
        to = write8(to, static_cast<uint8_t>(183 - payload));
        to = write8(to, isFirst ? 0x10 : 0);
        if (isFirst) {
            to = writeBe32(to, static_cast<uint32_t>(pes.time >> 1));
            to = writeBe16(to, static_cast<uint16_t>((pes.time & 1) << 15 | 0x7E00));
        }
        std::fill(to, end - payload, uint8_t{0xFF});
        pes.take(end - payload, payload);
        to = end;
    }
    return static_cast<size_t>(to - out.data());
}

}  // namespace Norvale::Media
