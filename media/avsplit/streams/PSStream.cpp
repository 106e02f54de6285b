#include "media/avsplit/streams/PSStream.h"

#include <algorithm>

namespace Norvale::Avsplit {
namespace {

using namespace Media;

bool isAudioId(uint8_t id) {
    return id >= kFirstAudio && id < kFirstVideo;
}

bool isVideoId(uint8_t id) {
    return id >= kFirstVideo && id <= 0xEF;
}

// The codec that a stream type names; others leave the one before.
int videoEncodingOf(int streamType, int current) {
    switch (streamType) {
        case 0x02:
            return SP_ENCODE_VIDEO_MPEG2;
        case 0x10:
            return SP_ENCODE_VIDEO_MPEG4;
        case 0x1B:
            return SP_ENCODE_VIDEO_NV_H264;
        case 0x24:
            return SP_ENCODE_VIDEO_NV_H265;
        case 0x80:
            return SP_ENCODE_VIDEO_SVAC;
        case 0xB0:
            return SP_ENCODE_VIDEO_HIK_H264;
        case 0xB1:
            return SP_ENCODE_VIDEO_JPEG;
        default:
            return current;
    }
}

}  // namespace

int CPSStream::FlushBuffer(CLogicData* window, IFrameCallBack* receiver) {
    if (int error = FlushHeldFrames(window, receiver)) return error;
    m_cutToFrames.FlushBuffer();
    return SP_SUCCESS;
}

void CPSStream::DoCallBack(SP_FRAME_INFO* pack) {
    const std::span<unsigned char> bytes(pack->framePointer, static_cast<size_t>(pack->frameLen));
    const bool isMpeg1 = isMpeg1Pack(bytes);
    forEachPacket(bytes, [&](uint8_t id, std::span<unsigned char> packet) {
        if (id == kProgramMap)
            ParsePSMapTable(packet);
        else if (IsAudio(id))
            BuildAndCallBackAudioFrame(id, CPESPacket(packet, isMpeg1));
        else if (IsVideo(id))
            return OnVideoPacket(id, CPESPacket(packet, isMpeg1));
        return true;
    });
}

bool CPSStream::IsAudio(uint8_t id) const {
    const int type = m_streamTypeToIDMap[id];
    if (type == kNone) return id == kFirstAudio;
    return isAudioId(id) || audioEncodingOf(static_cast<uint8_t>(type)) >= 0;
}

// Cameras tell their streams in the map. Without one, any video will do.
bool CPSStream::IsVideo(uint8_t id) const {
    if (m_videoId != kNone && id != m_videoId) return false;
    if (m_streamTypeToIDMap[id] != kNone) return isVideoId(id);
    return id == kFirstVideo || (!m_bFindPMT && isVideoId(id));
}

void CPSStream::ParsePSMapTable(std::span<const unsigned char> map) {
    StreamTypes types = kNoTypes;
    forEachMapEntry(map, [&](uint8_t id, uint8_t streamType, std::span<const unsigned char>) {
        types[id] = streamType;
    });
    if (types == kNoTypes) return;  // another packet whose identifier is damaged
    m_streamTypeToIDMap = types;
    m_bFindPMT = true;
    m_videoId = kNone;
}

// False ends the walk over the pack.
bool CPSStream::OnVideoPacket(uint8_t id, const CPESPacket& packet) {
    const std::span<const unsigned char> payload = packet.GetPayloadDataForPS();
    if (payload.empty()) return false;
    m_videoId = id;
    m_videoCurEncodeType = videoEncodingOf(m_streamTypeToIDMap[id], m_videoCurEncodeType);
    m_rate.addPacket(packet, m_videoClock);
    const bool isFirst = m_cutToFrames.GetEncodeType() == 0;  // others end the one before them
    if (isFirst) m_rate.addPicture(false);
    m_cutToFrames.SetEncodeType(m_videoCurEncodeType);
    m_cutToFrames.InsertVideoPayload(payload, m_timer.read(packet));
    return true;
}

int CPSStream::OnToldFrame(SP_FRAME_INFO* picture, const Told& told) {
    picture->streamType = GetType();
    m_rate.addPicture(m_cutToFrames.IsNextInFront());
    picture->frameSeq = m_nVideoFrameNumber++;
    picture->timeStamp = m_videoClock.Milliseconds();
    const int rate = m_rate.get();
    const bool hasRate = rate > 0 && rate <= 30;
    if (hasRate && picture->frameEncodeType == SP_ENCODE_VIDEO_NV_H264) picture->frameRate = rate;
    return m_pFrameCallBack->OnToldFrame(picture, m_timer.settle(told));
}

void CPSStream::BuildAndCallBackAudioFrame(uint8_t id, const CPESPacket& packet) {
    const std::span<unsigned char> payload = packet.GetPayloadDataForPS();
    if (payload.empty()) return;
    const int type = m_streamTypeToIDMap[id];
    if (type != kNone)
        m_audioCurEncodeType = audioEncodingOf(static_cast<uint8_t>(type));
    else if (m_bFindPMT && m_audioCurEncodeType == -1)
        m_audioCurEncodeType = SP_ENCODE_AUDIO_G711A;

    SP_FRAME_INFO frame{};
    describeSound(audioEncodingOf(payload, m_audioCurEncodeType), frame);
    frame.streamType = GetType();
    frame.framePointer = frame.streamPointer = payload.data();
    frame.frameLen = frame.streamLen = static_cast<int>(payload.size());
    frame.frameSeq = m_nAudioFrameNumber++;
    frame.timeStamp = packet.GetClock().Milliseconds();
    m_pFrameCallBack->OnToldFrame(&frame, m_timer.read(packet));
}

}  // namespace Norvale::Avsplit
