#include "media/avpack/pspacket/StdPsPacket.h"

#include "media/common/MpegAudio.h"

namespace Norvale::Avpack {

namespace Ps = Media::Ps;

bool CStdsPsPacket::isCarried(const SGFrameInfo& frame) const {
    return frame.frame_type == SG_FRAME_TYPE_VIDEO || frame.frame_encode == SG_ENCODE_AUDIO_MP2;
}

size_t CStdsPsPacket::Packet_I_frame(const SGFrameInfo& frame, std::span<uint8_t> out) {
    uint8_t tables[Ps::Map::kSize + Ps::kSystemHeader.size()];
    Media::writeLe(mapOf(frame, Ps::kLayer2).write(tables), Ps::kSystemHeader);
    CommonStart start = m_start;
    const size_t size =
        m_writer.video(out, bytesOf(frame), start.step(frame, frame.frame_rate, m_writer.time()),
                       hasStartCodes(frame.frame_encode), tables);
    if (size) {
        m_start = start;
        m_nFrameRate = frame.frame_rate;
        m_nVideoEncode = frame.frame_encode;
    }
    return size;
}

size_t CStdsPsPacket::Packet_P_frame(const SGFrameInfo& frame, std::span<uint8_t> out) {
    CommonStart start = m_start;
    const size_t size =
        m_writer.video(out, bytesOf(frame), start.step(frame, m_nFrameRate, m_writer.time()),
                       hasStartCodes(m_nVideoEncode));
    if (size) m_start = start;
    return size;
}

size_t CStdsPsPacket::Packet_Audio_frame(const SGFrameInfo& frame, std::span<uint8_t> out) {
    constexpr uint64_t kUsual = 3240;  // 1152 samples at 32 kHz
    Media::Steps steps = m_soundSteps;
    const uint64_t duration = Media::ticksOf(bytesOf(frame), steps);
    CommonStart start = m_start;
    const uint64_t pts = start.place(frame, m_nAudioPts + (duration ? duration : kUsual));
    const size_t size = m_writer.audio(out, bytesOf(frame), pts);
    if (size) {
        m_start = start;
        m_nAudioPts = pts;
        m_soundSteps = steps;
    }
    return size;
}

}  // namespace Norvale::Avpack
