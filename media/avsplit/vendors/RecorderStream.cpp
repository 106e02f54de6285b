#include "media/avsplit/vendors/RecorderStream.h"

#include <algorithm>

#include "media/avsplit/es/H264ESParser.h"
#include "media/avsplit/es/MPEG4ESParser.h"
#include "media/avsplit/framework/FrameHelper.h"
#include "media/common/Bytes.h"

namespace Norvale::Avsplit {
namespace {

constexpr int kIdSize = 4;

bool endsAtNextId(SP_FRAME_INFO& frame) {
    frame.frameLen = kIdSize;
    frame.errorFlags = SP_ERROR_FLAGS_LENGTH;
    return true;
}

}  // namespace

bool CRecorderStream::CheckFrameID(int id) {
    return id != 0 &&
           std::ranges::find(m_shape.ids, static_cast<uint32_t>(id)) != m_shape.ids.end();
}

bool CRecorderStream::BuildFrame(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) {
    const int left = window->Size() - frameStart, wanted = m_shape.headSize + m_shape.lookAhead;
    if (left < (window->AtEnd() ? m_shape.headSize : wanted)) return false;
    const std::span head(window->GetData(frameStart, std::min(left, wanted)),
                         static_cast<size_t>(std::min(left, wanted)));
    if (!head.data()) return false;

    frame.streamType = GetType();
    PayloadPlace payload = ReadHead(head, frame);
    if (!m_shape.tellsLength) {
        const int begin = static_cast<int>(payload.begin);
        if (!FindFrameEnd(window, frameStart, frameStart + begin, frame)) return false;
        if (frame.frameLen < begin) return false;  // the input ends in the head
        payload.length = frame.frameLen - begin;
    }
    const int64_t length = payload.begin + payload.length;
    if (payload.length < 0 || length > kLongestFrame) return endsAtNextId(frame);
    if (left < length + (window->AtEnd() ? 0 : payload.lookBehind)) return false;

    frame.frameLen = static_cast<int>(length);
    frame.streamLen = static_cast<int>(payload.length);
    frame.framePointer = window->GetData(frameStart, frame.frameLen);
    if (!frame.framePointer) return false;
    frame.streamPointer = frame.framePointer + payload.begin;
    return true;
}

void CRecorderStream::DescribePicture(SP_FRAME_INFO& frame) {
    const SP_FRAME_INFO told = frame;
    if (!m_pEsParser) ChooseParser(frame);
    frame.frameEncodeType = m_nVideoEncodeType;
    frame.deinterlace = SP_DEINTERLACE_NONE;
    if (m_pEsParser) {
        const auto length = static_cast<unsigned>(frame.streamLen);
        m_pEsParser->Parse(frame.streamPointer, length, frame);
        frame.frameSubType = m_pEsParser->GetFrameSubType(frame.streamPointer, length);
    }
    if (told.frameRate) frame.frameRate = told.frameRate;
    if (told.width) frame.width = told.width;
    if (told.height) frame.height = told.height;
    fillFromKeyFrame(m_prevIframeInfo, frame);
}

// By the first picture that tells its codec.
void CRecorderStream::ChooseParser(const SP_FRAME_INFO& frame) {
    const bool isToldH264 = frame.frameEncodeType == SP_ENCODE_VIDEO_HI_H264;
    const int codec = isToldH264 ? SP_ES_H264
                                 : CESParser::GetESType(frame.streamPointer,
                                                        static_cast<unsigned>(frame.streamLen));
    if (codec == SP_ES_H264) {
        m_pEsParser = std::make_unique<CH264ESParser>();
        m_nVideoEncodeType = SP_ENCODE_VIDEO_HI_H264;
    } else if (codec == SP_ES_MPEG4) {
        m_pEsParser = std::make_unique<CMPEG4ESParser>();
        m_nVideoEncodeType = SP_ENCODE_VIDEO_MPEG4;
    }
}

// A frame is not kept back until the next one shows: where that hasn't come, the length stands.
void CRecorderStream::FrameVerify(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) {
    const int end = frameStart + frame.frameLen;
    const bool isChecked = m_shape.tellsLength && m_shape.checksLength;
    if (!isChecked || !window->IsParameterValid(end, kIdSize)) return;
    if (IsBorderID(static_cast<int>(window->GetIntValue(end)))) return;
    frame.streamLen = 0;
    endsAtNextId(frame);
}

bool CRecorderStream::GetActualFrameLength(CLogicData* window, int frameStart,
                                           SP_FRAME_INFO& frame) {
    if (!CStreamParseBase::GetActualFrameLength(window, frameStart, frame)) return false;
    if (m_shape.splitsDamaged) frame.streamLen = std::max(0, frame.frameLen - m_shape.headSize);
    frame.streamLen = std::clamp(frame.streamLen, 0, frame.frameLen);
    return true;
}

// Only now it is sure which bytes are the picture's: any number of heads may claim the same.
void CRecorderStream::DoCallBack(SP_FRAME_INFO* frame) {
    if (frame->frameType == SP_FRAME_TYPE_VIDEO) DescribePicture(*frame);
    if (frame->frameType == SP_FRAME_TYPE_VIDEO && !m_shape.tellsNumber)
        frame->frameSeq = static_cast<int>(m_nVideoSeq++);
    CStreamParseBase::DoCallBack(frame);
}

}  // namespace Norvale::Avsplit
