#include "media/avsplit/raw/RawH265Stream.h"

#include "media/avsplit/raw/RawPicture.h"

namespace Norvale::Avsplit {
namespace {

constexpr int kShortestFrame = 7;

// The first slice of a picture, by the three bytes behind a start code.
bool beginsPicture(const CLogicData& window, int startCode) {
    int type = window[startCode + 3] >> 1 & 0x3F;
    bool isSlice = type <= 9 || (type >= 16 && type <= 21);
    return isSlice && window[startCode + 5] & 0x80;
}

}  // namespace

bool CRawH265Stream::CheckFrameID(int id) {
    if (id != 1 && id >> 8 != 1) return false;
    m_nScanID = id;
    return true;
}

bool CRawH265Stream::BuildFrame(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) {
    if (window->Size() - frameStart < kShortestFrame) return false;
    auto isPicture = [&](int startCode) { return beginsPicture(*window, startCode); };
    int end = m_search.findEnd(*window, frameStart, 6, isPicture, isPicture);
    if (end < 0) return false;
    // The border may be a start code of four bytes.
    if (end < window->Size() && window->GetByte(end - 1) == 0) --end;

    if (!describePicture(*window, frameStart, end - frameStart, frame)) return false;
    frame.frameEncodeType = SP_ENCODE_VIDEO_NV_H265;
    frame.streamType = GetType();
    frame.frameSeq = ++m_frameHelper.m_nVideoFrameNumber;
    m_h265ESParser.Parse(frame.framePointer, static_cast<unsigned>(frame.frameLen), frame);
    m_frameHelper.fillPFrameByKeyFrameInfo(frame);
    return true;
}

}  // namespace Norvale::Avsplit
