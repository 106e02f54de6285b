#include "media/avsplit/streams/NVPSStream.h"

#include <algorithm>

#include "media/avsplit/tools/Convert.h"

namespace Norvale::Avsplit {
namespace {

using namespace Media;

// The codes of the frame container, and those that the packager has written as they are.
int videoEncodingOf(uint16_t code) {
    switch (code) {
        case 1:
            return SP_ENCODE_VIDEO_MPEG4;
        case 2:
            return SP_ENCODE_VIDEO_HI_H264;
        case 3:
        case 5:
            return SP_ENCODE_VIDEO_JPEG;
        case 4:
        case 8:
            return SP_ENCODE_VIDEO_NV_H264;
        case 9:
            return SP_ENCODE_VIDEO_MPEG2;
        case 11:
            return SP_ENCODE_VIDEO_SVAC;
        case 12:
            return SP_ENCODE_VIDEO_NV_H265;
        case 0x81:
            return SP_ENCODE_VIDEO_HIK_H264;
        default:
            return SP_ENCODE_VIDEO_UNKNOWN;
    }
}

}  // namespace

void CNVPSStream::DoCallBack(SP_FRAME_INFO* pack) {
    const std::span<unsigned char> bytes(pack->framePointer, static_cast<size_t>(pack->frameLen));
    std::span<const unsigned char> map;
    SP_FRAME_INFO frame = *pack;
    frame.streamType = GetType();
    forEachPacket(bytes, [&](uint8_t id, std::span<unsigned char> packet) {
        if (id == kProgramMap) map = packet;
        if (id != kFirstVideo && id != kFirstAudio) return true;
        const bool isVideo = id == kFirstVideo;
        frame.frameType = isVideo ? SP_FRAME_TYPE_VIDEO : SP_FRAME_TYPE_AUDIO;
        const CPESPacket pes(packet);
        (isVideo ? m_videoClock : m_audioClock).read(pes);
        m_frames.Append(pes.GetPayloadDataForPS());
        return true;
    });
    if (!map.empty()) ParsePsMap(map, frame.frameType != SP_FRAME_TYPE_AUDIO);
    if (frame.frameType == SP_FRAME_TYPE_VIDEO) DescribeVideo(frame);
    if (frame.frameType == SP_FRAME_TYPE_AUDIO) DescribeAudio(frame);

    const std::span<unsigned char> payload = m_frames.Take();
    frame.streamPointer = payload.data();
    frame.streamLen = static_cast<int>(payload.size());
    CStreamParseBase::DoCallBack(&frame);
}

// The map of a sound's pack repeats what was said of the video, and marks no key frame.
void CNVPSStream::ParsePsMap(std::span<const unsigned char> map, bool isVideo) {
    forEachMapEntry(map, [&](uint8_t id, uint8_t, std::span<const unsigned char> descriptor) {
        if (descriptor.size() < Nvps::kDescriptorSize) return;
        if (id == kFirstVideo && isVideo) {
            m_VideoESInfo = Nvps::VideoDescriptor::read(descriptor.data());
            m_videoClock.date = CSPConvert::DateTimeToSPTime(m_VideoESInfo.date);
        } else if (id == kFirstAudio) {
            m_AudioESInfo = Nvps::AudioDescriptor::read(descriptor.data());
            m_audioClock.date = CSPConvert::DateTimeToSPTime(m_AudioESInfo.date);
        }
    });
    m_bKeyFrame |= isVideo;
}

void CNVPSStream::DescribeVideo(SP_FRAME_INFO& frame) {
    const bool isKey = std::exchange(m_bKeyFrame, false);
    const int denominator = m_VideoESInfo.rateDenominator;
    frame.frameSubType = isKey ? SP_FRAME_SUB_TYPE_VIDEO_I_FRAME : SP_FRAME_SUB_TYPE_VIDEO_P_FRAME;
    frame.frameEncodeType = videoEncodingOf(m_VideoESInfo.encoding);
    frame.frameSeq = ++m_nVideoFrameNumber;
    frame.deinterlace = SP_DEINTERLACE_NONE;
    frame.width = m_VideoESInfo.width;
    frame.height = m_VideoESInfo.height;
    frame.frameRate = denominator ? m_VideoESInfo.rateValue / denominator : 25;
    if (isKey) m_videoClock.last = m_videoClock.now;  // the date is its own
    m_videoClock.stamp(frame);
    fillPFrameByKeyFrameInfo(frame);
}

void CNVPSStream::DescribeAudio(SP_FRAME_INFO& frame) {
    frame.frameEncodeType = m_AudioESInfo.encoding;
    frame.frameSeq = ++m_nAudioFrameNumber;
    frame.samplesPerSec = static_cast<int>(m_AudioESInfo.sampleRate);
    frame.bitsPerSample = m_AudioESInfo.bitsPerSample;
    frame.channels = m_AudioESInfo.channels;
    m_audioClock.stamp(frame);
}

void CNVPSStream::Clock::read(const CPESPacket& packet) {
    if (const std::optional<uint64_t> pts = packet.GetPts()) now = static_cast<uint32_t>(*pts >> 1);
}

void CNVPSStream::Clock::stamp(SP_FRAME_INFO& frame) {
    constexpr uint32_t kTicks = 45;  // a millisecond
    if (last == 0) last = now;       // the stream may run for hours already
    CSPConvert::AddMilliseconds(date, (now - last) / kTicks);
    last = now;
    frame.frameTime = date;
    frame.timeStamp = static_cast<int>(now / kTicks);
}

int CNVPSFile::GetFrameByIndex(const SP_INDEX_INFO* index, SP_FRAME_INFO* frame) {
    if (int error = CFileParseBase::GetFrameByIndex(index, frame)) return error;
    const uint8_t wanted = frame->frameType == SP_FRAME_TYPE_VIDEO ? kFirstVideo : kFirstAudio;
    int error = SP_SUCCESS;
    m_payload.Clear();
    forEachPacket(m_readBack.Bytes(), [&](uint8_t id, std::span<unsigned char> packet) {
        if (id == wanted) error = m_payload.Append(CPESPacket(packet).GetPayloadDataForPS());
        return error == SP_SUCCESS;
    });
    m_payload.Describe(*frame);
    return error;
}

}  // namespace Norvale::Avsplit
