#pragma once

#include <cstdint>
#include <span>

#include "media/avpack/include/sg_api.h"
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

}  // namespace Norvale::Avpack
