#include "media/avsplit/streams/NewStream.h"

#include <algorithm>
#include <iterator>

#include "media/avsplit/tools/Convert.h"
#include "media/common/Bytes.h"

namespace Norvale::Avsplit {
namespace {

constexpr int kKeyHead = 16, kShortHead = 8;

enum Id { kMpeg4P = 0x1FA, kMpeg4I = 0x1FB, kH264P = 0x1FC, kH264I = 0x1FD };

// 00 00 00 01, or 00 00 01 and anything.
bool isStartCode(const CLogicData& window, int at) {
    if (window[at] || window[at + 1]) return false;
    return window[at + 2] == 1 || (window[at + 2] == 0 && window[at + 3] == 1);
}

bool isInterlacedSize(int width, int height) {
    return (width == 704 || width == 352) && (height == 576 || height == 480);
}

// The recorders' clocks ran ahead by fixed numbers of years.
void correctYear(SP_TIME& time) {
    if (time.nYear > 2049) time.nYear -= 42;
    if (time.nYear > 2019) time.nYear -= 16;
}

void readKeyHead(const unsigned char* head, int id, SP_FRAME_INFO& frame) {
    frame.frameSubType = SP_FRAME_SUB_TYPE_VIDEO_I_FRAME;
    frame.mediaFlag = head[4] & 0x0F;
    frame.frameRate = head[5] & 0x1F;
    frame.width = head[6] * 8;
    frame.height = head[7] * 8;
    frame.deinterlace = head[5] >> 5;
    if (frame.deinterlace == 0 && !isInterlacedSize(frame.width, frame.height))
        frame.deinterlace = SP_DEINTERLACE_NONE;
    if (id == kH264P || id == kH264I) {
        frame.frameEncodeType = SP_ENCODE_VIDEO_NV_H264;
        if (frame.mediaFlag == 2) frame.deinterlace = SP_DEINTERLACE_SINGLE;
    } else if (id == kMpeg4I) {
        frame.frameEncodeType = SP_ENCODE_VIDEO_MPEG4;
    }
    frame.frameTime = CSPConvert::DateTimeToSPTime(Media::readLe32(head + 8));
    correctYear(frame.frameTime);
    frame.timeStamp = static_cast<int>(CSPConvert::SPTimeToTimeStamp(frame.frameTime));
}

}  // namespace

bool CNewStream::BuildFrame(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) {
    frame.streamType = SP_STREAM_TYPE_NEW;
    if (m_nScanID == kOldAudioId)
        return buildOldAudioBlock(*window, frameStart, kShortAudioHead, frame);
    return m_nScanID == kOldDataId ? BuildData(*window, frameStart, frame)
                                   : BuildVideo(*window, frameStart, frame);
}

// Which head a picture has shows by the start code behind it, whatever the identifier says.
bool CNewStream::BuildVideo(CLogicData& window, int start, SP_FRAME_INFO& frame) {
    const bool isKeyId = m_nScanID == kMpeg4I || m_nScanID == kH264I;
    if (window.Size() - start < (isKeyId ? kKeyHead : kShortHead) + 4) return false;
    const bool isKey = (isKeyId && isStartCode(window, start + kKeyHead)) ||
                       !isStartCode(window, start + kShortHead);
    const int headSize = isKey ? kKeyHead : kShortHead;
    const unsigned char* head = window.GetData(start, headSize + 4);
    if (!head) return false;

    frame.frameType = SP_FRAME_TYPE_VIDEO;
    const auto body = static_cast<int>(Media::readLe24(head + headSize - 4));
    if (body > window.MaxSize()) {
        frame.errorFlags = SP_ERROR_FLAGS_LENGTH;
        return true;
    }
    if (!TakeFrame(window, start, headSize, body, frame)) return false;
    frame.frameSubType = SP_FRAME_SUB_TYPE_VIDEO_P_FRAME;
    if (isKey) readKeyHead(frame.framePointer, m_nScanID, frame);
    fillPFrameByKeyFrameInfo(frame);
    return true;
}

// These blocks don't tell their length: they end at the next identifier.
bool CNewStream::BuildData(CLogicData& window, int start, SP_FRAME_INFO& frame) {
    constexpr int kHeads[] = {0, 12, 12, 0, 17, 16, 17, 12};  // by the kind of data
    constexpr int kLongestHead = 17;
    if (window.Size() - start < kLongestHead) return false;
    if (!GetActualFrameLength(&window, start, frame)) return false;
    const size_t kind = window[start + 4];
    const int head = std::min(kind < std::size(kHeads) ? kHeads[kind] : 0, frame.frameLen);
    frame.frameType = SP_FRAME_TYPE_DATA;
    return TakeFrame(window, start, head, frame.frameLen - head, frame);
}

void CNewStream::DoCallBack(SP_FRAME_INFO* frame) {
    if (frame->frameType == SP_FRAME_TYPE_VIDEO && frame->width) {
        if (!frame->height) return;
        frame->frameSeq = ++m_nVideoFrameNumber;
    }
    if (frame->frameType == SP_FRAME_TYPE_AUDIO) frame->frameSeq = ++m_nAudioFrameNumber;
    if (frame->frameType == SP_FRAME_TYPE_DATA) frame->frameSeq = ++m_nDataFrameNumber;
    CStreamParseBase::DoCallBack(frame);
}

}  // namespace Norvale::Avsplit
