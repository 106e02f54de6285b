#include "media/avsplit/streams/NVPTStream.h"

#include "media/avsplit/raw/Mpeg4Headers.h"
#include "media/common/Bytes.h"

namespace Norvale::Avsplit {
namespace {
constexpr int kHeadSize = 8;
}  // namespace

bool CNVPTStream::BuildFrame(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) {
    frame.streamType = SP_STREAM_TYPE_AUDIO;
    if (m_nScanID == kOldAudioId)
        return buildOldAudioBlock(*window, frameStart, kShortAudioHead, frame);

    const unsigned char* head = window->GetData(frameStart, kHeadSize);
    if (!head) return false;
    frame.frameType = SP_FRAME_TYPE_VIDEO;
    frame.streamType = SP_STREAM_TYPE_NVPT;
    const auto body = static_cast<int>(Media::readLe32(head + 4));
    if (body < 0 || body > kLongestFrame) {
        frame.errorFlags = SP_ERROR_FLAGS_LENGTH;
        return true;
    }
    if (!TakeFrame(*window, frameStart, kHeadSize, body, frame)) return false;
    return true;
}

void CNVPTStream::ParseMPEG4Block(SP_FRAME_INFO& frame) {
    frame.frameEncodeType = SP_ENCODE_VIDEO_MPEG4;
    frame.deinterlace = SP_DEINTERLACE_NONE;
    int subType = m_mpeg4ESParser.GetFrameSubType(frame.streamPointer,
                                                  static_cast<unsigned>(frame.streamLen));
    if (subType == SP_FRAME_SUB_TYPE_VIDEO_I_FRAME)
        readMpeg4Headers(m_mpeg4ESParser, {}, frame);
    else
        frame.frameSubType = SP_FRAME_SUB_TYPE_VIDEO_P_FRAME;
    fillPFrameByKeyFrameInfo(frame);
}

// Only now it is sure which bytes are the picture's: any number of heads may claim the same.
void CNVPTStream::DoCallBack(SP_FRAME_INFO* frame) {
    const bool isVideo = frame->frameType == SP_FRAME_TYPE_VIDEO;
    if (isVideo) ParseMPEG4Block(*frame);
    frame->frameSeq = isVideo ? ++m_nVideoFrameNumber : ++m_nAudioFrameNumber;
    CStreamParseBase::DoCallBack(frame);
}

}  // namespace Norvale::Avsplit
