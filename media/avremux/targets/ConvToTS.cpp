#include "media/avremux/targets/ConvToTS.h"

namespace Norvale::Avremux {

size_t CConvToTS::addPicture(std::span<const uint8_t> source, const CONV_FRAME_INFO& info) {
    const bool isMpeg4 = info.frameEncodeType == SP_ENCODE_VIDEO_MPEG4;
    return m_muxer.Video2Ts(
        room(source), source, isMpeg4 ? Media::TsVideo::Mpeg4 : Media::TsVideo::H264,
        info.eConvFrameType == CONV_T_IFRAME, static_cast<uint32_t>(info.frameRate));
}

size_t CConvToTS::addSound(std::span<const uint8_t> source, const CONV_FRAME_INFO& info) {
    const auto sound = m_audioToMpeg2.Convert(source, info);
    const size_t size = m_muxer.Audio2Ts(room(sound), sound, m_nAudioTimeStamp);
    if (size) m_nAudioTimeStamp += CAudioToMpeg2::ticksOf(sound);
    return size;
}

}  // namespace Norvale::Avremux
