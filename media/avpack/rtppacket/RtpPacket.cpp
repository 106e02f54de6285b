#include "media/avpack/rtppacket/RtpPacket.h"

#include <algorithm>
#include <random>
#include <utility>

#include "media/common/Annexb.h"
#include "media/common/Bytes.h"

namespace Norvale::Avpack {

using namespace Media;

namespace {

constexpr size_t kPrefix = 2;  // the packet's length in 16 bits
constexpr size_t kFixedHeader = 12;
constexpr size_t kLongestCustomData = 127;

// H.264 units that are cut (FU-A): both bytes in front of each piece.
constexpr size_t kFuHeader = 2;
constexpr uint8_t kFuType = 28, kFuStart = 0x80, kFuEnd = 0x40;

bool replaceBytes(std::vector<uint8_t>& held, const void* data, size_t length) {
    if (!data) {
        held.clear();
    } else if (data != held.data()) {  // what a user got from here and gives back
        const auto* bytes = static_cast<const uint8_t*>(data);
        held.assign(bytes, bytes + length);
    }
    return true;
}

}  // namespace

// The packets of one frame as they are written; all or none of them count.
class CRtpPacket::Packets {
  public:
    Packets(const CRtpPacket& owner, uint32_t timeStamp, std::span<uint8_t> out)
        : m_owner(owner),
          m_out(out),
          m_timeStamp(timeStamp),
          m_sequence(owner.m_nSeqNumber),
          m_room(std::min<size_t>(owner.m_settings.packetSize(), 0xFFFF + kPrefix)) {
        m_room -= std::min(m_room, kPrefix);
    }

    size_t size() const { return m_size; }
    uint16_t sequence() const { return m_sequence; }

    // How much a packet holds behind its header.
    size_t payloadRoom() const { return m_room - std::min(m_room, headerSize()); }

    // Whether a whole unit goes into one packet. The sum is more cautious than the header's size.
    bool holds(size_t unit) const {
        const size_t extension = m_owner.m_externalExtensionData.size();
        const size_t cautious = kFixedHeader + words() * 4 + extension + custom().size();
        return std::max(headerSize(), cautious) + unit <= m_room;
    }

    bool add(std::span<const uint8_t> front, std::span<const uint8_t> payload, bool isLast) {
        const size_t length = headerSize() + front.size() + payload.size();
        if (length > m_room || custom().size() + kPrefix + length > m_out.size() - m_size)
            return false;
        uint8_t* to = &m_out[m_size];
        to = writeBytes(to, custom().data(), custom().size());
        to = writeHeader(writeBe16(to, static_cast<uint16_t>(length)), isLast);
        to = writeBytes(to, front.data(), front.size());
        to = writeBytes(to, payload.data(), payload.size());
        // The first packet of a frame has its full length behind the user's bytes.
        if (m_size == 0) m_room -= std::min(m_room, custom().size());
        m_size = static_cast<size_t>(to - m_out.data());
        return true;
    }

  private:
    std::span<const uint8_t> custom() const { return m_owner.m_userDefinedData; }
    size_t words() const { return (m_owner.m_externalExtensionData.size() + 3) / 4; }
    size_t headerSize() const { return kFixedHeader + (words() ? 4 + words() * 4 : 0); }

    uint8_t* writeHeader(uint8_t* to, bool isLast) {
        const RtpSettings& settings = m_owner.m_settings;
        const auto& extension = m_owner.m_externalExtensionData;
        to = write8(to, words() ? 0x90 : 0x80);
        to = write8(to, static_cast<uint8_t>((isLast ? 0x80 : 0) | (settings.payloadType & 0x7F)));
        to = writeBe32(writeBe32(writeBe16(to, ++m_sequence), m_timeStamp), settings.ssrc);
        if (!words()) return to;
        to = writeBe16(writeBe16(to, 0), static_cast<uint16_t>(words()));
        to = writeBytes(to, extension.data(), extension.size());
        return std::fill_n(to, words() * 4 - extension.size(), uint8_t{0});
    }

    const CRtpPacket& m_owner;
    const std::span<uint8_t> m_out;
    const uint32_t m_timeStamp;
    uint16_t m_sequence;
    size_t m_room;  // of a packet without its prefix
    size_t m_size = 0;
};

CRtpPacket::CRtpPacket(unsigned type, const SGCreateParam* param)
    : CPackage(type, param), m_buffer(func_malloc, func_free) {
    m_settings.ssrc = std::random_device()();
}

int CRtpPacket::CreateHeader(const SGHeaderInfo* header, unsigned) {
    return header ? SG_ERR_NOERR : SG_ERR_PARAM_ERR;
}

int CRtpPacket::CreateTailer(const SGTailerInfo* tailer, unsigned) {
    return tailer ? SG_ERR_NOERR : SG_ERR_PARAM_ERR;
}

int CRtpPacket::SetParam(const void* data, int length) {
    if (length < 0) return SG_ERR_PARAM_ERR;
    replaceBytes(m_externalExtensionData, data, static_cast<size_t>(length));
    return SG_ERR_NOERR;
}

int CRtpPacket::GetParam(const void*& data, int& length) {
    data = m_externalExtensionData.data();
    length = static_cast<int>(m_externalExtensionData.size());
    return SG_ERR_NOERR;
}

bool CRtpPacket::AppendHeader(const void* data, size_t length) {
    if (data && length > kLongestCustomData) return false;
    return replaceBytes(m_userDefinedData, data, length);
}

int CRtpPacket::InputData(const SGFrameInfo* frame, unsigned) {
    if (!hasBytes(frame)) return SG_ERR_PARAM_ERR;
    return m_buffer.layOut(frame->frame_size,
                           [&](std::span<uint8_t> out) { return write(*frame, out); });
}

int CRtpPacket::InputData(const SGFrameInfo* frame, Memory::CPacket& packet) {
    if (!hasBytes(frame)) return SG_ERR_PARAM_ERR;
    int result = write(*frame, {packet.getBuffer(), packet.capacity()});
    packet.resize(m_nPackLen);
    return result;
}

int CRtpPacket::write(const SGFrameInfo& frame, std::span<uint8_t> out) {
    m_nPackLen = 0;
    const bool isSound = frame.frame_type == SG_FRAME_TYPE_AUDIO;
    const uint32_t perSecond = isSound ? m_settings.audioSample : kTicksPerSecond;
    Clock clock = isSound ? m_sound : m_pictures;
    if (!clock.m_timeStamp) {
        clock.m_timeStamp = m_settings.timestamp;
        clock.moveTo((isSound ? m_pictures : m_sound).m_now, perSecond);
    }
    const int64_t shown = m_sourceTime.value_or(0) + m_delay;
    if (m_sourceTime) clock.moveTo(shown - m_begin.value_or(shown), perSecond);
    Packets packets(*this, *clock.m_timeStamp, out);
    const bool isNalUnits = isH264(frame);
    bool isKnown = true;
    switch (frame.frame_type) {
        case SG_FRAME_TYPE_VIDEO:
            isKnown = isNalUnits || frame.frame_encode == SG_ENCODE_VIDEO_MPEG4 ||
                      frame.frame_encode == SG_ENCODE_VIDEO_JPEG;
            break;
        case SG_FRAME_TYPE_AUDIO:
        case SG_FRAME_TYPE_EXT:
            break;
        default:
            for (Clock* passed : {&m_pictures, &m_sound}) passed->stepTo(frame.frame_time);
            return SG_ERR_PARAM_ERR;
    }
    if (isKnown && !(isNalUnits ? cutH264 : cutPlain)(bytesOf(frame), packets))
        return SG_ERR_MEMORY_OUT;

    // Without a source's time, a frame carries what had gone by with the frame before it.
    const int64_t step = clock.stepTo(frame.frame_time);
    if (m_sourceTime)
        m_begin = m_begin.value_or(shown);
    else
        clock.moveTo(clock.m_now + step, perSecond);
    (isSound ? m_sound : m_pictures) = clock;
    m_nSeqNumber = packets.sequence();
    m_nPackLen = packets.size();
    if (!isKnown) return SG_ERR_PARAM_ERR;
    deliver(out.first(m_nPackLen));
    return SG_ERR_NOERR;
}

void CRtpPacket::Clock::moveTo(int64_t now, uint32_t perSecond) {
    m_rest += (now - std::exchange(m_now, now)) * perSecond;
    *m_timeStamp += static_cast<uint32_t>(m_rest / kTicksPerSecond);
    m_rest %= kTicksPerSecond;
}

// How far the frame is behind the last one. Some users count in 16 bits, and B pictures step back.
int64_t CRtpPacket::Clock::stepTo(uint32_t time) {
    constexpr int kWrap = 1 << 16, kLongestStepBack = 5000;
    if (time == 0) return 0;  // it tells none
    const uint32_t last = std::exchange(m_nTimestampPrevFrame, time).value_or(time);
    int step = static_cast<uint16_t>(time - last);
    const bool isGap = time > last && time >= kWrap;
    if (step >= kWrap - kLongestStepBack && !isGap) step -= kWrap;
    return int64_t{step} * kTicksPerSecond / 1000;
}

bool CRtpPacket::cutH264(std::span<const uint8_t> frame, Packets& packets) {
    auto cut = [&packets](std::span<const uint8_t> unit, bool isMarked) {
        if (unit.empty()) return true;
        // A unit that a single piece would hold is no pieces at all.
        if (packets.holds(unit.size()) || unit.size() - 1 + kFuHeader <= packets.payloadRoom())
            return packets.add({}, unit, isMarked);
        uint8_t head[kFuHeader] = {static_cast<uint8_t>((unit[0] & 0xE0) | kFuType),
                                   static_cast<uint8_t>((unit[0] & 0x1F) | kFuStart)};
        for (unit = unit.subspan(1); !unit.empty();) {
            if (packets.payloadRoom() <= kFuHeader) return false;
            const size_t size = std::min(unit.size(), packets.payloadRoom() - kFuHeader);
            const bool isLast = size == unit.size();
            if (isLast) head[1] |= kFuEnd;
            if (!packets.add(head, unit.first(size), isLast && isMarked)) return false;
            head[1] &= static_cast<uint8_t>(~kFuStart);
            unit = unit.subspan(size);
        }
        return true;
    };
    const NalUnits units(frame);
    if (units.begin() == units.end()) return cut(frame, true);
    // The marker tells receivers that the picture is whole. Only parameter sets have it as well.
    size_t last = 0;
    for (const NalUnit& unit : units)
        if (!unit.bytes.empty()) last = unit.offset;
    for (const NalUnit& unit : units) {
        const bool isParameterSet = unit.h264Type() == 7 || unit.h264Type() == 8;
        if (!cut(unit.bytes, isParameterSet || unit.offset == last)) return false;
    }
    return true;
}

bool CRtpPacket::cutPlain(std::span<const uint8_t> frame, Packets& packets) {
    for (;;) {
        // Only what leaves room behind it is the last piece, be it an empty one.
        const size_t room = packets.payloadRoom();
        const bool isLast = frame.size() < room;
        if (room == 0 || !packets.add({}, frame.first(isLast ? frame.size() : room), isLast))
            return false;
        if (isLast) return true;
        frame = frame.subspan(room);
    }
}

void CRtpPacket::deliver(std::span<const uint8_t> packets) {
    if (m_settings.outputAll == 1) {
        Deliver(packets);
        return;
    }
    const size_t custom = m_userDefinedData.size();
    while (!packets.empty()) {
        const size_t size = custom + kPrefix + readBe16(&packets[custom]);
        Deliver(packets.first(size));
        packets = packets.subspan(size);
    }
}

}  // namespace Norvale::Avpack
