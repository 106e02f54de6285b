#pragma once

#include <cstdint>

#include "media/common/BitReader.h"
#include "media/nalkit/ScalingLists.h"

namespace Norvale::Nalkit {

struct H264_PARSER_CTX;

// A picture parameter set, its fields named as in the H.264 standard.
struct PictureSet {
    bool valid;  // passed the rules; no other set is used
    uint32_t pic_parameter_set_id;
    uint32_t seq_parameter_set_id;
    bool entropy_coding_mode_flag;  // CABAC
    bool bottom_field_pic_order_in_frame_present_flag;
    uint32_t num_slice_groups_minus1;
    uint32_t slice_group_map_type;
    uint32_t num_ref_idx_default_active_minus1[2];
    bool weighted_pred_flag;
    uint8_t weighted_bipred_idc;
    int32_t pic_init_qp_minus26;
    int32_t pic_init_qs_minus26;
    int32_t chroma_qp_index_offset;
    bool deblocking_filter_control_present_flag;
    bool constrained_intra_pred_flag;
    bool redundant_pic_cnt_present_flag;
    int8_t transform_8x8_mode_flag;  // -1 in a set that ends before it
    bool pic_scaling_matrix_present_flag;
    int32_t second_chroma_qp_index_offset;
    ScalingLists scalingLists;
};

// Reads a set of `length` bits into its slot. Returns 0, kSetRefused or an Error; a refused set
// empties its slot.
int H264_Parser_parse_pps(H264_PARSER_CTX& context, Media::BitReader& bits, uint64_t length);

}  // namespace Norvale::Nalkit
