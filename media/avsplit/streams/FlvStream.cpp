#include "media/avsplit/streams/FlvStream.h"

#include <algorithm>

#include "media/avsplit/framework/LogicData.h"
#include "media/common/Bytes.h"

namespace Norvale::Avsplit {
namespace {

constexpr int kTailSize = 4;  // the tag's size once more

enum TagType : uint8_t { kAudioTag = 8, kVideoTag = 9, kScriptTag = 18 };
enum VideoCodec : uint8_t { kSorensonH263 = 2, kAvc = 7, kMpeg4 = 9 };
enum PacketType : uint8_t { kConfig = 0, kFrame = 1 };  // of H.264 and AAC

enum SoundFormat : uint8_t {
    kPcm = 0,
    kAdpcm = 1,
    kPcmLittleEndian = 3,
    kALaw = 7,
    kMuLaw = 8,
    kAac = 10,
};

struct TagHead {
    uint8_t type;
    int dataSize;
    int timeStamp;
    uint32_t stream;

    explicit TagHead(const uint8_t* from)
        : type(from[0]),
          dataSize(static_cast<int>(Media::readBe24(from + 1))),
          timeStamp(static_cast<int>(Media::readBe24(from + 4) | uint32_t{from[7]} << 24)),
          stream(Media::readBe24(from + 8)) {}

    bool isValid() const {
        return (type == kAudioTag || type == kVideoTag || type == kScriptTag) && dataSize > 0 &&
               stream == 0;
    }
};

enum TagEnd { kNotThere, kRight, kWrong };

// Whether a tag ends where it says: its size stands there once more, or another tag begins. With a
// wrong length it would take other tags along.
TagEnd endOf(CLogicData& window, int start, int size) {
    const TagEnd isMissing = window.AtEnd() ? kWrong : kNotThere;
    const uint8_t* tail = window.GetData(start + size, kTailSize);
    if (!tail) return isMissing;
    if (Media::readBe32(tail) == static_cast<uint32_t>(size)) return kRight;
    const int next = start + size + kTailSize;
    if (window.AtEnd() && next == window.Size()) return kRight;
    const uint8_t* nextHead = window.GetData(next, kFlvTagHead);
    if (!nextHead) return isMissing;
    return TagHead(nextHead).isValid() ? kRight : kWrong;
}

// How many milliseconds after its decoding a picture of H.264 is shown.
int compositionTime(const TagHead& head, std::span<const uint8_t> data) {
    const bool isAvc = head.type == kVideoTag && std::ssize(data) >= kFlvAvcHead &&
                       (data[0] & 15) == kAvc && data[1] == kFrame;
    return isAvc ? static_cast<int>(Media::readBe24(&data[2]) << 8) >> 8 : 0;
}

void setPayload(std::span<uint8_t> payload, SP_FRAME_INFO& frame) {
    frame.framePointer = frame.streamPointer = payload.data();
    frame.frameLen = frame.streamLen = static_cast<int>(payload.size());
}

int encodeTypeOf(uint8_t soundFormat, bool is16Bit) {
    switch (soundFormat) {
        case kPcm:
            return SP_ENCODE_AUDIO_PCM16;
        case kAdpcm:
            return SP_ENCODE_MS_ADPCM;
        case kPcmLittleEndian:
            return is16Bit ? SP_ENCODE_AUDIO_PCM16 : SP_ENCODE_AUDIO_PCM;
        case kALaw:
            return SP_ENCODE_AUDIO_G711A;
        case kMuLaw:
            return SP_ENCODE_AUDIO_G711U;
        case kAac:
            return SP_ENCODE_AUDIO_AAC;
        default:
            return SP_ENCODE_AUDIO_UNKNOWN;
    }
}

}  // namespace

int CFlvStream::ParseData(CLogicData* window, IFrameCallBack* receiver) {
    if (!window || !receiver) return SP_ERROR_PARAMETER;
    m_copies.Clear();
    return window->KeepFrom(ReadTags(*window, *receiver));
}

int CFlvStream::FlushBuffer(CLogicData* window, IFrameCallBack* receiver) {
    if (!window || !receiver) return SP_ERROR_PARAMETER;
    window->JoinSaved();
    ReadTags(*window, *receiver);
    window->DropSaved();
    return SP_SUCCESS;
}

// Returns from where on the bytes are needed again.
int CFlvStream::ReadTags(CLogicData& window, IFrameCallBack& receiver) {
    int at = 0;
    while (const uint8_t* start = window.GetData(at, kFlvTagHead)) {
        const TagHead head(start);
        if (!head.isValid()) {
            at = std::max(at + 1, findNonZero(window, at));  // no tag begins with 0
            continue;
        }
        const int tagSize = kFlvTagHead + head.dataSize;
        const TagEnd end = endOf(window, at, tagSize);
        if (end == kNotThere) break;
        if (end == kWrong) {
            ++at;
            continue;
        }
        uint8_t* tag = window.GetData(at, tagSize + kTailSize);
        if (!tag) break;

        SP_FRAME_INFO frame{};
        frame.streamType = SP_STREAM_TYPE_FLV;
        frame.timeStamp = head.timeStamp;
        const TagData data(tag + kFlvTagHead, static_cast<size_t>(head.dataSize));
        int dataHead = 0;
        if (head.type == kVideoTag) dataHead = ReadVideo(data, frame);
        if (head.type == kAudioTag) dataHead = ReadAudio(data, frame);
        if (Media::readBe32(tag + tagSize) != static_cast<uint32_t>(tagSize))
            frame.errorFlags = SP_ERROR_FLAGS_LENGTH;
        if (frame.frameType != SP_FRAME_TYPE_UNKNOWN) {
            window.SetKeyPos(at + kFlvTagHead + dataHead, at);
            Told told(frame);
            told.decoded = m_clock.next(static_cast<uint32_t>(head.timeStamp)) * 90;
            told.shown = *told.decoded + compositionTime(head, data) * 90;
            receiver.OnToldFrame(&frame, told);
        }
        at += tagSize + kTailSize;
    }
    return at;
}

int CFlvStream::ReadVideo(TagData data, SP_FRAME_INFO& frame) {
    constexpr int kInterFrame = 2;
    frame.frameType = SP_FRAME_TYPE_VIDEO;
    frame.deinterlace = SP_DEINTERLACE_NONE;
    frame.frameSubType = data[0] >> 4 == kInterFrame ? SP_FRAME_SUB_TYPE_VIDEO_P_FRAME
                                                     : SP_FRAME_SUB_TYPE_VIDEO_I_FRAME;
    switch (data[0] & 15) {
        case kAvc:
            return ReadAvc(data, frame);
        case kMpeg4:
            return ReadOtherVideo(data, m_mpeg4Parser, frame);
        case kSorensonH263:
            return ReadOtherVideo(data, m_flv1Parser, frame);
        default:
            return kFlvDataHead;
    }
}

int CFlvStream::ReadAvc(TagData data, SP_FRAME_INFO& frame) {
    if (std::ssize(data) < kFlvAvcHead) return kFlvDataHead;
    const TagData content = data.subspan(kFlvAvcHead);
    if (data[1] == kConfig) m_payload.SetAvcConfig(content);
    if (data[1] != kFrame) return kFlvAvcHead;

    const int subType = frame.frameSubType;
    const bool isKey = subType == SP_FRAME_SUB_TYPE_VIDEO_I_FRAME;
    setPayload(m_payload.Picture(content, isKey, m_copies), frame);
    m_h264Parser.Parse(frame.streamPointer, static_cast<unsigned>(frame.streamLen), frame);
    frame.frameSubType = subType;
    frame.frameEncodeType = SP_ENCODE_VIDEO_NV_H264;
    m_frameHelper.fillPFrameByKeyFrameInfo(frame);
    frame.frameEncodeType = SP_ENCODE_VIDEO_NV_H264;  // also before the first key frame
    frame.frameSeq = ++m_frameHelper.m_nVideoFrameNumber;
    return kFlvAvcHead;
}

int CFlvStream::ReadOtherVideo(TagData data, CESParser& parser, SP_FRAME_INFO& frame) {
    const TagData picture = data.subspan(kFlvDataHead);
    setPayload(picture, frame);
    parser.Parse(picture.data(), static_cast<unsigned>(picture.size()), frame);
    m_frameHelper.fillPFrameByKeyFrameInfo(frame);
    frame.frameEncodeType = parser.GetEncodeType();
    frame.frameSeq = ++m_frameHelper.m_nVideoFrameNumber;
    return kFlvDataHead;
}

int CFlvStream::ReadAudio(TagData data, SP_FRAME_INFO& frame) {
    constexpr int kRates[] = {5500, 11000, 22000, 44000};
    const uint8_t flags = data[0], format = flags >> 4;
    const bool is16Bit = flags & 2;
    const bool isG711 = format == kALaw || format == kMuLaw;
    frame.frameType = SP_FRAME_TYPE_AUDIO;
    frame.frameEncodeType = encodeTypeOf(format, is16Bit);
    frame.samplesPerSec = isG711 ? 8000 : kRates[flags >> 2 & 3];
    frame.bitsPerSample = is16Bit ? 16 : 8;
    frame.channels = (flags & 1) + 1;
    if (format == kAac) return ReadAac(data, frame);
    setPayload(data.subspan(kFlvDataHead), frame);
    frame.frameSeq = ++m_frameHelper.m_nAudioFrameNumber;
    return kFlvDataHead;
}

int CFlvStream::ReadAac(TagData data, SP_FRAME_INFO& frame) {
    if (std::ssize(data) < kFlvAacHead) return kFlvDataHead;
    const TagData content = data.subspan(kFlvAacHead);
    if (data[1] == kConfig) {
        frame.frameType = SP_FRAME_TYPE_UNKNOWN;  // isn't delivered
        if (content.size() >= 2) m_payload.SetAacConfig(Media::AacConfig::read(content.data()));
        return kFlvAacHead;
    }
    describeAac(m_payload.AacConfig(), frame);
    frame.frameSeq = ++m_frameHelper.m_nAudioFrameNumber;
    if (data[1] == kFrame) setPayload(m_payload.AacFrame(content, m_copies), frame);
    return kFlvAacHead;
}

}  // namespace Norvale::Avsplit
