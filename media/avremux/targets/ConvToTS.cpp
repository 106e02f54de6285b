#include "media/avremux/targets/ConvToTS.h"

#include <algorithm>

namespace Norvale::Avremux {

using namespace Avpack;

size_t CConvToTS::addPicture(const SGFrameInfo& frame, Media::PictureStep step) {
    return m_muxer.Video2Ts(room(frame.frame_size), bytesOf(frame), streamCodec(frame).ts,
                            isKeyPicture(frame), step);
}

size_t CConvToTS::addSound(const SGFrameInfo& frame, Time time) {
    return write(m_audioToMpeg2.Convert(frame, time));
}

size_t CConvToTS::addLastSound() {
    return write(m_audioToMpeg2.finish());
}

size_t CConvToTS::write(std::span<const uint8_t> sound) {
    // A frame whose end alone came behind the first picture may begin before all.
    const int64_t time = std::max<int64_t>(m_audioToMpeg2.time(), 0);
    return m_muxer.Audio2Ts(room(sound.size()), sound, time);
}

}  // namespace Norvale::Avremux
