#include "media/avsplit/raw/RawMPEG4Stream.h"

#include <algorithm>

#include "media/avsplit/raw/RawPicture.h"
#include "media/avsplit/tools/Convert.h"
#include "media/common/Annexb.h"

namespace Norvale::Avsplit {
namespace {

constexpr int kAudioBlock = 0x1F0;
constexpr int kShortestFrame = 100;  // less than this waits for more input
constexpr int kLongestHead = 100;    // where headers are looked for

enum Header : uint8_t { kLayer = 0x20, kUserData = 0xB2, kGroup = 0xB3, kVop = 0xB6 };

// Encoders write their names there, such as "Lavc" or "XviD"; recorders put a frame rate.
bool isName(const unsigned char* userData) {
    return std::all_of(userData, userData + 4, [](unsigned char c) {
        return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z');
    });
}

int rateFromUserData(unsigned char value) {
    if (value == 255) return 1;
    return value == 0 || value > 100 ? 25 : value;
}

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
    if (FrameLengthVerify(window, frameStart, frame.frameLen)) return;
    frame.errorFlags = SP_ERROR_FLAGS_LENGTH;
    frame.frameLen = 4;
}

bool CRawMPEG4Stream::FrameLengthVerify(CLogicData* window, int frameStart, int frameLen) {
    int end = frameStart + frameLen;
    if (window->AtEnd() && end == window->Size()) return true;
    int id = 0;
    for (int i = 0; i < 4; ++i) id = id << 8 | window->GetByte(end + i);
    return IsBorderID(id);
}

bool CRawMPEG4Stream::BuildVideoFrame(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) {
    if (window->Size() - frameStart < kShortestFrame && !window->AtEnd()) return false;
    auto idAt = [&](int startCode) { return 0x100 | window->GetByte(startCode + 3); };
    int end = m_search.findEnd(
        *window, frameStart, 4, [&](int startCode) { return idAt(startCode) == (0x100 | kVop); },
        [&](int startCode) { return IsBorderID(idAt(startCode)); }, kLongestHead);
    if (end < 0) return false;

    if (!describePicture(*window, frameStart, end - frameStart, frame)) return false;
    frame.frameSubType = SP_FRAME_SUB_TYPE_VIDEO_I_FRAME;
    frame.frameEncodeType = SP_ENCODE_VIDEO_MPEG4;
    frame.streamType = GetType();
    frame.frameSeq = ++m_nVideoFrameNumber;
    ReadHeaders(frame.framePointer, frame.frameLen, frame);
    fillPFrameByKeyFrameInfo(frame);
    return true;
}

void CRawMPEG4Stream::ReadHeaders(const unsigned char* data, int size, SP_FRAME_INFO& frame) {
    int headSize = std::min(size, kLongestHead);
    if (m_mpeg4ESParser.Parse(data, static_cast<unsigned>(headSize), frame) < 0) {
        const SP_FRAME_INFO& before = KeyFrame();  // a stream may tell its size but once
        frame.width = before.width ? before.width : 352;
        frame.height = before.height ? before.height : 288;
        frame.frameRate = before.frameRate;
    }
    bool noRateInUserData = false;
    std::span<const uint8_t> bytes(data, static_cast<size_t>(size));
    for (size_t at = Media::findStartCode(bytes); at < static_cast<size_t>(headSize);
         at = Media::findStartCode(bytes, at + 3)) {
        const unsigned char* behind = data + at + 4;
        int left = size - static_cast<int>(at) - 4;
        if (left < 1) return;
        switch (behind[-1]) {
            case kLayer:
                if (left >= 11) CMPEG4ESParser::ParseBlock20(behind, frame, noRateInUserData);
                break;
            case kUserData:
                if (left >= 7 && !noRateInUserData && !isName(behind))
                    frame.frameRate = rateFromUserData(behind[6]);
                break;
            case kGroup:
                if (left < 3) break;
                frame.frameTime.nHour = behind[0] >> 3;
                frame.frameTime.nMinute = (behind[0] & 7) << 3 | behind[1] >> 5;
                frame.frameTime.nSecond = (behind[1] & 0x0F) << 2 | behind[2] >> 6;
                frame.timeStamp = static_cast<int>(CSPConvert::SPTimeToTimeStamp(frame.frameTime));
                break;
            case kVop:
                frame.frameSubType = m_mpeg4ESParser.GetFrameSubType(
                    data + at, static_cast<unsigned>(size - static_cast<int>(at)));
                return;
        }
    }
}

}  // namespace Norvale::Avsplit
