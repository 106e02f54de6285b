#include "media/avsplit/streams/CutFrames.h"

#include <algorithm>

#include "media/avsplit/es/H264ESParser.h"
#include "media/avsplit/es/MPEG4ESParser.h"
#include "media/avsplit/es/SvacESParser.h"
#include "media/avsplit/framework/FrameHelper.h"
#include "media/avsplit/streams/PictureUnits.h"
#include "media/common/Annexb.h"

namespace Norvale::Avsplit {
namespace {

constexpr size_t kStartCode = 3;
constexpr int kWholeFrame = 3;  // both fields

SP_ES_TYPE typeOf(std::span<const unsigned char> payload) {
    return CESParser::GetESType(payload.data(), static_cast<unsigned>(payload.size()));
}

// Whether the payload can be what the container names.
bool confirms(std::span<const unsigned char> payload, int encodeType) {
    switch (encodeType) {
        case SP_ENCODE_VIDEO_MPEG4:
            return typeOf(payload) == SP_ES_MPEG4;
        case SP_ENCODE_VIDEO_NV_H264:
            return typeOf(payload) == SP_ES_H264;
        case SP_ENCODE_VIDEO_NV_H265:
            return typeOf(payload) == SP_ES_H265;
        case SP_ENCODE_VIDEO_MPEG2:
            return typeOf(payload) == SP_ES_MPEG2;
        default:
            return typeOf(payload) == SP_ES_UNKOWN;
    }
}

std::unique_ptr<CESParser> makeParser(int encodeType, std::span<const unsigned char> payload) {
    switch (encodeType) {
        case SP_ENCODE_VIDEO_SVAC:
            return std::make_unique<CSvacESParser>();
        case SP_ENCODE_VIDEO_UNKNOWN:
        case SP_ENCODE_VIDEO_MPEG4:
        case SP_ENCODE_VIDEO_NV_H264:
        case SP_ENCODE_VIDEO_NV_H265:
            break;
        default:
            return nullptr;
    }
    // Streams name one of these and hold another: the payload knows.
    switch (typeOf(payload)) {
        case SP_ES_MPEG4:
            return std::make_unique<CMPEG4ESParser>();
        case SP_ES_H264:
            return std::make_unique<CH264ESParser>();
        default:
            return nullptr;
    }
}

}  // namespace

void CCutFrames::InsertVideoPayload(std::span<const unsigned char> payload,
                                    const std::optional<Told>& times) {
    const bool isOther = m_frameEncodeType && m_frameEncodeType != GetEncodeType();
    if (m_pEsParser && isOther && confirms(payload, m_frameEncodeType)) {
        FlushBuffer();
        m_pEsParser.reset();
    }
    if (!m_pEsParser) m_pEsParser = makeParser(m_frameEncodeType, payload);
    if (!m_pEsParser) return;
    const size_t payloadStart = m_frames.Bytes().size();
    if (times) m_times.add(m_taken + static_cast<int64_t>(payloadStart), *times);
    if (m_frames.Append(payload))
        CutPictures(payloadStart);
    else
        Clear();
}

void CCutFrames::CutPictures(size_t payloadStart) {
    // Pictures of SVAC may have several units that look like their first. Only packets tell them
    // apart.
    const int codec = GetEncodeType();
    const bool onlyAtPackets = codec == SP_ENCODE_VIDEO_SVAC;
    for (;;) {
        const std::span<const unsigned char> bytes = m_frames.Bytes();
        const size_t code = Media::findStartCode(bytes, m_searched);
        if (code + unitNeeded(codec) > bytes.size()) {
            // The first bytes of a start code may have come.
            if (code == bytes.size() && code > m_searched + 2) m_searched = code - 2;
            if (code < bytes.size()) m_searched = code;
            return;
        }
        const PictureUnit unit = readUnit(codec, &bytes[code]);
        const size_t begin = code > m_fieldEnd && bytes[code - 1] == 0 ? code - 1 : code;
        m_searched = code + kStartCode;
        if (m_holdsPicture && unit.beginsPicture && (!onlyAtPackets || begin == payloadStart)) {
            EndPicture(begin);
            payloadStart = 0;
        }
        m_holdsPicture |= unit.isPicture;
    }
}

// A picture, or one field of it, ends.
void CCutFrames::EndPicture(size_t end) {
    m_holdsPicture = false;
    const std::span<const unsigned char> picture = m_frames.Bytes().first(end).subspan(m_fieldEnd);
    const auto size = static_cast<unsigned>(picture.size());
    SP_FRAME_INFO frame{};
    m_pEsParser->Parse(picture.data(), size, frame);
    frame.frameSubType = m_pEsParser->GetFrameSubType(picture.data(), size);

    if (m_fieldEnd && m_firstField.pictrueStructure + frame.pictrueStructure == kWholeFrame) {
        m_firstField.pictrueStructure = kWholeFrame;
        return Deliver(end, m_firstField);
    }
    if (m_fieldEnd) {  // the other one is missing
        end -= m_fieldEnd;
        Deliver(m_fieldEnd, m_firstField);
    }
    if (frame.pictrueStructure == 0 || frame.pictrueStructure == kWholeFrame)
        return Deliver(end, frame);
    m_firstField = frame;
    m_fieldEnd = end;
}

void CCutFrames::Deliver(size_t end, SP_FRAME_INFO& frame) {
    m_fieldEnd = 0;
    m_searched -= std::min(m_searched, end);
    const std::span<unsigned char> bytes = m_frames.Take(end);
    frame.framePointer = frame.streamPointer = bytes.data();
    frame.frameLen = frame.streamLen = static_cast<int>(bytes.size());
    frame.frameType = SP_FRAME_TYPE_VIDEO;
    frame.frameEncodeType = GetEncodeType();
    frame.deinterlace = SP_DEINTERLACE_NONE;
    fillFromKeyFrame(m_prevIframeInfo, frame);
    const int64_t next = m_taken + frame.frameLen;
    Told told = m_times.take(m_taken, next, next + std::ssize(m_frames.Bytes()));
    told.displayPlace = m_pEsParser->GetDisplayPlace();
    m_taken = next;
    if (const int rate = m_pEsParser->GetToldRate())
        told.rate = Media::PictureRate(static_cast<uint32_t>(rate));
    if (m_framListener) m_framListener->OnToldFrame(&frame, told);
}

void CCutFrames::FlushBuffer() {
    if (m_holdsPicture) EndPicture(m_frames.Bytes().size());
    if (m_fieldEnd) Deliver(m_fieldEnd, m_firstField);
    Clear();
}

void CCutFrames::Clear() {
    m_frames.Drop();
    m_times = {};
    m_taken = 0;
    m_searched = m_fieldEnd = 0;
    m_holdsPicture = false;
}

}  // namespace Norvale::Avsplit
