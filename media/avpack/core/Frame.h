#pragma once

#include <cstdint>
#include <span>

#include "media/avpack/include/sg_api.h"
#include "media/common/MpegAudio.h"
#include "media/common/SoundJoiner.h"
#include "media/common/StreamClocks.h"

// What writers ask of a frame before they look further.
namespace Norvale::Avpack {

inline bool hasBytes(const SGFrameInfo* frame) {
    return frame && frame->frame_pointer && frame->frame_size;
}
inline bool isKeyPicture(const SGFrameInfo& frame) {
    return frame.frame_type == SG_FRAME_TYPE_VIDEO &&
           (frame.frame_sub_type == SG_FRAME_SUB_TYPE_I ||
            frame.frame_sub_type == SG_FRAME_SUB_TYPE_JPEG_FRAME);
}
inline bool isH264(const SGFrameInfo& frame) {
    return frame.frame_type == SG_FRAME_TYPE_VIDEO &&
           (frame.frame_encode == SG_ENCODE_VIDEO_HI_H264 ||
            frame.frame_encode == SG_ENCODE_VIDEO_NV_H264);
}
inline Media::PictureRate frameRateOf(const SGFrameInfo& frame) {
    return Media::PictureRate(frame.frame_rate);
}
inline std::span<const uint8_t> bytesOf(const SGFrameInfo& frame) {
    return {frame.frame_pointer, frame.frame_size};
}

// Of AAC and MPEG audio.
inline Media::SoundKind soundKind(const SGFrameInfo& sound) {
    const bool isAac = sound.frame_encode == SG_ENCODE_AUDIO_AAC;
    return isAac ? Media::SoundKind::Aac : Media::SoundKind::MpegAudio;
}
// Of one frame. Layer III, which sources call layer II, has half of them at low rates.
inline uint32_t sampleCount(const SGFrameInfo& sound) {
    if (soundKind(sound) == Media::SoundKind::Aac) return 1024;
    const Media::MpegAudioHead head(bytesOf(sound));
    return head.size ? head.samples : 1152;
}
// One frame of the sound, whose header knows better than the source what it holds.
inline SGFrameInfo withFrame(SGFrameInfo sound, const Media::SoundFrame& frame) {
    sound.frame_pointer = const_cast<uint8_t*>(frame.bytes.data());
    sound.frame_size = static_cast<uint32_t>(frame.bytes.size());
    if (frame.rate) sound.sample_rate = frame.rate;
    if (frame.channels) sound.channels = frame.channels;
    return sound;
}

}  // namespace Norvale::Avpack
