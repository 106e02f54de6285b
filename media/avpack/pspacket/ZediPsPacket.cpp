#include "media/avpack/pspacket/ZediPsPacket.h"

namespace Norvale::Avpack {

bool CZediPsPacket::isCarried(const SGFrameInfo& frame) const {
    if (frame.frame_type != SG_FRAME_TYPE_AUDIO) return true;
    return frame.frame_encode == SG_ENCODE_AUDIO_G711A ? frame.sample_rate == 8000
                                                       : soundType(frame.frame_encode) != 0;
}

size_t CZediPsPacket::Packet_I_frame(const SGFrameInfo& frame, std::span<uint8_t> out) {
    const Media::Ps::Map map = mapOf(frame, Media::Ps::kG711A);
    return m_writer.video(out, bytesOf(frame), &map);
}

size_t CZediPsPacket::Packet_P_frame(const SGFrameInfo& frame, std::span<uint8_t> out) {
    return m_writer.video(out, bytesOf(frame), nullptr);
}

size_t CZediPsPacket::Packet_Audio_frame(const SGFrameInfo& frame, std::span<uint8_t> out) {
    return m_writer.audio(out, bytesOf(frame), soundType(frame.frame_encode), m_writer.time());
}

}  // namespace Norvale::Avpack
