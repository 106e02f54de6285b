#include "media/avpack/tspacket/TsPacket.h"

#include "media/avpack/core/VideoCodecs.h"

namespace Norvale::Avpack {

int CTsPacket::InputData(const SGFrameInfo* frame, unsigned) {
    if (!isCarried(frame)) return drop(frame);
    return m_buffer.layOut(frame->frame_size, [&](std::span<uint8_t> out) -> int {
        const size_t size = pack(*frame, out);
        if (size == 0) return SG_ERR_MEMORY_OUT;
        Deliver(out.first(size));
        return SG_ERR_NOERR;
    });
}

int CTsPacket::InputData(const SGFrameInfo* frame, Memory::CPacket& packet) {
    packet.resize(0);
    if (!isCarried(frame)) return drop(frame);
    packet.resize(pack(*frame, {packet.getBuffer(), packet.capacity()}));
    return packet.size() ? SG_ERR_NOERR : SG_ERR_MEMORY_OUT;
}

bool CTsPacket::isCarried(const SGFrameInfo* frame) const {
    if (!hasBytes(frame)) return false;
    if (frame->frame_type == SG_FRAME_TYPE_VIDEO)
        return frame->frame_sub_type == SG_FRAME_SUB_TYPE_I ||
               (m_bFindIFrame && frame->frame_sub_type == SG_FRAME_SUB_TYPE_P);
    return frame->frame_type == SG_FRAME_TYPE_AUDIO && m_bFindIFrame &&
           (frame->frame_encode == SG_ENCODE_AUDIO_AAC ||
            frame->frame_encode == SG_ENCODE_AUDIO_MP2);
}

int CTsPacket::drop(const SGFrameInfo* frame) {
    if (m_bFindIFrame && hasBytes(frame) && frame->frame_type == SG_FRAME_TYPE_VIDEO)
        m_muxer.SkipVideo(frame->frame_rate);
    return SG_ERR_NOERR;
}

size_t CTsPacket::pack(const SGFrameInfo& frame, std::span<uint8_t> out) {
    if (frame.frame_type == SG_FRAME_TYPE_AUDIO)
        return m_muxer.Audio2Ts(out, bytesOf(frame), m_muxer.time());
    const bool isKey = frame.frame_sub_type == SG_FRAME_SUB_TYPE_I;
    size_t written =
        m_muxer.Video2Ts(out, bytesOf(frame), streamCodec(frame).ts, isKey, frame.frame_rate);
    if (written) m_bFindIFrame = true;
    return written;
}

}  // namespace Norvale::Avpack
