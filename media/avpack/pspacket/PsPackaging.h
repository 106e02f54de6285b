#pragma once

#include <cstddef>
#include <span>

#include "media/avpack/core/Package.h"
#include "media/avpack/core/VideoCodecs.h"

namespace Norvale::Avpack {

// One of the layouts of a program stream: turns frames into its bytes. Owned by a CPsPacket.
//
// The Packet functions take frames that are carried. They return the bytes written to `out`; 0,
// with everything as it was, when the frame does not fit.
class IPSPackaging {
  public:
    virtual ~IPSPackaging() = default;

    virtual bool isCarried(const SGFrameInfo& frame) const = 0;
    virtual size_t Packet_I_frame(const SGFrameInfo& frame, std::span<uint8_t> out) = 0;
    virtual size_t Packet_P_frame(const SGFrameInfo& frame, std::span<uint8_t> out) = 0;
    virtual size_t Packet_Audio_frame(const SGFrameInfo& frame, std::span<uint8_t> out) = 0;
};

// What layouts have in common.

inline Media::Ps::Map mapOf(const SGFrameInfo& picture, uint8_t audioType) {
    return {streamCodec(picture).ps, audioType, picture.frame_rate, picture.width, picture.heigth};
}

// Whether packets can begin at long start codes. The other encodings have none, or have their bytes
// by chance: each JPEG picture does, in its Huffman tables.
inline bool hasStartCodes(uint32_t videoEncode) {
    return videoEncode != SG_ENCODE_VIDEO_MPEG4 && videoEncode != SG_ENCODE_VIDEO_MPEG2 &&
           videoEncode != SG_ENCODE_VIDEO_JPEG;
}

}  // namespace Norvale::Avpack
