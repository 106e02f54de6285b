#include "media/avsplit/vendors/RecorderStreams.h"

#include <algorithm>
#include <cstring>
#include <string_view>

#include "media/avsplit/tools/Convert.h"

namespace Norvale::Avsplit {

using Media::readBe32;
using Media::readLe;

namespace {

template <size_t kSize>
bool isText(const char (&field)[kSize], std::string_view text) {
    return std::string_view(field, std::min(kSize, text.size())) == text;
}

void setDate(SP_FRAME_INFO& frame, uint32_t secondsSince1970) {
    frame.timeStamp = static_cast<int>(secondsSince1970);
    frame.frameTime = CSPConvert::UTCToSPTime(secondsSince1970);
}

// Big-endian.
struct DALI_FRAME_HEAD {
    uint32_t nID;
    uint32_t nPreSize;
    uint32_t nFrameRate;
    uint8_t nReserved;
    uint8_t nFrameType;  // 1: video
    uint8_t nSubType;
    uint8_t nTimeStamp;
    uint32_t nDateTime;  // seconds since 1970
    uint32_t nDataSize;  // of the payload
};
static_assert(sizeof(DALI_FRAME_HEAD) == 24);

struct DVR_FRAME_HEAD {
    uint32_t nID;
    uint32_t nDataLen;
    uint32_t reserved[2];
};
static_assert(sizeof(DVR_FRAME_HEAD) == 16);

#pragma pack(push, 1)
struct HY_FILE_HEAD {
    uint32_t nFlags;
    uint32_t nTime;
    uint16_t nReserved;
    uint16_t nFrameRate;
    uint16_t nSampleRate;
    int8_t nReserved1;
    uint16_t nWidth;
    uint16_t nHeight;
};
static_assert(sizeof(HY_FILE_HEAD) == 19);

struct HY_FRAME_HEAD {
    uint32_t nFlags;
    uint8_t nType;  // 1 or 2: video, 8: audio
    uint32_t nSeq;
    uint8_t nReserved1[5];
    uint32_t nLength;  // of the payload and nDate
    uint32_t nDate;
};
static_assert(sizeof(HY_FRAME_HEAD) == 22);
#pragma pack(pop)

struct HH_FRAME_HEAD {
    uint32_t nFlags;
    int32_t nLength;  // of the video head and the payload
    int32_t nSeq;
    struct HH_VIDEO_HEAD {
        uint32_t nFlags;
        uint8_t nReserved1[6];
        uint16_t nWidth;
        uint16_t nHeight;
        uint8_t nReserved2[2];
        uint16_t nRate;
        uint8_t nReserved3[6];
        int32_t nTimeStamp;
        int32_t nFlag2;
    } video;
};
static_assert(sizeof(HH_FRAME_HEAD) == 44);

struct LC_FRAME_HEAD {
    uint32_t nFlags;
    uint32_t nTimeStamp[2];  // the lower half first
    uint8_t nReserved1[4];
    int16_t nSeq;
    uint8_t nReserved2[2];
    int32_t nLength;  // of the payload
    uint8_t nReserved3[4];
};
static_assert(sizeof(LC_FRAME_HEAD) == 28);

// Follows the frame head, or doesn't.
struct LC_VIDEO_HEAD {
    char szCompanyFlags[20];
    char nEncodeFlags[4];
    uint8_t nReserved2[4];
    int16_t nWidth;
    int16_t nHeight;
    uint8_t nReserved3[28];
};
static_assert(sizeof(LC_VIDEO_HEAD) == 60);

struct LVFF_FRAME_HEAD {
    uint32_t nID;
    uint32_t nFrameLen;  // of what follows this field
    uint32_t nTimeStamp;
    uint8_t nReserved;
    uint8_t nFrameSubType;
    uint16_t nFrameRate;
};
static_assert(sizeof(LVFF_FRAME_HEAD) == 16);

// Of a key frame; the other frames' heads are shorter.
struct MDVRX_I_FRAME_HEAD {
    uint32_t nID;
    char encodeType[4];
    uint8_t reserved[160];
};
static_assert(sizeof(MDVRX_I_FRAME_HEAD) == 168);
constexpr int kMdvrxOtherHeadSize = 64;

struct PU8000_FRAME_HEAD {
    uint32_t nID;
    uint32_t nID2;
    uint32_t nTimeStamp;
    uint32_t nreserved;
    uint32_t nLen;  // of the payload
    uint8_t nFrameSubType;
    uint8_t nFrameType;
    uint16_t nFrameCount;
};
static_assert(sizeof(PU8000_FRAME_HEAD) == 24);

struct SANLI_FRAME_HEAD {
    uint32_t nID;
    uint32_t nDataSize;  // of the payload
    uint32_t nFrameNum;
    uint8_t nReserved;
    uint8_t nFrameSubType;
    uint8_t nFrameRate;
    uint8_t nFrameType;  // 1: video
    uint32_t nTimeStamp;
    uint32_t reserved[3];
};
static_assert(sizeof(SANLI_FRAME_HEAD) == 32);

// Of the pictures. Other units have nothing but the identifier.
struct TDWY_FRAME_HEAD {
    uint32_t nFlags;
    uint8_t nReserved1[8];
    uint32_t nSeq;
    uint32_t nTimeStamp;
    uint32_t nLength;  // of the payload
    uint8_t nReserved2[8];
};
static_assert(sizeof(TDWY_FRAME_HEAD) == 32);

}  // namespace

PayloadPlace CDaliStream::ReadHead(std::span<const uint8_t> bytes, SP_FRAME_INFO& frame) {
    const auto head = readLe<DALI_FRAME_HEAD>(bytes.data());
    if (head.nFrameType != 1) return kUntold;
    frame.frameType = SP_FRAME_TYPE_VIDEO;
    setDate(frame, CSPConvert::IntSwapBytes(head.nDateTime));
    return {sizeof head, CSPConvert::IntSwapBytes(head.nDataSize)};
}

PayloadPlace CDvrStream::ReadHead(std::span<const uint8_t> bytes, SP_FRAME_INFO& frame) {
    const auto head = readLe<DVR_FRAME_HEAD>(bytes.data());
    frame.frameType = SP_FRAME_TYPE_VIDEO;
    return {sizeof head, head.nDataLen};
}

bool CHengYiStream::CheckFrameID(int id) {
    if (id != kFrame && (id != kFileHead || m_nGetHeader)) return false;
    m_nScanID = id;
    return true;
}

PayloadPlace CHengYiStream::ReadHead(std::span<const uint8_t> bytes, SP_FRAME_INFO& frame) {
    m_nGetHeader = true;
    if (m_nScanID == kFileHead) {
        const auto file = readLe<HY_FILE_HEAD>(bytes.data());
        m_fileFrameRate = file.nFrameRate;
        m_fileSampleRate = file.nSampleRate;
        return {sizeof file, 0};
    }
    const auto head = readLe<HY_FRAME_HEAD>(bytes.data());
    if (head.nType == 1 || head.nType == 2) {
        frame.frameType = SP_FRAME_TYPE_VIDEO;
        frame.frameRate = m_fileFrameRate;
    } else if (head.nType == 8) {
        frame.frameType = SP_FRAME_TYPE_AUDIO;
        frame.channels = 1;
        frame.bitsPerSample = 16;
        frame.samplesPerSec = m_fileSampleRate;
    } else {
        return kUntold;
    }
    setDate(frame, head.nDate);
    return {sizeof head, int64_t{head.nLength} - int64_t{sizeof head.nDate}};
}

void CHengYiStream::FrameVerify(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) {
    if (m_nScanID == kFrame) CRecorderStream::FrameVerify(window, frameStart, frame);
}

void CHengYiStream::DoCallBack(SP_FRAME_INFO* frame) {
    if (m_nScanID == kFileHead) return;
    if (frame->frameType == SP_FRAME_TYPE_AUDIO) frame->frameSeq = static_cast<int>(m_nAudioSeq++);
    CRecorderStream::DoCallBack(frame);
}

PayloadPlace CHuangHeStream::ReadHead(std::span<const uint8_t> bytes, SP_FRAME_INFO& frame) {
    const auto head = readLe<HH_FRAME_HEAD>(bytes.data());
    frame.frameType = SP_FRAME_TYPE_VIDEO;
    frame.frameSeq = head.nSeq;
    frame.timeStamp = head.video.nTimeStamp;
    return {sizeof head, int64_t{head.nLength} - int64_t{sizeof head.video}};
}

PayloadPlace CLangChiStream::ReadHead(std::span<const uint8_t> bytes, SP_FRAME_INFO& frame) {
    const auto head = readLe<LC_FRAME_HEAD>(bytes.data());
    frame.frameType = SP_FRAME_TYPE_VIDEO;
    frame.timeStamp = static_cast<int>(head.nTimeStamp[0]);
    frame.frameSeq = head.nSeq;
    if (bytes.size() >= sizeof head + sizeof(LC_VIDEO_HEAD)) {
        const auto video = readLe<LC_VIDEO_HEAD>(&bytes[sizeof head]);
        if (isText(video.szCompanyFlags, "LAUNCHDIGITAL")) {
            if (isText(video.nEncodeFlags, "H264")) frame.frameEncodeType = SP_ENCODE_VIDEO_HI_H264;
            frame.width = video.nWidth;
            frame.height = video.nHeight;
            return {sizeof head + sizeof video, head.nLength};
        }
    }
    return {sizeof head, head.nLength};
}

PayloadPlace CLvffStream::ReadHead(std::span<const uint8_t> bytes, SP_FRAME_INFO& frame) {
    const auto head = readLe<LVFF_FRAME_HEAD>(bytes.data());
    frame.frameType = SP_FRAME_TYPE_VIDEO;
    frame.frameSeq = static_cast<int>(m_nVideoSeq++);
    frame.timeStamp = static_cast<int>(head.nTimeStamp);
    frame.frameRate = head.nFrameRate;
    return {sizeof head, int64_t{head.nFrameLen} - 8};
}

PayloadPlace CMdvrxStream::ReadHead(std::span<const uint8_t> bytes, SP_FRAME_INFO& frame) {
    const bool isKey = readBe32(bytes.data()) == Media::fourcc("00dc");
    frame.frameType = SP_FRAME_TYPE_VIDEO;
    frame.frameSubType = isKey ? SP_FRAME_SUB_TYPE_VIDEO_I_FRAME : SP_FRAME_SUB_TYPE_VIDEO_P_FRAME;
    if (readBe32(&bytes[offsetof(MDVRX_I_FRAME_HEAD, encodeType)]) == Media::fourcc("H264"))
        frame.frameEncodeType = SP_ENCODE_VIDEO_HI_H264;
    return {isKey ? int64_t{sizeof(MDVRX_I_FRAME_HEAD)} : kMdvrxOtherHeadSize, 0};
}

PayloadPlace CPu8000Stream::ReadHead(std::span<const uint8_t> bytes, SP_FRAME_INFO& frame) {
    const auto head = readLe<PU8000_FRAME_HEAD>(bytes.data());
    if (head.nID2 != 1) return kUntold;
    frame.timeStamp = static_cast<int>(head.nTimeStamp);
    switch (head.nFrameType) {
        case 0:
            frame.frameType = SP_FRAME_TYPE_AUDIO;
            break;
        case 5:
        case 8:
        case 23:
            frame.frameType = SP_FRAME_TYPE_VIDEO;
            break;
    }
    return {sizeof head, head.nLen};
}

// Anything may lie between two frames. But one that has another frame's identifiers in it is too
// long.
void CPu8000Stream::FrameVerify(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) {
    if (IsBorderAt(*window, frameStart + frame.frameLen)) return;
    constexpr std::string_view kIds("\1\0\0\0\1\0\0\0", 8);
    const std::string_view payload(reinterpret_cast<const char*>(frame.streamPointer),
                                   static_cast<size_t>(frame.streamLen));
    if (payload.find(kIds) == payload.npos) return;
    frame.streamLen = 0;
    frame.errorFlags = SP_ERROR_FLAGS_LENGTH;
}

// Sound may hold such bytes by chance: what follows the frame has to come first.
bool CPu8000Stream::GetActualFrameLength(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) {
    const bool isFollowed = window->IsParameterValid(frameStart + frame.frameLen, 4);
    if (!isFollowed && !window->AtEnd()) return false;
    frame.frameLen = 8;
    return true;
}

PayloadPlace CSanliStream::ReadHead(std::span<const uint8_t> bytes, SP_FRAME_INFO& frame) {
    const auto head = readLe<SANLI_FRAME_HEAD>(bytes.data());
    if (head.nFrameType != 1) {
        frame.streamLen = static_cast<int>(head.nDataSize);
        return kUntold;
    }
    frame.frameType = SP_FRAME_TYPE_VIDEO;
    frame.timeStamp = static_cast<int>(head.nTimeStamp);
    return {sizeof head, head.nDataSize};
}

PayloadPlace CTdwyStream::ReadHead(std::span<const uint8_t> bytes, SP_FRAME_INFO& frame) {
    constexpr int kNextId = 4;
    switch (readBe32(bytes.data())) {
        case kVideo: {
            const auto head = readLe<TDWY_FRAME_HEAD>(bytes.data());
            frame.frameType = SP_FRAME_TYPE_VIDEO;
            frame.frameSeq = static_cast<int>(head.nSeq);
            frame.timeStamp = static_cast<int>(head.nTimeStamp);
            return {sizeof head, head.nLength, kNextId};
        }
        case kAudio:
            frame.frameType = SP_FRAME_TYPE_AUDIO;
            return {4, 320, kNextId};
        default:
            return {4, 44};
    }
}

PayloadPlace CZwsjStream::ReadHead(std::span<const uint8_t> bytes, SP_FRAME_INFO& frame) {
    frame.frameType = SP_FRAME_TYPE_VIDEO;
    return {static_cast<int64_t>(bytes.size()), 0};
}

void CZwsjStream::FrameVerify(CLogicData*, int, SP_FRAME_INFO& frame) {
    const std::string_view payload(reinterpret_cast<const char*>(frame.streamPointer),
                                   static_cast<size_t>(frame.streamLen));
    if (payload.find("SKIP") == payload.npos) return;
    frame = {};
    frame.streamType = GetType();
    frame.frameLen = 4;
    frame.errorFlags = SP_ERROR_FLAGS_LENGTH;
}

}  // namespace Norvale::Avsplit
