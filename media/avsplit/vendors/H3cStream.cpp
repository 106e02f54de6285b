#include "media/avsplit/vendors/H3cStream.h"

namespace Norvale::Avsplit {
namespace {

struct H3C_FRAME_HEAD {
    uint32_t nID;
    uint8_t reserved[8];
    uint8_t nFlag;
    uint8_t nFrameRate;
    uint16_t nPacketSeq;
    uint8_t reserved2;
    uint8_t nEncodeType;
    uint16_t nDataSize;  // of the payload
    uint16_t FrameSeq;
    uint8_t padding[2];
};
static_assert(sizeof(H3C_FRAME_HEAD) == 24);

constexpr uint8_t kLastPacket = 0x80;  // of a picture, in nFlag
enum EncodeType : uint8_t { kAudio = 0, kH264 = 6 };

}  // namespace

PayloadPlace CH3cStream::ReadHead(std::span<const uint8_t> bytes, SP_FRAME_INFO&) {
    const auto head = Media::readLe<H3C_FRAME_HEAD>(bytes.data());
    return {sizeof head, head.nDataSize};
}

void CH3cStream::DoCallBack(SP_FRAME_INFO* packet) {
    const auto head = Media::readLe<H3C_FRAME_HEAD>(packet->framePointer);
    if (head.nEncodeType == kH264) BuildVideoFrame(*packet, head.nFlag & kLastPacket);
    if (head.nEncodeType == kAudio) BuildAudioFrame(*packet);
}

void CH3cStream::BuildVideoFrame(SP_FRAME_INFO& packet, bool isLast) {
    m_frames.Append({packet.streamPointer, static_cast<size_t>(packet.streamLen)});
    if (!isLast) return;

    const std::span<unsigned char> picture = m_frames.Take();
    SP_FRAME_INFO frame = packet;
    frame.framePointer = frame.streamPointer = picture.data();
    frame.frameLen = frame.streamLen = static_cast<int>(picture.size());
    m_h264ESParser.Parse(picture.data(), static_cast<unsigned>(picture.size()), frame);
    frame.frameType = SP_FRAME_TYPE_VIDEO;
    frame.frameEncodeType = SP_ENCODE_VIDEO_HI_H264;
    frame.deinterlace = SP_DEINTERLACE_NONE;
    frame.frameSeq = static_cast<int>(m_nVideoSeq++);
    CStreamParseBase::DoCallBack(&frame);
}

void CH3cStream::BuildAudioFrame(SP_FRAME_INFO& packet) {
    packet.frameType = SP_FRAME_TYPE_AUDIO;
    packet.framePointer = packet.streamPointer;
    packet.frameLen = packet.streamLen;
    packet.bitsPerSample = 16;
    packet.channels = 1;
    packet.samplesPerSec = 8000;
    packet.frameSeq = static_cast<int>(m_nAudioSeq++);
    CRecorderStream::DoCallBack(&packet);
}

}  // namespace Norvale::Avsplit
