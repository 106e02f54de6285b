#pragma once

#include "media/avpack/include/sg_api.h"
#include "tests/support/Bytes.h"

// Frames made by hand; each holds its bytes.
namespace Norvale::Avpack {

struct Frame : SGFrameInfo {
    Frame(uint32_t type, uint32_t subType, uint32_t encode, const std::string& payload)
        : SGFrameInfo{}, bytes(payload) {
        struct_size = sizeof(SGFrameInfo);
        frame_type = type;
        frame_sub_type = subType;
        frame_encode = encode;
        frame_size = static_cast<uint32_t>(bytes.size());
        frame_pointer = reinterpret_cast<uint8_t*>(bytes.data());
    }
    Frame(const Frame&) = delete;
    std::string bytes;
};

struct Picture : Frame {
    Picture(uint32_t encode, const std::string& payload, uint32_t subType = SG_FRAME_SUB_TYPE_I)
        : Frame(SG_FRAME_TYPE_VIDEO, subType, encode, payload) {
        width = 640;
        heigth = 480;
    }
};

struct Sound : Frame {
    Sound(uint32_t encode, const std::string& payload, uint32_t rate = 44100, uint32_t count = 2)
        : Frame(SG_FRAME_TYPE_AUDIO, 0, encode, payload) {
        sample_rate = rate;
        channels = count;
        bit_per_sample = 16;
    }
};

inline const std::string kH264 =
    bytes("00 00 00 01 67 64 00 1F AA  00 00 01 68 EE  00 00 00 01 65 11 22");

}  // namespace Norvale::Avpack
