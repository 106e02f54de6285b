#include "media/avremux/targets/ConvToTS.h"

namespace Norvale::Avremux {

namespace {

Media::TsVideo codecOf(const CONV_FRAME_INFO& picture) {
    switch (picture.frameEncodeType) {
        case SP_ENCODE_VIDEO_MPEG2:
            return Media::TsVideo::Mpeg2;
        case SP_ENCODE_VIDEO_MPEG4:
            return Media::TsVideo::Mpeg4;
        default:
            return Media::TsVideo::H264;
    }
}

}  // namespace

size_t CConvToTS::addPicture(std::span<const uint8_t> source, const CONV_FRAME_INFO& info) {
    return m_muxer.Video2Ts(room(source), source, codecOf(info),
                            info.eConvFrameType == CONV_T_IFRAME,
                            static_cast<uint32_t>(info.frameRate));
}

size_t CConvToTS::addSound(std::span<const uint8_t> source, const CONV_FRAME_INFO& info) {
    return write(m_audioToMpeg2.Convert(source, info));
}

size_t CConvToTS::addLastSound() {
    return write(m_audioToMpeg2.finish());
}

size_t CConvToTS::write(std::span<const uint8_t> sound) {
    const size_t size = m_muxer.Audio2Ts(room(sound), sound, m_nAudioTimeStamp);
    if (size) m_nAudioTimeStamp += m_audioToMpeg2.ticksOf(sound);
    return size;
}

}  // namespace Norvale::Avremux
