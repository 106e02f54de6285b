#pragma once

#include <cstdint>

// The heads of the HIK private format, little-endian. A file is one file head, then groups; a
// group is a head and its blocks, each of them a block head and one frame's payload.
namespace Norvale::Avsplit {

struct HIK_FILE_HEADER {
    uint32_t start_code;  // "HKH4" or "HSM4"
    uint32_t magic_number;
    uint32_t version;
    uint32_t check_sum;
    uint16_t stream_type;
    uint16_t video_format;  // which of two heights the picture formats have
    uint16_t channels;      // 0x1000 and their number
    uint16_t bits_per_sample;
    uint32_t samples_per_sec;
    uint32_t image_size;
    uint32_t audio_type;
    uint32_t system_param;
};
static_assert(sizeof(HIK_FILE_HEADER) == 40);

struct HIK_GROUP_HEADER {
    uint32_t start_code;  // 1
    uint32_t frame_num;
    uint32_t time_stamp;
    uint32_t is_audio;      // 0x1000 video, 0x1001 audio
    uint32_t block_number;  // 0x1000 and the number of blocks
    uint32_t image_size;    // a picture format, or the width and, in the upper half, the height
    uint32_t picture_mode;
    uint32_t frame_rate;  // 0x1000 and the rate
    uint8_t mpeg4_or_h264_info[12];
    uint32_t watermark;  // the date
};
static_assert(sizeof(HIK_GROUP_HEADER) == 48);

struct HIK_BLOCK_HEADER {
    uint16_t block_type;
    uint16_t version;
    uint32_t copyright;
    uint32_t flags;
    int8_t qp;
    int8_t LFIdc;
    int8_t LFAlphaC0Offset;
    int8_t LFBetaOffset;
    uint32_t block_size;  // of what follows this head
};
static_assert(sizeof(HIK_BLOCK_HEADER) == 20);

// Whether a head can be one. Video groups also give the picture size, but for a coded picture
// format without a file head to look it up by, which leaves the size alone.
bool isHikGroupHeader(const HIK_GROUP_HEADER& group, unsigned& width, unsigned& height,
                      const HIK_FILE_HEADER* file);
bool isHikBlockHeader(const HIK_BLOCK_HEADER& block, unsigned width, unsigned height);

}  // namespace Norvale::Avsplit
