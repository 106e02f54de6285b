#include "media/avsplit/vendors/StarStream.h"

#include <algorithm>
#include <optional>
#include <string_view>

#include "media/avsplit/framework/FrameHelper.h"
#include "media/avsplit/tools/Convert.h"
#include "media/avsplit/vendors/RecorderStream.h"
#include "media/common/Bytes.h"

namespace Norvale::Avsplit {
namespace {

using Media::fourcc;
using Media::readBe32;
using Media::readLe;

struct STAR_SEG_HEAD {
    uint32_t nSegFlag;
    uint32_t nSegSize;
    uint32_t nTimeStamp;
    uint32_t nReserved;
    int16_t nFrameCount;
    int16_t nReserved2;
};
static_assert(sizeof(STAR_SEG_HEAD) == 20);

constexpr int kIdSize = 4;
constexpr int kSegHead = sizeof(STAR_SEG_HEAD), kIndexItem = sizeof(STAR_INDEX_ITEM);

bool isKey(const STAR_INDEX_ITEM& item) {
    return item.nFrameType == 3 || item.nFrameType == 11;
}
bool isVideo(const STAR_INDEX_ITEM& item) {
    return isKey(item) || item.nFrameType == 2 || item.nFrameType == 10;
}

// Whether another segment begins in these bytes, so that they can't be what they are told to be.
// Nothing when its head, which may reach beyond them, has only begun to arrive.
std::optional<bool> holdSegment(CLogicData& window, int begin, int length) {
    constexpr std::string_view kMark = "FGGF";
    for (int at = begin; (at = findByte(window, at, 'F')) < begin + length; ++at) {
        const int size = std::min(kSegHead + kIndexItem, window.Size() - at);
        const unsigned char* bytes = window.GetData(at, size);
        const std::string_view text(reinterpret_cast<const char*>(bytes),
                                    static_cast<size_t>(size));
        if (!text.starts_with(kMark.substr(0, text.size()))) continue;
        if (size < kSegHead + kIndexItem)
            return window.AtEnd() ? std::optional(false) : std::nullopt;
        const auto head = readLe<STAR_SEG_HEAD>(bytes);
        const auto item = readLe<STAR_INDEX_ITEM>(bytes + kSegHead);
        if (head.nFrameCount > 0 && item.nFrameSize <= kLongestFrame && item.nFrameType < 256)
            return true;
    }
    return false;
}

}  // namespace

int CStarStream::ParseData(CLogicData* window, IFrameCallBack* receiver) {
    if (!window || !receiver) return SP_ERROR_PARAMETER;
    m_frameListBuffer.Release();
    m_pFrameCallBack = receiver;
    const int done = ParseWindow(window);
    return done < window->Size() ? window->SetCurParseIndex(done) : int{SP_SUCCESS};
}

int CStarStream::FlushBuffer(CLogicData* window, IFrameCallBack* receiver) {
    if (!window || !receiver) return SP_ERROR_PARAMETER;
    m_pFrameCallBack = receiver;
    window->JoinSaved();
    ParseWindow(window);
    window->DropSaved();
    return SP_SUCCESS;
}

// Returns from where on the bytes are needed again.
int CStarStream::ParseWindow(CLogicData* window) {
    int at = 0;
    for (;;) {
        if (m_pendingFrames > 0) {
            SP_FRAME_INFO frame{};
            if (!BuildFrame(window, at, frame)) {
                if (!window->AtEnd()) return at;
                m_pendingFrames = 0;  // perhaps another segment begins before the end
            }
            if (m_pendingFrames == 0) continue;
            --m_pendingFrames;
            window->SetKeyPos(at, at);
            at += frame.frameLen;
            DoCallBack(frame);
            continue;
        }
        at = findByte(*window, at, 'F');
        if (window->Size() - at < kIdSize) return at;
        const int length = window->GetIntValue(at) == fourcc("FGGF") ? ParseSegment(window, at) : 1;
        if (length == 0 && !window->AtEnd()) return at;
        at += std::max(length, 1);
    }
}

// The length of the segment's head and index; 0 when more input is needed.
int CStarStream::ParseSegment(CLogicData* window, int at) {
    const unsigned char* bytes = window->GetData(at, kSegHead);
    if (!bytes) return 0;
    const auto head = readLe<STAR_SEG_HEAD>(bytes);
    if (head.nFrameCount < 0) return kIdSize;  // not a segment
    const int length = kSegHead + head.nFrameCount * kIndexItem;
    bytes = window->GetData(at, length);
    if (!bytes) return 0;
    const auto isBroken = holdSegment(*window, at + kIdSize, length - kIdSize);
    if (!isBroken.has_value()) return 0;
    if (*isBroken) return kIdSize;

    m_pendingFrames = head.nFrameCount;
    m_segmentTime = head.nTimeStamp;
    m_curIndexList.clear();
    for (int i = 0; i < head.nFrameCount; ++i)
        m_curIndexList.push_back(readLe<STAR_INDEX_ITEM>(bytes + kSegHead + i * kIndexItem));
    SetFrameRate(m_curIndexList);
    std::erase_if(m_curIndexList, [](const auto& item) { return item.nFrameSize == 0; });
    return length;
}

void CStarStream::SetFrameRate(const std::deque<STAR_INDEX_ITEM>& items) {
    const auto first = std::ranges::find_if(items, isVideo);
    if (first == items.end()) return;
    const auto last = std::find_if(items.rbegin(), items.rend(), isVideo);
    const int64_t time = int64_t{last->nTimeOffset} - first->nTimeOffset;
    const int64_t steps = std::ranges::count_if(items, isVideo) - 1;
    if (time > 0) m_nFrameRate = static_cast<int>(steps * 1000 / time);
}

// False when the frame isn't there yet. Items without bytes are no frames, but have been counted:
// for them empty ones come at the end.
bool CStarStream::BuildFrame(CLogicData* window, int at, SP_FRAME_INFO& frame) {
    frame.streamType = GetType();
    if (m_curIndexList.empty()) {
        frame.errorFlags = SP_ERROR_FLAGS_LENGTH;
        return true;
    }
    const STAR_INDEX_ITEM item = m_curIndexList.front();
    const bool isBelievable = item.nFrameSize <= kLongestFrame;
    frame.frameLen = frame.streamLen = isBelievable ? static_cast<int>(item.nFrameSize) : 0;
    frame.framePointer = frame.streamPointer = window->GetData(at, frame.frameLen);
    if (isBelievable && !frame.framePointer) return false;
    const auto isBroken = isBelievable ? holdSegment(*window, at, frame.frameLen) : true;
    if (!isBroken.has_value()) return false;
    if (*isBroken) {
        m_pendingFrames = 0;  // the rest of the segment can't be found
        return true;
    }
    frame.frameType = isVideo(item) ? SP_FRAME_TYPE_VIDEO : SP_FRAME_TYPE_AUDIO;
    if (isVideo(item)) DescribePicture(item, frame);
    m_curIndexList.pop_front();
    return true;
}

void CStarStream::DescribePicture(const STAR_INDEX_ITEM& item, SP_FRAME_INFO& frame) {
    frame.frameSubType =
        isKey(item) ? SP_FRAME_SUB_TYPE_VIDEO_I_FRAME : SP_FRAME_SUB_TYPE_VIDEO_P_FRAME;
    frame.width = item.nWidth;
    frame.height = item.nHeight;
    frame.frameRate = m_nFrameRate;
    frame.timeStamp = static_cast<int>(item.nTimeOffset + m_segmentTime);
    frame.frameSeq = m_nVideoSeq++;
    frame.deinterlace = SP_DEINTERLACE_NONE;

    char name[sizeof item.Compression];
    std::ranges::copy(item.Compression, name);
    CSPConvert::ToUpper(name, sizeof name);
    switch (readBe32(reinterpret_cast<const uint8_t*>(name))) {
        case fourcc("X264"):
        case fourcc("H264"):
            frame.frameEncodeType = SP_ENCODE_VIDEO_NV_H264;
            break;
        case fourcc("SVM4"):
        case fourcc("M4S2"):
            frame.frameEncodeType = SP_ENCODE_VIDEO_MPEG4;
            break;
        case fourcc("HKH4"):
            frame.streamType = hikStreamType(frame);
            break;
        case fourcc("NVM4"):
        case fourcc("NVH4"):
            frame.streamType = SP_STREAM_TYPE_NVSTD;
            break;
    }
}

void CStarStream::DoCallBack(SP_FRAME_INFO& frame) {
    SP_INDEX_INFO index{};
    switch (frame.streamType) {
        case SP_STREAM_TYPE_HIK_PS:
            m_backupframeInfo = frame;
            m_hikPsStream.ParseData(&frame, this);
            return;
        case SP_STREAM_TYPE_HIK_PRIVATE:
            m_hikPrivateStream.ParseData(&index, &frame);
            break;
        case SP_STREAM_TYPE_NVSTD:
            m_nvavStream.ParseData(&index, &frame);
            if (frame.frameType == SP_FRAME_TYPE_VIDEO) fillFromKeyFrame(m_prevIframeInfo, frame);
            break;
    }
    m_pFrameCallBack->OnFrame(&frame);
}

int CStarStream::OnFrame(SP_FRAME_INFO* frame) {
    // The inner analyzer keeps its frames until the next one only.
    m_frameListBuffer.Append({frame->streamPointer, static_cast<size_t>(frame->streamLen)});
    frame->streamPointer = m_frameListBuffer.Take().data();
    frame->framePointer = m_backupframeInfo.framePointer;
    frame->frameLen = m_backupframeInfo.frameLen;
    return m_pFrameCallBack->OnFrame(frame);
}

int CStarFile::OnFrame(SP_FRAME_INFO* frame) {
    m_hikPayloads.Learn(frame->streamType, *frame);
    return CFileParseBase::OnFrame(frame);
}

int CStarFile::GetFrameByIndex(const SP_INDEX_INFO* index, SP_FRAME_INFO* frame) {
    if (int error = CFileParseBase::GetFrameByIndex(index, frame)) return error;
    if (frame->frameType != SP_FRAME_TYPE_VIDEO) return SP_SUCCESS;
    if (frame->streamType != SP_STREAM_TYPE_NVSTD) {
        m_hikPayloads.Find(frame->streamType, *frame);
        return SP_SUCCESS;
    }
    SP_INDEX_INFO place = *index;
    SP_FRAME_INFO found = *frame;
    found.streamPointer = frame->framePointer;
    found.streamLen = frame->frameLen;
    m_nvavStream.ParseData(&place, &found);
    frame->streamPointer = found.streamPointer;
    frame->streamLen = found.streamLen;
    return SP_SUCCESS;
}

}  // namespace Norvale::Avsplit
