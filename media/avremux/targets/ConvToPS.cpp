#include "media/avremux/targets/ConvToPS.h"

#include <algorithm>

namespace Norvale::Avremux {

using namespace Avpack;
namespace Ps = Media::Ps;

namespace {

constexpr int64_t kFirstSound = Media::kPsConverter.pts;

Ps::Map mapOf(const SGFrameInfo& picture, uint8_t audioType) {
    return {streamCodec(picture).ps, audioType, picture.frame_rate, picture.width, picture.heigth};
}

// Whether packets can begin at start codes. Other encodings have such bytes by chance.
bool hasUnits(const SGFrameInfo& picture) {
    const Ps::VideoType type = streamCodec(picture).ps;
    return type == Ps::kH264 || type == Ps::kH265;
}

// The sound as the map can name it, or without bytes. As it names no rate, G.711 is mono at 8 kHz.
SGFrameInfo withName(const SGFrameInfo& sound, CAudioToG711A& toG711a) {
    switch (sound.frame_encode) {
        case SG_ENCODE_AUDIO_G711A:
        case SG_ENCODE_AUDIO_G711U:
            if ((!sound.sample_rate || sound.sample_rate == 8000) && sound.channels <= 1)
                return sound;
            break;
        case SG_ENCODE_AUDIO_PCM:
        case SG_ENCODE_AUDIO_PCM16:
            break;
        default:
            return soundType(sound.frame_encode) ? sound : withBytes(sound, {});
    }
    SGFrameInfo named = withBytes(sound, toG711a.Convert(sound));
    named.frame_encode = SG_ENCODE_AUDIO_G711A;
    return named;
}

}  // namespace

size_t CStdPSPackaging::addPicture(const SGFrameInfo& frame, Media::PictureStep step) {
    uint8_t tables[Ps::Map::kSize + Ps::kSystemHeader.size()];
    Media::writeLe(mapOf(frame, Ps::kLayer2).write(tables), Ps::kSystemHeader);
    const size_t size = isKeyPicture(frame) ? sizeof tables : 0;
    return m_writer.video(room(frame.frame_size), bytesOf(frame), step, hasUnits(frame),
                          {tables, size});
}

size_t CStdPSPackaging::addSound(const SGFrameInfo& frame, Time time) {
    if (time) *time -= kFirstSound;
    return write(m_audioToMpeg2.Convert(frame, time));
}

size_t CStdPSPackaging::addLastSound() {
    return write(m_audioToMpeg2.finish());
}

size_t CStdPSPackaging::write(std::span<const uint8_t> sound) {
    const int64_t pts = std::max<int64_t>(kFirstSound + m_audioToMpeg2.time(), 0);
    return m_writer.audio(room(sound.size()), sound, static_cast<uint64_t>(pts));
}

size_t CGDPSPackaging::addPicture(const SGFrameInfo& frame, Media::PictureStep step) {
    uint8_t map[Ps::Map::kSize];
    const size_t size = isKeyPicture(frame) ? sizeof map : 0;
    if (size) m_map = mapOf(frame, m_map.audioType);
    m_map.write(map);
    return m_writer.video(room(frame.frame_size), bytesOf(frame), step, hasUnits(frame),
                          {map, size});
}

size_t CGDPSPackaging::addSound(const SGFrameInfo& sound, Time time) {
    const SGFrameInfo frame = withName(sound, m_audioToG711a);
    if (!frame.frame_size) return 0;
    const Ps::AudioType type = soundType(frame.frame_encode);
    uint64_t pts = m_nAudioPts + 3240;  // 1152 samples at 32 kHz, whatever the sound is
    if (time) pts = std::max(m_nAudioPts, static_cast<uint64_t>(*time));
    uint8_t map[Ps::Map::kSize];
    const size_t mapSize = type != m_map.audioType ? sizeof map : 0;  // the last one named another
    m_map.audioType = type;
    m_map.write(map);
    const size_t size = m_writer.audio(room(frame.frame_size), bytesOf(frame), pts, {map, mapSize});
    if (size) m_nAudioPts = pts;
    return size;
}

size_t CGAYSPackaging::addPicture(const SGFrameInfo& frame, Media::PictureStep step) {
    const Ps::Map map = mapOf(frame, Ps::kG711A);
    return m_writer.video(room(frame.frame_size), bytesOf(frame),
                          isKeyPicture(frame) ? &map : nullptr, step);
}

size_t CGAYSPackaging::addSound(const SGFrameInfo& sound, Time time) {
    const SGFrameInfo frame = withName(sound, m_audioToG711a);
    const uint64_t pts = time ? static_cast<uint64_t>(*time) : pictureTime();
    return m_writer.audio(room(frame.frame_size), bytesOf(frame), soundType(frame.frame_encode),
                          pts);
}

}  // namespace Norvale::Avremux
