#include "media/avsplit/raw/RawMPEG4Stream.h"

#include "media/avsplit/raw/Mpeg4Headers.h"
#include "media/avsplit/raw/RawPicture.h"

namespace Norvale::Avsplit {
namespace {

constexpr int kAudioBlock = 0x1F0;
constexpr int kShortestFrame = 100;  // less than this waits for more input

}  // namespace

bool CRawMPEG4Stream::CheckFrameID(int id) {
    if (!IsBorderID(id)) return false;
    m_nScanID = id;
    return true;
}

bool CRawMPEG4Stream::IsBorderID(int id) {
    return id == 0x100 || id == 0x101 || id == 0x1B0 || id == 0x1B6 || id == kAudioBlock;
}

bool CRawMPEG4Stream::BuildFrame(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) {
    return m_nScanID == kAudioBlock ? BuildAudioFrame(window, frameStart, frame)
                                    : BuildVideoFrame(window, frameStart, frame);
}

bool CRawMPEG4Stream::BuildAudioFrame(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) {
    if (!buildOldAudioBlock(*window, frameStart, m_audioHead, frame)) return false;
    frame.streamType = SP_STREAM_TYPE_AUDIO;
    return true;
}

void CRawMPEG4Stream::DoCallBack(SP_FRAME_INFO* frame) {
    if (frame->frameType == SP_FRAME_TYPE_AUDIO) frame->frameSeq = ++m_nAudioFrameNumber;
    CStreamParseBase::DoCallBack(frame);
}

// An audio block whose length cannot be right ends at the next identifier.
void CRawMPEG4Stream::FrameVerify(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) {
    if (frame.frameType != SP_FRAME_TYPE_AUDIO || m_audioHead == kLongAudioHead) return;
    if (IsBorderAt(*window, frameStart + frame.frameLen)) return;
    frame.errorFlags = SP_ERROR_FLAGS_LENGTH;
    frame.frameLen = 4;
}

bool CRawMPEG4Stream::BuildVideoFrame(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) {
    if (window->Size() - frameStart < kShortestFrame && !window->AtEnd()) return false;
    auto idAt = [&](int startCode) { return 0x100 | window->GetByte(startCode + 3); };
    int end = m_search.findEnd(
        *window, frameStart, 4, [&](int startCode) { return idAt(startCode) == 0x1B6; },
        [&](int startCode) { return IsBorderID(idAt(startCode)); }, kLongestMpeg4Head);
    if (end < 0) return false;

    if (!describePicture(*window, frameStart, end - frameStart, frame)) return false;
    frame.frameSubType = SP_FRAME_SUB_TYPE_VIDEO_I_FRAME;
    frame.frameEncodeType = SP_ENCODE_VIDEO_MPEG4;
    frame.streamType = GetType();
    frame.frameSeq = ++m_nVideoFrameNumber;
    readMpeg4Headers(m_mpeg4ESParser, KeyFrame(), frame);
    fillPFrameByKeyFrameInfo(frame);
    return true;
}

}  // namespace Norvale::Avsplit
