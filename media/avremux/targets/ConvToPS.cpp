#include "media/avremux/targets/ConvToPS.h"

namespace Norvale::Avremux {

using namespace Avpack;
namespace Ps = Media::Ps;

namespace {

Ps::VideoType videoTypeOf(const SGFrameInfo& picture) {
    switch (picture.frame_encode) {
        case SG_ENCODE_VIDEO_MPEG2:
            return Ps::kMpeg2;
        case SG_ENCODE_VIDEO_MPEG4:
            return Ps::kMpeg4;
        default:
            return Ps::kH264;
    }
}

Ps::Map mapOf(const SGFrameInfo& picture, uint8_t audioType) {
    return {videoTypeOf(picture), audioType, picture.frame_rate, picture.width, picture.heigth};
}

// Whether packets can begin at start codes. Other encodings have such bytes by chance.
bool hasUnits(const SGFrameInfo& picture) {
    switch (picture.frame_encode) {
        case SG_ENCODE_VIDEO_HI_H264:
        case SG_ENCODE_VIDEO_NV_H264:
        case SG_ENCODE_VIDEO_STD_H264:
        case SG_ENCODE_VIDEO_HIK_H264:
        case SG_ENCODE_VIDEO_NV_H265:
            return true;
        default:
            return false;
    }
}

}  // namespace

size_t CStdPSPackaging::addPicture(const SGFrameInfo& frame) {
    uint8_t tables[Ps::Map::kSize + Ps::kSystemHeader.size()];
    Ps::Map map = mapOf(frame, 0x04);
    if (frame.frame_encode == SG_ENCODE_VIDEO_SVAC) map.videoType = Ps::kSvac;
    Media::writeLe(map.write(tables), Ps::kSystemHeader);
    const size_t size = isKeyPicture(frame) ? sizeof tables : 0;
    return m_writer.video(room(frame.frame_size), bytesOf(frame), frame.frame_rate, hasUnits(frame),
                          {tables, size});
}

size_t CStdPSPackaging::addSound(const SGFrameInfo& frame) {
    return write(m_audioToMpeg2.Convert(frame));
}

size_t CStdPSPackaging::addLastSound() {
    return write(m_audioToMpeg2.finish());
}

size_t CStdPSPackaging::write(std::span<const uint8_t> sound) {
    const size_t size = m_writer.audio(room(sound.size()), sound, m_nAudioPts);
    if (size) m_nAudioPts += m_audioToMpeg2.ticksOf(sound);
    return size;
}

size_t CGDPSPackaging::addPicture(const SGFrameInfo& frame) {
    uint8_t map[Ps::Map::kSize];
    mapOf(frame, 0x90).write(map);
    const size_t size = isKeyPicture(frame) ? sizeof map : 0;
    return m_writer.video(room(frame.frame_size), bytesOf(frame), frame.frame_rate, hasUnits(frame),
                          {map, size});
}

size_t CGDPSPackaging::addSound(const SGFrameInfo& frame) {
    const uint64_t pts = m_nAudioPts + 3240;  // 1152 samples at 32 kHz, whatever the sound is
    const size_t size = m_writer.audio(room(frame.frame_size), bytesOf(frame), pts);
    if (size) m_nAudioPts = pts;
    return size;
}

size_t CGAYSPackaging::addPicture(const SGFrameInfo& frame) {
    const Ps::Map map = mapOf(frame, 0x90);
    return m_writer.video(room(frame.frame_size), bytesOf(frame),
                          isKeyPicture(frame) ? &map : nullptr);
}

size_t CGAYSPackaging::addSound(const SGFrameInfo& frame) {
    auto sound = bytesOf(frame);
    if (frame.frame_encode == SG_ENCODE_AUDIO_G711A && frame.sample_rate != 8000)
        sound = m_audioToG711a.Convert(frame);
    return m_writer.audio(room(sound.size()), sound);
}

}  // namespace Norvale::Avremux
