#include "media/nalkit/SequenceSetWriter.h"

#include <cstdio>

namespace Norvale::Nalkit {
namespace {

void writeScalingList(BitWriter& out, std::span<const uint8_t> list) {
    uint8_t last = 8;
    for (uint8_t position : zigzagScan(list.size())) {
        out.se_v(static_cast<int8_t>(list[position] - last));
        last = list[position];
    }
}

void writeChromaFields(BitWriter& out, const SequenceSet& set) {
    out.ue_v(set.chroma_format_idc);
    out.ue_v(set.bit_depth_luma_minus8);
    out.ue_v(set.bit_depth_chroma_minus8);
    out.u_1(set.qpprime_y_zero_transform_bypass_flag);
    out.u_1(set.seq_scaling_matrix_present_flag);
    if (!set.seq_scaling_matrix_present_flag) return;
    for (size_t i = 0; i < 8; ++i) {
        const bool present = set.scalingListsPresent >> i & 1;
        out.u_1(present);
        if (!present) continue;
        if (i < 6)
            writeScalingList(out, set.scalingLists.lists4x4[i]);
        else
            writeScalingList(out, set.scalingLists.lists8x8[i - 6]);
    }
}

void writeOrderCountFields(BitWriter& out, const SequenceSet& set) {
    out.ue_v(set.pic_order_cnt_type);
    if (set.pic_order_cnt_type == 0) {
        out.ue_v(set.log2_max_pic_order_cnt_lsb_minus4);
    } else if (set.pic_order_cnt_type == 1) {
        out.u_1(set.delta_pic_order_always_zero_flag);
        out.se_v(set.offset_for_non_ref_pic);
        out.se_v(set.offset_for_top_to_bottom_field);
        out.ue_v(set.num_ref_frames_in_pic_order_cnt_cycle);
        for (uint32_t i = 0; i < set.num_ref_frames_in_pic_order_cnt_cycle; ++i)
            out.se_v(set.offset_for_ref_frame[i]);
    }
}

void writePictureFields(BitWriter& out, const SequenceSet& set) {
    out.ue_v(set.pic_width_in_mbs - 1);
    out.ue_v(set.pic_height_in_map_units - 1);
    out.u_1(set.frame_mbs_only_flag);
    if (!set.frame_mbs_only_flag) out.u_1(set.mb_adaptive_frame_field_flag);
    out.u_1(set.direct_8x8_inference_flag);
    out.u_1(set.frame_cropping_flag);
    if (!set.frame_cropping_flag) return;
    out.ue_v(set.frame_crop_left_offset);
    out.ue_v(set.frame_crop_right_offset);
    out.ue_v(set.frame_crop_top_offset);
    out.ue_v(set.frame_crop_bottom_offset);
}

void writeVui(BitWriter& out, const SequenceSet& set) {
    std::puts("test: writing Sequence Parameter VUI to signal RGB format");
    out.u_v(4, 0);  // aspect ratio, overscan, video signal type, chroma location
    out.u_1(true);  // timing
    out.u_v(32, set.num_units_in_tick);
    out.u_v(32, set.time_scale);
    out.u_1(set.fixed_frame_rate_flag);
    out.u_v(4, 0);  // both HRD parameters, picture structure, restrictions
}

}  // namespace

BitWriter H264_Parser_GenerateSeq_parameter_set_rbsp(const SequenceSet& set) {
    BitWriter out;
    out.u_v(8, set.profile_idc);
    out.u_v(8, set.constraint_flags);
    out.u_v(8, set.level_idc);
    out.ue_v(set.seq_parameter_set_id);
    if (set.hasChromaFields()) writeChromaFields(out, set);
    out.ue_v(set.log2_max_frame_num_minus4);
    writeOrderCountFields(out, set);
    out.ue_v(set.max_num_ref_frames);
    out.u_1(set.gaps_in_frame_num_value_allowed_flag);
    writePictureFields(out, set);
    out.u_1(set.vui_parameters_present_flag);
    if (set.vui_parameters_present_flag) writeVui(out, set);
    out.trailingBits();
    return out;
}

}  // namespace Norvale::Nalkit
