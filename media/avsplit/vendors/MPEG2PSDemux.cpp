#include "media/avsplit/vendors/MPEG2PSDemux.h"

#include <algorithm>
#include <utility>

#include "media/avsplit/streams/PackStream.h"
#include "media/avsplit/streams/PesPacket.h"
#include "media/avsplit/tools/Convert.h"
#include "media/common/Bytes.h"

namespace Norvale::Avsplit {
namespace {

using namespace Media;

// Results of the parse steps, beside the number of bytes that they took.
constexpr int kNeedsMore = -1, kInvalid = -2;

constexpr size_t kMostCollected = 10 << 20;
constexpr size_t kStartCode = 4, kPacketHead = 6;
constexpr uint8_t kPrivate1 = 0xBD, kPrivate2 = 0xBF;
constexpr uint32_t kTicks = 45;  // a millisecond
constexpr int kH264 = 0x1B;

// Begins a file; in the byte order of the recorder.
struct HIK_MEDIA_INFO {
    uint32_t media_fourcc;
    uint16_t media_version;
    uint16_t device_id;
    uint16_t system_format;
    uint16_t video_format;
    uint16_t audio_format;
    uint8_t audio_channels;
    uint8_t audio_bits_per_sample;
    uint32_t audio_samplesrate;
    uint32_t audio_bitrate;
    uint32_t reserved[4];
};
static_assert(sizeof(HIK_MEDIA_INFO) == 40);

}  // namespace

size_t CMPEG2PSDemux::ParseStream(std::span<unsigned char> bytes) {
    size_t at = 0;
    for (;;) {
        if (m_isLost) {
            const std::optional<size_t> pack = FindBeginning(bytes.subspan(at));
            if (!pack) return std::max(at, bytes.size() - std::min<size_t>(bytes.size(), 3));
            at += *pack;
            if (m_isLost) return at;
        }
        const int step = ParsePES(bytes.subspan(at));
        if (step == kNeedsMore) return at;
        if (step == kInvalid) {
            Clear();
            ++at;
        } else {
            at += static_cast<size_t>(step);
        }
    }
}

// The next pack, or the cut head of a file, behind which the search goes on later.
std::optional<size_t> CMPEG2PSDemux::FindBeginning(std::span<const unsigned char> bytes) {
    for (size_t at = 0; at + kStartCode <= bytes.size(); ++at) {
        const uint32_t id = readBe32(&bytes[at]);
        if (id == (0x100 | kPackHeader)) {
            m_isLost = false;
            m_hasBegun = true;
            return at;
        }
        if (id != fourcc("IMKH") || m_hasBegun) continue;
        if (bytes.size() - at < sizeof(HIK_MEDIA_INFO)) return at;
        const auto head = readLe<HIK_MEDIA_INFO>(&bytes[at]);
        m_stMediaInfo = {head.audio_channels, head.audio_bits_per_sample,
                         static_cast<int>(head.audio_samplesrate)};
        m_hasBegun = true;
    }
    return {};
}

int CMPEG2PSDemux::ParsePES(std::span<unsigned char> bytes) {
    if (bytes.size() < kStartCode) return kNeedsMore;
    if (readBe24(bytes.data()) != 1) return kInvalid;
    const uint8_t id = bytes[3];
    if (id == kPackHeader) return ParsePackHeader(bytes);

    if (bytes.size() < kPacketHead) return kNeedsMore;
    const size_t size = kPacketHead + readBe16(&bytes[4]);
    if (bytes.size() < size) return kNeedsMore;
    const std::span<unsigned char> packet = bytes.first(size);
    bool isValid = true;
    switch (id) {
        case kProgramMap:
            isValid = readHikPsMap(packet, m_stCurrentUnit.info);
            m_hasMap |= isValid;
            m_packKind = kIFrame;
            break;
        case kPrivate1:
        case kPrivate2:
        case kFirstAudio:
        case kFirstVideo:
            if (m_hasMap) isValid = ParseElementary(packet);
            break;
    }
    return isValid ? static_cast<int>(size) : kInvalid;
}

int CMPEG2PSDemux::ParsePackHeader(std::span<const unsigned char> bytes) {
    constexpr size_t kHead = 14;
    if (bytes.size() < kHead) return kNeedsMore;
    if (bytes[4] < 0x40) return kInvalid;  // MPEG-1
    const size_t size = kHead + (bytes[13] & 7);
    if (bytes.size() < size) return kNeedsMore;
    m_packKind = kPFrame;
    return static_cast<int>(size);
}

bool CMPEG2PSDemux::ParseElementary(std::span<unsigned char> packet) {
    constexpr size_t kHead = 9;
    constexpr uint8_t kPriority = 8, kGoesOn = 1, kContinues = 2;
    if (packet.size() < kHead || packet.size() < kHead + packet[8]) return false;
    Unit& unit = m_stCurrentUnit;
    unit.kind = m_packKind;
    if (packet[3] == kFirstVideo && !(packet[6] & kPriority)) unit.kind = kBFrame;
    if (packet[3] == kFirstAudio) unit.kind = kAudio;
    if (packet[3] < kFirstAudio && !m_isFrame) unit.kind = kPrivate;
    const CPESPacket pes(packet);
    if (const std::optional<uint64_t> pts = pes.GetPts())
        unit.timeStamp = static_cast<uint32_t>(*pts >> 1);

    const uint8_t flags = packet[8 + packet[8]];
    if (m_heldUnit && !(flags & kContinues)) {
        const Unit held = *std::exchange(m_heldUnit, {});
        const bool isOther = held.kind != unit.kind || held.timeStamp != unit.timeStamp;
        if (isOther && !m_isFrame) ProcessFrame(held);
    }
    const std::span<unsigned char> payload = pes.GetPayloadDataForPS();
    if (m_frames.Bytes().size() + payload.size() <= kMostCollected) m_frames.Append(payload);
    if (flags & kGoesOn) return true;

    ProcessUnit();
    const bool isH264 = unit.kind <= kIFrame && unit.info.videoStreamType == kH264;
    if (isH264 || m_isFrame)
        m_heldUnit = unit;
    else
        ProcessFrame(unit);
    return true;
}

// Moves the time of day on, which only the maps tell.
void CMPEG2PSDemux::ProcessUnit() {
    Unit& unit = m_stCurrentUnit;
    if (unit.kind == kPFrame)
        CSPConvert::AddMilliseconds(unit.info.time,
                                    (unit.timeStamp - m_dwLastVideoTimeStamp) / kTicks);
    if (unit.kind == kPFrame || unit.kind == kIFrame) m_dwLastVideoTimeStamp = unit.timeStamp;
}

void CMPEG2PSDemux::Flush() {
    if (m_heldUnit) ProcessFrame(*m_heldUnit);
    Clear();
}

void CMPEG2PSDemux::Clear() {
    m_heldUnit.reset();
    m_frames.Drop();
    m_isLost = true;
}

void CMPEG2PSDemux::ParseFrame(std::span<unsigned char> bytes) {
    m_isFrame = m_isLost = true;
    m_frames.Drop();
    ParseStream(bytes);
    if (!m_frames.Bytes().empty()) ProcessFrame(m_stCurrentUnit);
    m_heldUnit.reset();
    m_isFrame = false;
}

// Hands out what was collected.
void CMPEG2PSDemux::ProcessFrame(const Unit& unit) {
    const std::span<unsigned char> bytes = m_frames.Take();
    SP_FRAME_INFO frame{};
    frame.streamType = SP_STREAM_TYPE_HIK_PS;
    frame.framePointer = frame.streamPointer = bytes.data();
    frame.frameLen = frame.streamLen = static_cast<int>(bytes.size());
    frame.timeStamp = static_cast<int>(unit.timeStamp / kTicks);
    frame.frameTime = unit.info.time;
    frame.width = unit.info.width;
    frame.height = unit.info.height;
    frame.deinterlace = unit.info.isInterlaced ? SP_DEINTERLACE_SINGLE : SP_DEINTERLACE_NONE;
    frame.bFrameNum = static_cast<uint8_t>(unit.info.bFrames);
    if (unit.info.ticksPerPicture) frame.frameRate = 90000 / unit.info.ticksPerPicture;
    if (unit.kind == kAudio)
        DescribeSound(unit, frame);
    else if (unit.kind == kPrivate)
        frame.frameType = SP_FRAME_TYPE_DATA;
    else if (!DescribePicture(unit, frame))
        return;
    m_output(frame);
}

// False for a B frame without the pictures that it leans on. Of single frames these aren't known.
bool CMPEG2PSDemux::DescribePicture(const Unit& unit, SP_FRAME_INFO& frame) {
    frame.frameType = SP_FRAME_TYPE_VIDEO;
    frame.frameEncodeType = hikPsEncoding(unit.info.videoStreamType);
    int& place = m_dwFrameInPBBGroup;
    switch (unit.kind) {
        case kBFrame:
            if (place == 0 && !m_isFrame) return false;
            frame.frameSubType = SP_FRAME_SUB_TYPE_VIDEO_B_FRAME;
            if (++place > unit.info.bFrames) place = 0;
            break;
        case kPFrame:
            frame.frameSubType = SP_FRAME_SUB_TYPE_VIDEO_P_FRAME;
            place = unit.info.bFrames ? 1 : 0;
            break;
        default:
            frame.frameSubType = SP_FRAME_SUB_TYPE_VIDEO_I_FRAME;
            place = 0;
    }
    return true;
}

void CMPEG2PSDemux::DescribeSound(const Unit& unit, SP_FRAME_INFO& frame) const {
    const HikPsInfo& info = unit.info;
    frame.frameType = SP_FRAME_TYPE_AUDIO;
    frame.frameEncodeType = hikPsEncoding(info.audioStreamType);
    frame.audioBitrate = static_cast<uint32_t>(info.bitRate);
    const MediaHead told = m_stMediaInfo.value_or(
        MediaHead{1, info.sampleRate ? info.bitRate / info.sampleRate : 16, info.sampleRate});
    frame.samplesPerSec = told.sampleRate;
    frame.bitsPerSample = told.bitsPerSample;
    frame.channels = told.channels;
}

}  // namespace Norvale::Avsplit
