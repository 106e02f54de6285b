#pragma once

#include <cstdint>

#include "media/avpack/include/sg_api.h"

// How the C interface numbers what components say about a frame (platform/component/
// ComponentTypes.h).
namespace Norvale::Avpack {

uint32_t ConvertFrameType(int64_t frameType);  // SG_FRAME_TYPE_UNKNOW for an unknown one
uint32_t ConvertFrameSubType(
    int64_t frameSubtype);                       // pictures; SG_FRAME_SUB_TYPE_UNKNOW for others
uint32_t ConvertEncodeType(int64_t encodeType);  // 0 for an unknown one

// The sub kind that the frame container gives to private data; ConvertFrameSubType for data
// without a kind of its own.
uint32_t ConvertDataSubType(int64_t frameSubtype);

// The WAVE format tag of an SG_ENCODE_AUDIO_TYPE; 0 for encodings without one.
uint16_t get_codec_id(uint32_t audioEncode);

}  // namespace Norvale::Avpack
