#include "media/avremux/targets/ConvToTS.h"

namespace Norvale::Avremux {

using namespace Avpack;

size_t CConvToTS::addPicture(const SGFrameInfo& frame) {
    return m_muxer.Video2Ts(room(frame.frame_size), bytesOf(frame), streamCodec(frame).ts,
                            isKeyPicture(frame), frame.frame_rate);
}

size_t CConvToTS::addSound(const SGFrameInfo& frame) {
    return write(m_audioToMpeg2.Convert(frame));
}

size_t CConvToTS::addLastSound() {
    return write(m_audioToMpeg2.finish());
}

size_t CConvToTS::write(std::span<const uint8_t> sound) {
    const size_t size = m_muxer.Audio2Ts(room(sound.size()), sound, m_nAudioTimeStamp);
    if (size) m_nAudioTimeStamp += m_audioToMpeg2.ticksOf(sound);
    return size;
}

}  // namespace Norvale::Avremux
