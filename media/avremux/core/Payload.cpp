#include "media/avremux/core/Payload.h"

#include <algorithm>
#include <optional>

#include "media/avpack/core/VideoCodecs.h"
#include "media/common/Annexb.h"
#include "media/common/MpegAudio.h"

namespace Norvale::Avremux {
namespace {

std::span<const uint8_t> bytesOf(const SP_FRAME_INFO& frame) {
    return {frame.streamPointer, static_cast<size_t>(frame.streamLen)};
}

// Whether so many frames of MPEG audio begin here and where the one before them ends. None where
// the bytes end too early to tell.
std::optional<bool> beginMpegAudio(std::span<const uint8_t> bytes, int count) {
    for (; count; --count) {
        if (bytes.size() < Media::MpegAudioHead::kSize) return {};
        const size_t size = Media::MpegAudioHead(bytes).size;
        if (size == 0) return false;
        bytes = bytes.subspan(std::min(size, bytes.size()));
    }
    return true;
}

bool beginsMpeg2(std::span<const uint8_t> picture) {
    constexpr uint8_t kSequence = 0xB3;
    const size_t at = Media::findStartCode(picture) + 3;
    return at < picture.size() && picture[at] == kSequence;
}

int kindOfMpeg2(std::span<const uint8_t> picture, int unknown) {
    constexpr uint8_t kPicture = 0;
    constexpr int kKinds[] = {SP_FRAME_SUB_TYPE_VIDEO_I_FRAME, SP_FRAME_SUB_TYPE_VIDEO_P_FRAME,
                              SP_FRAME_SUB_TYPE_VIDEO_B_FRAME};
    for (size_t at = Media::findStartCode(picture); at + 5 < picture.size();
         at = Media::findStartCode(picture, at + 3)) {
        const int kind = picture[at + 5] >> 3 & 7;
        if (picture[at + 3] == kPicture) return kind >= 1 && kind <= 3 ? kKinds[kind - 1] : unknown;
    }
    return unknown;
}

}  // namespace

bool mayReferToB(uint32_t encode) {
    const Avpack::TsVideo codec = Avpack::videoCodec(encode).ts;
    return codec == Avpack::TsVideo::H264 || codec == Avpack::TsVideo::H265;
}

// Units of H.264 tell it in their head, those of H.265 by odd numbers.
bool isReference(std::span<const uint8_t> picture, uint32_t encode) {
    const Avpack::TsVideo codec = Avpack::videoCodec(encode).ts;
    if (!mayReferToB(encode)) return false;
    for (size_t at = Media::findStartCode(picture) + 3; at < picture.size();
         at = Media::findStartCode(picture, at) + 3) {
        const int head = picture[at];
        const int h264 = head & 0x1F, h265 = head >> 1 & 0x3F;
        if (codec == Avpack::TsVideo::H264 && (h264 == 1 || h264 == 5)) return head & 0x60;
        if (codec == Avpack::TsVideo::H265 && h265 < 32) return h265 & 1;
    }
    return false;
}

bool canBeLeftOut(const SP_FRAME_INFO& picture) {
    return picture.frameSubType == SP_FRAME_SUB_TYPE_VIDEO_B_FRAME &&
           !isReference(bytesOf(picture), static_cast<uint32_t>(picture.frameEncodeType));
}

// Where the source begins in the middle, most pieces begin within frames. G.711 has the head of one
// by chance every second, and two in a row a few times an hour, but hardly where a piece begins.
// One that tells the length of its piece comes once an hour, but hardly in the first piece.
bool Payload::isMpegAudio(std::span<const uint8_t> piece) {
    const size_t first = Media::MpegAudioHead(piece).size;
    const bool isWhole = m_unnamed.empty() && first == piece.size();
    if (first && (isWhole || beginMpegAudio(piece, 2).value_or(false))) return true;
    m_unnamed.insert(m_unnamed.end(), piece.begin(), piece.end());
    std::span<const uint8_t> left = m_unnamed;
    std::optional<bool> begins;
    while (!(begins = beginMpegAudio(left, 3)).value_or(true)) left = left.subspan(1);
    m_unnamed.erase(m_unnamed.begin(), m_unnamed.end() - static_cast<ptrdiff_t>(left.size()));
    return begins.value_or(false);
}

void Payload::describe(SP_FRAME_INFO& frame) {
    const bool isUnnamed = frame.frameEncodeType < 0 ||
                           (frame.streamType == SP_STREAM_TYPE_FLV && frame.frameEncodeType == 0);
    if (frame.frameType == SP_FRAME_TYPE_AUDIO && isUnnamed) {
        m_isMpegAudio = m_isMpegAudio || isMpegAudio(bytesOf(frame));
        if (m_isMpegAudio) frame.frameEncodeType = SP_ENCODE_AUDIO_MP2;
    }
    if (frame.frameType != SP_FRAME_TYPE_VIDEO) return;
    if (frame.frameEncodeType == SP_ENCODE_VIDEO_UNKNOWN && beginsMpeg2(bytesOf(frame)))
        frame.frameEncodeType = SP_ENCODE_VIDEO_MPEG2;
    if (frame.frameEncodeType == SP_ENCODE_VIDEO_MPEG2 && frame.streamType == SP_STREAM_TYPE_TS)
        frame.frameSubType = kindOfMpeg2(bytesOf(frame), frame.frameSubType);
}

}  // namespace Norvale::Avremux
