#include "media/avsplit/raw/RawMPEG2Stream.h"

#include "media/avsplit/raw/RawPicture.h"

namespace Norvale::Avsplit {
namespace {
constexpr int kPicture = 0x100, kSequence = 0x1B3, kGroup = 0x1B8;
constexpr int kShortestFrame = 100;  // less than this waits for more input
}  // namespace

bool CRawMPEG2Stream::CheckFrameID(int id) {
    return id == kPicture || id == kSequence || id == kGroup;
}

bool CRawMPEG2Stream::BuildFrame(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) {
    if (window->Size() - frameStart < kShortestFrame && !window->AtEnd()) return false;
    auto idAt = [&](int startCode) { return 0x100 | window->GetByte(startCode + 3); };
    int end = m_search.findEnd(
        *window, frameStart, 4, [&](int startCode) { return idAt(startCode) == kPicture; },
        [&](int startCode) { return CheckFrameID(idAt(startCode)); });
    if (end < 0) return false;

    if (!describePicture(*window, frameStart, end - frameStart, frame)) return false;
    frame.frameSubType = SP_FRAME_SUB_TYPE_VIDEO_I_FRAME;
    frame.frameEncodeType = SP_ENCODE_VIDEO_MPEG2;
    frame.streamType = GetType();
    frame.frameSeq = ++m_nVideoFrameNumber;
    if (m_mpeg2ESParser.Parse(frame.framePointer, static_cast<unsigned>(frame.frameLen), frame))
        frame.errorFlags = SP_ERROR_FLAGS_CONTEXT;
    fillPFrameByKeyFrameInfo(frame);
    return true;
}

}  // namespace Norvale::Avsplit
