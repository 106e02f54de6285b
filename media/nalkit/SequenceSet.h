#pragma once

#include <array>
#include <cstdint>

#include "media/nalkit/ScalingLists.h"

namespace Norvale::Nalkit {

struct H264_PARSER_CTX;

// A sequence parameter set, its fields named as in the H.264 standard. What a stream leaves out is
// 0, or what the standard infers.
struct SequenceSet {
    bool valid;  // passed the rules; no other set is used
    uint8_t profile_idc;
    uint8_t constraint_flags;  // constraint_set0_flag to constraint_set3_flag, reserved_zero_4bits
    uint8_t level_idc;
    uint32_t seq_parameter_set_id;

    uint32_t chroma_format_idc;
    bool separate_colour_plane_flag;
    uint32_t bit_depth_luma_minus8;
    uint32_t bit_depth_chroma_minus8;
    bool qpprime_y_zero_transform_bypass_flag;
    bool seq_scaling_matrix_present_flag;
    uint8_t scalingListsPresent;  // the first list in the lowest bit
    ScalingLists scalingLists;

    uint32_t log2_max_frame_num_minus4;
    uint32_t pic_order_cnt_type;
    uint32_t log2_max_pic_order_cnt_lsb_minus4;
    bool delta_pic_order_always_zero_flag;
    int32_t offset_for_non_ref_pic;
    int32_t offset_for_top_to_bottom_field;
    uint32_t num_ref_frames_in_pic_order_cnt_cycle;
    std::array<int32_t, 255> offset_for_ref_frame;

    uint32_t max_num_ref_frames;
    bool gaps_in_frame_num_value_allowed_flag;
    uint32_t pic_width_in_mbs;
    uint32_t pic_height_in_map_units;
    bool frame_mbs_only_flag;
    bool mb_adaptive_frame_field_flag;
    bool direct_8x8_inference_flag;
    bool frame_cropping_flag;
    uint32_t frame_crop_left_offset;
    uint32_t frame_crop_right_offset;
    uint32_t frame_crop_top_offset;
    uint32_t frame_crop_bottom_offset;

    bool vui_parameters_present_flag;
    bool aspect_ratio_info_present_flag;
    uint8_t aspect_ratio_idc;
    uint16_t sar_width;
    uint16_t sar_height;
    bool timing_info_present_flag;
    uint32_t num_units_in_tick;
    uint32_t time_scale;
    bool fixed_frame_rate_flag;
    bool bitstream_restriction_flag;
    uint32_t num_reorder_frames;

    bool hasChromaFields() const { return profile_idc >= 100 || profile_idc == 44; }
    unsigned frameNumBits() const { return log2_max_frame_num_minus4 + 4; }
    unsigned orderCountBits() const { return log2_max_pic_order_cnt_lsb_minus4 + 4; }
    uint32_t heightInMbs() const { return pic_height_in_map_units * (frame_mbs_only_flag ? 1 : 2); }

    // Of the picture as it is shown; at most 0 where nothing is left of it.
    int64_t width() const;
    int64_t height() const;
};

// Skips one hrd_parameters().
void H264_Parser_decode_hrd_parameters(Media::BitReader& bits);

// Reads a set into its slot and makes it the active one. Returns 0, kSetRefused or an Error; a
// refused set empties its slot.
int H264_Parser_parse_sps(H264_PARSER_CTX& context, Media::BitReader& bits);

}  // namespace Norvale::Nalkit
