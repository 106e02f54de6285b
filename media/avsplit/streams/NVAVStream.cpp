#include "media/avsplit/streams/NVAVStream.h"

#include <algorithm>
#include <cstring>
#include <string_view>
#include <utility>

#include "media/avsplit/framework/FrameHelper.h"
#include "media/avsplit/tools/Convert.h"
#include "media/common/Bytes.h"
#include "media/common/Checks.h"
#include "media/common/NavFormat.h"

namespace Norvale::Avsplit {
namespace {

using namespace Media;

constexpr int kHeadId = 'N' << 24 | 'V' << 16 | 'A' << 8 | 'V';
constexpr int kTailId = 'n' << 24 | 'v' << 16 | 'a' << 8 | 'v';
constexpr int kLookAhead = 48;  // bytes that must have come before a head is read
constexpr int kHeadSize = sizeof(Nav::FrameHead), kTailSize = sizeof(Nav::FrameTail);

constexpr uint8_t kWatermark = 6;
struct WatermarkHead {
    uint32_t type;  // what the mark is, in four letters
    uint32_t crc;
    uint32_t length;
};

template <class T>
T readStruct(const unsigned char* from) {
    T value;
    std::memcpy(&value, from, sizeof value);
    return value;
}

int smallestLength(const Nav::FrameHead& head) {
    return kHeadSize + head.extensionLength + kTailSize;
}

Nav::FrameTail tailOf(const SP_FRAME_INFO& frame) {
    return readStruct<Nav::FrameTail>(frame.framePointer + frame.frameLen - kTailSize);
}

// How many of the last bytes are the next frame's, where this one lacks up to four.
int begunHead(const SP_FRAME_INFO& frame) {
    constexpr std::string_view kHead = "NVAV";
    const std::string_view bytes(reinterpret_cast<const char*>(frame.framePointer),
                                 static_cast<size_t>(frame.frameLen));
    size_t begun = kHead.size();
    while (!bytes.ends_with(kHead.substr(0, begun))) --begun;
    return static_cast<int>(begun);
}

int dataSubType(const Nav::FrameHead& head) {
    constexpr int kSubTypes[] = {SP_FRAME_SUB_TYPE_DATA_RAW,
                                 0,
                                 0,
                                 0,
                                 0,
                                 SP_FRAME_SUB_TYPE_DATA_INTL,
                                 0,
                                 0,
                                 SP_FRAME_SUB_TYPE_DATA_MOTION_CARD,
                                 SP_FRAME_SUB_TYPE_DATA_MOTION_FULL,
                                 SP_FRAME_SUB_TYPE_DATA_GPS,
                                 SP_FRAME_SUB_TYPE_DATA_ITS,
                                 SP_FRAME_SUB_TYPE_DATA_SDP,
                                 SP_FRAME_SUB_TYPE_DATA_LIGHT,
                                 SP_FRAME_SUB_TYPE_DATA_VIDEO_SYNOPSIS};
    return head.subType < std::size(kSubTypes) ? kSubTypes[head.subType] : 0;
}

void describeKind(const Nav::FrameHead& head, SP_FRAME_INFO& frame) {
    auto is = [&](int type, int subType) {
        frame.frameType = type;
        frame.frameSubType = subType;
    };
    switch (head.type) {
        case Nav::kVideoI:
            return is(SP_FRAME_TYPE_VIDEO, SP_FRAME_SUB_TYPE_VIDEO_I_FRAME);
        case Nav::kVideoP:
            return is(SP_FRAME_TYPE_VIDEO, SP_FRAME_SUB_TYPE_VIDEO_P_FRAME);
        case Nav::kVideoB:
            return is(SP_FRAME_TYPE_VIDEO, SP_FRAME_SUB_TYPE_VIDEO_B_FRAME);
        case Nav::kVideoJpeg:
            return is(SP_FRAME_TYPE_VIDEO, SP_FRAME_SUB_TYPE_VIDEO_JPEG_FRAME);
        case Nav::kAudio:
            return is(SP_FRAME_TYPE_AUDIO, 0);
        case Nav::kData:
            return is(SP_FRAME_TYPE_DATA, dataSubType(head));
        case Nav::kDataForeign:
            return is(SP_FRAME_TYPE_DATA,
                      head.subType ? head.subType : int{SP_FRAME_SUB_TYPE_DATA_UNKOWN});
        default:
            return is(SP_FRAME_TYPE_UNKNOWN, 0);
    }
}

// Takes the mark's own head off the payload; false when the mark is damaged.
bool readWatermark(SP_FRAME_INFO& frame) {
    if (frame.streamLen < int{sizeof(WatermarkHead)}) return false;
    const auto mark = readStruct<WatermarkHead>(frame.streamPointer);
    switch (__builtin_bswap32(mark.type)) {
        case 'J' << 24 | 'P' << 16 | 'E' << 8 | 'G':
            frame.frameSubType = SP_FRAME_SUB_TYPE_WATERMARK_JPEG;
            break;
        case 'T' << 24 | 'E' << 16 | 'X' << 8 | 'T':
            frame.frameSubType = SP_FRAME_SUB_TYPE_WATERMARK_TEXT;
            break;
        case 'B' << 24 | 'M' << 16 | 'P' << 8 | ' ':
            frame.frameSubType = SP_FRAME_SUB_TYPE_WATERMARK_BMP;
            break;
    }
    const auto present = static_cast<uint32_t>(frame.streamLen) - uint32_t{sizeof mark};
    frame.streamPointer += sizeof mark;
    frame.streamLen = static_cast<int>(std::min(mark.length, present));
    return mark.length == present && crc32({frame.streamPointer, mark.length}) == mark.crc;
}

}  // namespace

int CNVAVStream::SetExtInfo(unsigned type, unsigned char* key, int length) {
    if (type != 1) return SP_SUCCESS;
    std::lock_guard lock(m_aesMutex);
    return m_Aes.SetKey(key, static_cast<unsigned>(length)) ? SP_SUCCESS : SP_ERROR_PARAMETER;
}

bool CNVAVStream::CheckFrameID(int id) {
    if (!IsBorderID(id)) return false;
    m_nScanID = id;
    return true;
}

bool CNVAVStream::IsBorderID(int id) {
    return id == kHeadId || id == kTailId;
}

bool CNVAVStream::BuildFrame(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) {
    auto isDamaged = [&frame](SP_ERROR_FLAGS why) {
        frame.frameLen = 4;  // the identifier
        frame.errorFlags = why;
        return true;
    };
    if (m_nScanID == kTailId) return isDamaged(SP_ERROR_FLAGS_LOST_HEADER);
    if (window->Size() - frameStart < kLookAhead && !window->AtEnd()) return false;
    const unsigned char* start = window->GetData(frameStart, kHeadSize);
    if (!start) return false;

    const auto head = readStruct<Nav::FrameHead>(start);
    if (head.check != Nav::headCheck(head) || head.frameLength > kLongestFrame ||
        static_cast<int>(head.frameLength) < smallestLength(head))
        return isDamaged(SP_ERROR_FLAGS_LENGTH);
    frame.frameLen = static_cast<int>(head.frameLength);
    frame.framePointer = window->GetData(frameStart, frame.frameLen);
    if (!frame.framePointer) return false;

    describeKind(head, frame);
    frame.streamType = SP_STREAM_TYPE_NVSTD;
    auto readRecords = [&] {
        return readNvavRecords({frame.framePointer + kHeadSize, head.extensionLength}, frame);
    };
    m_records = readRecords();
    if (m_records.hasEncryptedRange) {  // is decrypted in place, which nobody does to the caller
        frame.framePointer = window->GetOwnData(frameStart, frame.frameLen);
        if (!frame.framePointer) return false;
        m_records = readRecords();
    }
    frame.streamPointer = frame.framePointer + kHeadSize + head.extensionLength;
    frame.streamLen = frame.frameLen - smallestLength(head);
    frame.frameSeq = static_cast<int>(head.sequence);
    frame.timeStamp = head.timeStamp;
    frame.frameTime = CSPConvert::DateTimeToSPTime(head.date);
    FillPFrameByKeyFrameInfo(frame);
    if (m_records.isEncrypted) frame.nEncryptLen = frame.streamLen;
    // With a wrong length it would change other frames' bytes.
    m_isDecrypted =
        m_records.hasEncryptedRange && tailOf(frame).tag == Nav::kTailTag && ParseAESData(frame);
    return true;
}

void CNVAVStream::FillPFrameByKeyFrameInfo(SP_FRAME_INFO& frame) {
    if (frame.frameType == SP_FRAME_TYPE_VIDEO &&
        frame.frameSubType != SP_FRAME_SUB_TYPE_VIDEO_JPEG_FRAME)
        fillFromKeyFrame(m_prevIFrameInfo, frame, true);
}

void CNVAVStream::FrameVerify(CLogicData*, int, SP_FRAME_INFO& frame) {
    NoticeLostFrames(frame);
    const Nav::FrameTail tail = tailOf(frame);
    const std::span<const uint8_t> payload(frame.streamPointer,
                                           static_cast<size_t>(frame.streamLen));
    if (tail.tag != Nav::kTailTag)
        frame.errorFlags = SP_ERROR_FLAGS_LENGTH;
    else if (tail.frameLength != static_cast<uint32_t>(frame.frameLen))
        frame.errorFlags = SP_ERROR_FLAGS_FRAME_HALF_BAKED;
    else if (m_records.check && frame.nEncryptType == SP_ENCRYPT_UNKOWN &&
             Nav::payloadCheck(m_records.check->kind, payload) != m_records.check->value)
        frame.errorFlags = SP_ERROR_FLAGS_DATA_VERIFY;
    else if (readStruct<Nav::FrameHead>(frame.framePointer).subType == kWatermark &&
             !readWatermark(frame))
        frame.errorFlags = SP_ERROR_FLAGS_WATERMARK;
    if (frame.errorFlags == SP_ERROR_FLAGS_FRAME_HALF_BAKED) frame.frameLen -= begunHead(frame);
}

bool CNVAVStream::GetActualFrameLength(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) {
    const int end = frameStart + frame.frameLen;
    // The next head may lie across the end.
    if (!window->AtEnd() && window->Size() - end < kHeadSize - 1) return false;
    const int lastHead = std::min(end - 1, window->Size() - kHeadSize);
    for (int at = frameStart + kHeadSize; at <= lastHead; ++at) {
        at = findByte(*window, at, 'N');
        if (at > lastHead) break;
        if (static_cast<int>(window->GetIntValue(at)) != kHeadId) continue;
        const auto head = readStruct<Nav::FrameHead>(window->GetData(at, kHeadSize));
        if (head.check != Nav::headCheck(head)) continue;
        frame.frameLen = at - frameStart;
        break;
    }
    return true;
}

// A gap in the numbers of the pictures is told by a record of its own.
void CNVAVStream::NoticeLostFrames(const SP_FRAME_INFO& frame) {
    if (frame.frameType != SP_FRAME_TYPE_VIDEO) return;
    const int previous = std::exchange(m_nPrevVideoFrameSeq, frame.frameSeq);
    const auto step = static_cast<unsigned>(frame.frameSeq) - static_cast<unsigned>(previous);
    if (previous == -1 || step <= 1) return;
    SP_FRAME_INFO notice{};
    notice.frameType = frame.frameType;
    notice.frameSeq = static_cast<int>(static_cast<unsigned>(frame.frameSeq) - 1);
    notice.errorFlags = SP_ERROR_FLAGS_LOSTFRAME;
    DoCallBack(&notice);
}

int CNVAVStream::ParseData(SP_INDEX_INFO* index, SP_FRAME_INFO* frame) {
    if (!index || !frame || !frame->framePointer || frame->frameLen < kHeadSize)
        return SP_ERROR_PARAMETER;
    const auto head = readStruct<Nav::FrameHead>(frame->framePointer);
    const int behindHead = frame->frameLen - kHeadSize;
    if (head.tag != Nav::kHeadTag || behindHead < head.extensionLength) return SP_ERROR_PARAMETER;

    describeKind(head, *frame);
    readNvavRecords({frame->framePointer + kHeadSize, head.extensionLength}, *frame);
    frame->streamPointer = frame->framePointer + kHeadSize + head.extensionLength;
    const int64_t payload = int64_t{head.frameLength} - smallestLength(head);
    frame->streamLen =
        static_cast<int>(std::clamp<int64_t>(payload, 0, behindHead - head.extensionLength));
    return SP_SUCCESS;
}

// The time stamp has 16 bits, which last for a minute. The date tells how often they began anew.
void CNVAVStream::DoCallBack(SP_FRAME_INFO* frame) {
    Told told(*frame);
    if (frame->streamPointer) {
        std::tm date = Nav::unpackDate(readStruct<Nav::FrameHead>(frame->framePointer).date);
        const int64_t seconds = timegm(&date);
        m_clock.pass((seconds - std::exchange(m_date, seconds)) * 1000);
        told.shown = m_clock.next(static_cast<uint32_t>(frame->timeStamp)) * 90;
        told.isEncrypted &= !m_isDecrypted;
    }
    m_pFrameCallBack->OnToldFrame(frame, told);
}

bool CNVAVStream::ParseAESData(SP_FRAME_INFO& frame) {
    std::lock_guard lock(m_aesMutex);
    if (frame.nEncryptType != SP_ENCRYPT_AES || !m_Aes.HaveKey()) return false;
    const int behindOffset = std::max(0, frame.streamLen - frame.encryptOffset);
    auto length =
        std::min(static_cast<unsigned>(frame.nEncryptLen), static_cast<unsigned>(behindOffset));
    unsigned char* range = frame.streamPointer + frame.encryptOffset;
    if (length > 0) m_Aes.Decrypt(range, length, range, length);
    return true;
}

int CNVAVFile::SetExtInfo(unsigned type, unsigned char* key, int length) {
    return Stream().SetExtInfo(type, key, length);
}

int CNVAVFile::GetFrameByIndex(const SP_INDEX_INFO* index, SP_FRAME_INFO* frame) {
    int error = CFileParseBase::GetFrameByIndex(index, frame);
    if (error) return error;
    // What the stored description points at has gone with the parser's buffers.
    SP_FRAME_INFO read{};
    SP_INDEX_INFO place = *index;
    read.framePointer = frame->framePointer;
    read.frameLen = frame->frameLen;
    Stream().ParseData(&place, &read);
    frame->digtalSignatureEncdecDataPtr = read.digtalSignatureEncdecDataPtr;
    frame->svacEncryptKeyData = read.svacEncryptKeyData;
    if (frame->nEncryptType == SP_ENCRYPT_AES && frame->nEncryptLen != 0)
        Stream().ParseAESData(*frame);
    return SP_SUCCESS;
}

}  // namespace Norvale::Avsplit
