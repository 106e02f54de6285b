#include "media/avpack/asfpacket/AsfPacket.h"

#include <algorithm>

#include "media/avpack/tools/StreamFormat.h"
#include "media/common/Bytes.h"
#include "media/common/Mpeg4Config.h"

namespace Norvale::Avpack {

using namespace Media;

namespace {
constexpr uint32_t kWorkSize = 2 << 20;  // grows for larger frames
}

CAsfPacket::CAsfPacket(unsigned type, const SGCreateParam* param)
    : CPackage(type, param), m_outBuffer(func_malloc, func_free) {
    m_outBuffer.room(kWorkSize);
}

int CAsfPacket::Init() {
    static_cast<AsfOutput&>(*this) = {};
    return SG_ERR_NOERR;
}

int CAsfPacket::InputData(const SGFrameInfo* frame, unsigned) {
    if (!hasBytes(frame)) return SG_ERR_PARAM_ERR;
    if (frame->frame_type == SG_FRAME_TYPE_VIDEO) return InputVideoData(*frame);
    if (frame->frame_type == SG_FRAME_TYPE_AUDIO) return InputAudioData(*frame);
    return SG_ERR_PARAM_ERR;
}

// Takes the decoder configuration off an MPEG-4 key frame, which begins with its picture then. One
// that the header can't hold, or that differs from the header's, stays where it is.
std::span<const uint8_t> CAsfPacket::cutConfig(std::span<const uint8_t>& frame) const {
    static constexpr uint8_t kObject[] = {0x00}, kPicture[] = {0xB6};
    const size_t begin = findMpeg4Code(frame, kObject);
    const size_t picture = findMpeg4Code(frame, kPicture, begin);
    if (picture == frame.size()) return {};
    const auto config = frame.subspan(begin, picture - begin);
    if (config.size() > AsfHeader::kMaxConfig) return {};
    if (m_header && !std::ranges::equal(config, m_header->config())) return {};
    frame = frame.subspan(picture);
    return config;
}

// The creator hears of a frame that is dropped by a piece without bytes.
int CAsfPacket::drop() {
    append({m_outBuffer.data(), size_t{0}});
    return SG_ERR_NOERR;
}

int CAsfPacket::InputVideoData(const SGFrameInfo& frame) {
    const bool isKey = frame.frame_sub_type == SG_FRAME_SUB_TYPE_I ||
                       frame.frame_sub_type == SG_FRAME_SUB_TYPE_JPEG_FRAME;
    if (!m_header && !isKey) return drop();
    std::span<const uint8_t> bytes = bytesOf(frame), config;
    if (isKey && frame.frame_encode == SG_ENCODE_VIDEO_MPEG4) config = cutConfig(bytes);
    const size_t headerSize = m_header ? 0 : AsfHeader::kSize;
    const uint64_t packets = asfPacketCount(bytes.size());
    if (packets > UINT16_MAX) return SG_ERR_MEMORY_OUT;  // the index has 16 bits for them
    uint8_t* const out = m_outBuffer.room(headerSize + packets * kAsfPacketSize);
    if (!out) return SG_ERR_MEMORY_OUT;

    if (headerSize) {
        m_header.emplace(frame, config, isStream());
        if (isStream()) m_header->audio = m_audio;
        writeLe(out, m_header->write());
    }
    Index_Entry keyEntry = m_CurKeyEntry;
    if (isKey)
        keyEntry = {static_cast<uint32_t>(m_header->data.dataPackets),
                    static_cast<uint16_t>(packets)};
    if (!isStream() && m_nCurVideoTime > 1000 * m_Index_Entry.size())
        m_Index_Entry.push_back(keyEntry);
    m_CurKeyEntry = keyEntry;
    if (isKey && frame.frame_rate) m_nVInterval = 1000 / frame.frame_rate;

    const uint8_t stream = isKey ? 0x81 : 0x01;
    m_header->file.playDuration = m_header->file.sendDuration = uint64_t{m_nCurVideoTime} * 10000;
    writeFrame(out, headerSize, {stream, m_nVFrameNum++, m_nCurVideoTime, bytes});
    m_nCurVideoTime += m_nVInterval;
    return SG_ERR_NOERR;
}

int CAsfPacket::InputAudioData(const SGFrameInfo& frame) {
    const Avi_WaveFormat format = waveFormat(frame);
    if (!format.wFormatTag) return SG_ERR_NOERR;
    if (!m_header) {
        m_audio = format;
        return drop();
    }
    uint8_t* const out = m_outBuffer.room(asfPacketCount(frame.frame_size) * kAsfPacketSize);
    if (!out) return SG_ERR_MEMORY_OUT;
    if (!m_header->audio) m_header->audio = format;
    writeFrame(out, 0, {0x82, m_nAFrameNum++, m_nCurAudioTime, bytesOf(frame)});
    stepAudioTime(format, frame.frame_size);
    return SG_ERR_NOERR;
}

void CAsfPacket::stepAudioTime(const Avi_WaveFormat& format, uint64_t frameSize) {
    if (!isPcm(format) && !isG711(format))
        m_nCurAudioTime = m_nCurVideoTime;
    else if (format.nAvgBytesPerSec)  // G.711 has half the bytes of its samples
        m_nCurAudioTime += static_cast<uint32_t>(frameSize * (isPcm(format) ? 1000 : 2000) /
                                                 format.nAvgBytesPerSec);
}

// Lays the frame's packets out behind the header, if there is one, and delivers both.
void CAsfPacket::writeFrame(uint8_t* out, size_t headerSize, const AsfFrame& frame) {
    uint8_t* const packets = out + headerSize;
    uint8_t* const end = writeAsfPackets(packets, frame);
    m_header->data.object.size += static_cast<uint64_t>(end - packets);
    m_header->data.dataPackets += asfPacketCount(frame.bytes.size());
    append({out, end});
}

int CAsfPacket::CreateTailer(const SGTailerInfo*, unsigned) {
    if (isStream() || !m_header) return SG_ERR_NOERR;
    const auto count = static_cast<uint32_t>(m_Index_Entry.size());
    const size_t entriesSize = count * sizeof(Index_Entry);
    Asf_Simple_Index index{.fileId = kAsfFileId,
                           .interval = 10000000,  // a second
                           .maxPacketCount = 41960,
                           .count = count};
    index.object.size += entriesSize;
    uint8_t* const out = m_outBuffer.room(index.object.size);
    if (!out) return SG_ERR_MEMORY_OUT;
    writeBytes(writeLe(out, index), m_Index_Entry.data(), entriesSize);
    append({out, index.object.size});

    m_header->file.fileSize = m_nFileOffset;
    m_header->file.dataPackets = m_header->data.dataPackets;
    Deliver(m_header->write(), SeekOrigin::Begin);
    return SG_ERR_NOERR;
}

void CAsfPacket::append(std::span<const uint8_t> bytes) {
    m_nFileOffset += static_cast<uint32_t>(Deliver(bytes, SeekOrigin::Begin, m_nFileOffset));
}

}  // namespace Norvale::Avpack
