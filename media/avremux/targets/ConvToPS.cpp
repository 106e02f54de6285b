#include "media/avremux/targets/ConvToPS.h"

namespace Norvale::Avremux {

namespace Ps = Media::Ps;

namespace {

Ps::VideoType videoTypeOf(const CONV_FRAME_INFO& picture) {
    switch (picture.frameEncodeType) {
        case SP_ENCODE_VIDEO_MPEG2:
            return Ps::kMpeg2;
        case SP_ENCODE_VIDEO_MPEG4:
            return Ps::kMpeg4;
        default:
            return Ps::kH264;
    }
}

Ps::Map mapOf(const CONV_FRAME_INFO& picture, uint8_t audioType) {
    return {videoTypeOf(picture), audioType, static_cast<uint32_t>(picture.frameRate),
            static_cast<uint32_t>(picture.width), static_cast<uint32_t>(picture.height)};
}

// Whether packets can begin at start codes. Other encodings have such bytes by chance.
bool hasUnits(const CONV_FRAME_INFO& picture) {
    switch (picture.frameEncodeType) {
        case SP_ENCODE_VIDEO_HI_H264:
        case SP_ENCODE_VIDEO_NV_H264:
        case SP_ENCODE_VIDEO_STD_H264:
        case SP_ENCODE_VIDEO_HIK_H264:
        case SP_ENCODE_VIDEO_NV_H265:
            return true;
        default:
            return false;
    }
}

}  // namespace

size_t CStdPSPackaging::addPicture(std::span<const uint8_t> source, const CONV_FRAME_INFO& info) {
    uint8_t tables[Ps::Map::kSize + Ps::kSystemHeader.size()];
    Ps::Map map = mapOf(info, 0x04);
    if (info.frameEncodeType == SP_ENCODE_VIDEO_SVAC) map.videoType = Ps::kSvac;
    Media::writeLe(map.write(tables), Ps::kSystemHeader);
    const size_t size = info.eConvFrameType == CONV_T_IFRAME ? sizeof tables : 0;
    return m_writer.video(room(source), source, static_cast<uint32_t>(info.frameRate),
                          hasUnits(info), {tables, size});
}

size_t CStdPSPackaging::addSound(std::span<const uint8_t> source, const CONV_FRAME_INFO& info) {
    return write(m_audioToMpeg2.Convert(source, info));
}

size_t CStdPSPackaging::addLastSound() {
    return write(m_audioToMpeg2.finish());
}

size_t CStdPSPackaging::write(std::span<const uint8_t> sound) {
    const size_t size = m_writer.audio(room(sound), sound, m_nAudioPts);
    if (size) m_nAudioPts += m_audioToMpeg2.ticksOf(sound);
    return size;
}

size_t CGDPSPackaging::addPicture(std::span<const uint8_t> source, const CONV_FRAME_INFO& info) {
    uint8_t map[Ps::Map::kSize];
    mapOf(info, 0x90).write(map);
    const size_t size = info.eConvFrameType == CONV_T_IFRAME ? sizeof map : 0;
    return m_writer.video(room(source), source, static_cast<uint32_t>(info.frameRate),
                          hasUnits(info), {map, size});
}

size_t CGDPSPackaging::addSound(std::span<const uint8_t> source, const CONV_FRAME_INFO&) {
    const uint64_t pts = m_nAudioPts + 3240;  // 1152 samples at 32 kHz, whatever the sound is
    const size_t size = m_writer.audio(room(source), source, pts);
    if (size) m_nAudioPts = pts;
    return size;
}

size_t CGAYSPackaging::addPicture(std::span<const uint8_t> source, const CONV_FRAME_INFO& info) {
    const Ps::Map map = mapOf(info, 0x90);
    return m_writer.video(room(source), source,
                          info.eConvFrameType == CONV_T_IFRAME ? &map : nullptr);
}

size_t CGAYSPackaging::addSound(std::span<const uint8_t> source, const CONV_FRAME_INFO& info) {
    if (info.frameEncodeType == SP_ENCODE_AUDIO_G711A && info.samplesPerSec != 8000)
        source = m_audioToG711a.Convert(source, info);
    return m_writer.audio(room(source), source);
}

}  // namespace Norvale::Avremux
