#include "media/nalkit/SequenceSet.h"

#include <cstdio>

#include "media/nalkit/Context.h"
#include "media/nalkit/Errors.h"

namespace Norvale::Nalkit {
namespace {

constexpr uint32_t kMaxSideInMbs = 511;
constexpr uint32_t kMaxLog2Minus4 = 12;

void readChromaFields(Media::BitReader& bits, SequenceSet& set) {
    set.chroma_format_idc = bits.ue();
    if (set.chroma_format_idc == 3) set.separate_colour_plane_flag = bits.flag();
    set.bit_depth_luma_minus8 = bits.ue();
    set.bit_depth_chroma_minus8 = bits.ue();
    set.qpprime_y_zero_transform_bypass_flag = bits.flag();
    set.seq_scaling_matrix_present_flag = bits.flag();
    if (!set.seq_scaling_matrix_present_flag) return;
    set.scalingListsPresent =
        H264_Parser_decode_scaling_matrices(bits, set.scalingLists, kDefaultScalingLists, true);
    if (set.chroma_format_idc != 3) return;
    for (int i = 0; i < 4; ++i) {  // 8x8 chroma blocks, which only 4:4:4 has
        std::array<uint8_t, 64> unused;
        H264_Parser_decode_scaling_list(bits, unused, kDefaultScalingLists.lists8x8[0], {});
    }
}

void readOrderCountFields(Media::BitReader& bits, SequenceSet& set) {
    set.pic_order_cnt_type = bits.ue();
    if (set.pic_order_cnt_type == 0) {
        set.log2_max_pic_order_cnt_lsb_minus4 = bits.ue();
    } else if (set.pic_order_cnt_type == 1) {
        set.delta_pic_order_always_zero_flag = bits.flag();
        set.offset_for_non_ref_pic = bits.se();
        set.offset_for_top_to_bottom_field = bits.se();
        set.num_ref_frames_in_pic_order_cnt_cycle = bits.ue();
        if (set.num_ref_frames_in_pic_order_cnt_cycle > set.offset_for_ref_frame.size()) return;
        for (uint32_t i = 0; i < set.num_ref_frames_in_pic_order_cnt_cycle; ++i)
            set.offset_for_ref_frame[i] = bits.se();
    }
}

void readPictureFields(Media::BitReader& bits, SequenceSet& set) {
    set.pic_width_in_mbs = bits.ue() + 1;
    set.pic_height_in_map_units = bits.ue() + 1;
    set.frame_mbs_only_flag = bits.flag();
    if (!set.frame_mbs_only_flag) set.mb_adaptive_frame_field_flag = bits.flag();
    set.direct_8x8_inference_flag = bits.flag();
    set.frame_cropping_flag = bits.flag();
    if (!set.frame_cropping_flag) return;
    set.frame_crop_left_offset = bits.ue();
    set.frame_crop_right_offset = bits.ue();
    set.frame_crop_top_offset = bits.ue();
    set.frame_crop_bottom_offset = bits.ue();
}

// False for timing that gives no rate.
bool readVui(Media::BitReader& bits, SequenceSet& set, int32_t& frameRate) {
    constexpr uint8_t kExtendedSar = 255;
    set.aspect_ratio_info_present_flag = bits.flag();
    if (set.aspect_ratio_info_present_flag) {
        set.aspect_ratio_idc = static_cast<uint8_t>(bits.read(8));
        if (set.aspect_ratio_idc == kExtendedSar) {
            set.sar_width = static_cast<uint16_t>(bits.read(16));
            set.sar_height = static_cast<uint16_t>(bits.read(16));
        }
    }
    if (bits.flag()) bits.skip(1);  // overscan
    if (bits.flag()) {              // video signal type
        bits.skip(4);
        if (bits.flag()) bits.skip(24);
    }
    if (bits.flag()) {  // chroma location
        bits.ue();
        bits.ue();
    }
    set.timing_info_present_flag = bits.flag();
    if (set.timing_info_present_flag) {
        set.num_units_in_tick = bits.read(32);
        set.time_scale = bits.read(32);
        set.fixed_frame_rate_flag = bits.flag();
        if (set.num_units_in_tick == 0) {
            std::printf("sps->num_units_in_tick: %u\n", set.num_units_in_tick);
            return false;
        }
        frameRate = static_cast<int32_t>(set.time_scale / (uint64_t{2} * set.num_units_in_tick));
    }
    bool nalHrd = bits.flag();
    if (nalHrd) H264_Parser_decode_hrd_parameters(bits);
    bool vclHrd = bits.flag();
    if (vclHrd) H264_Parser_decode_hrd_parameters(bits);
    if (nalHrd || vclHrd) bits.skip(1);  // low delay
    bits.skip(1);                        // pic_struct_present_flag
    set.bitstream_restriction_flag = bits.flag();
    if (set.bitstream_restriction_flag) {
        bits.skip(1);
        for (int i = 0; i < 4; ++i) bits.ue();
        set.num_reorder_frames = bits.ue();
    }
    return true;
}

bool isSupported(const SequenceSet& set) {
    switch (set.profile_idc) {
        case 66:
        case 77:
        case 88:
            break;
        case 44:
        case 100:
        case 110:
        case 122:
        case 244:
            if (set.chroma_format_idc > 1 || set.bit_depth_luma_minus8 != 0 ||
                set.bit_depth_chroma_minus8 != 0 || set.qpprime_y_zero_transform_bypass_flag) {
                std::puts("Only support 8-bit 4:2:0 format");
                return false;
            }
            break;
        default:
            std::printf("Invalid profile: %d\n", set.profile_idc);
            return false;
    }
    if (set.pic_order_cnt_type > 2) {
        std::printf("Invalid poc type(%u)\n", set.pic_order_cnt_type);
        return false;
    }
    if (set.log2_max_frame_num_minus4 > kMaxLog2Minus4 ||
        set.log2_max_pic_order_cnt_lsb_minus4 > kMaxLog2Minus4 ||
        set.num_ref_frames_in_pic_order_cnt_cycle > set.offset_for_ref_frame.size()) {
        std::puts("Invalid frame number or poc fields");
        return false;
    }
    const uint32_t columns = set.pic_width_in_mbs, rows = set.pic_height_in_map_units;
    if (columns < 1 || columns > kMaxSideInMbs || rows < 1 || rows > kMaxSideInMbs) {
        std::printf("Invalid Dimension(%ux%u)\n", columns, rows);
        return false;
    }
    if (set.width() <= 0 || set.height() <= 0) {
        std::puts("Invalid cropping");
        return false;
    }
    if (set.profile_idc == 66 && !set.frame_mbs_only_flag) {
        std::puts("Interlace is not support for BASELINE");
        return false;
    }
    return true;
}

}  // namespace

// Cropping counts in chroma samples of a frame, or of a field where the stream may have fields.
int64_t SequenceSet::width() const {
    const int64_t unit = chroma_format_idc == 0 ? 1 : 2;
    return int64_t{pic_width_in_mbs} * 16 -
           unit * (int64_t{frame_crop_left_offset} + frame_crop_right_offset);
}

int64_t SequenceSet::height() const {
    const int64_t unit = (chroma_format_idc == 0 ? 1 : 2) * (frame_mbs_only_flag ? 1 : 2);
    return int64_t{heightInMbs()} * 16 -
           unit * (int64_t{frame_crop_top_offset} + frame_crop_bottom_offset);
}

void H264_Parser_decode_hrd_parameters(Media::BitReader& bits) {
    const uint32_t countMinus1 = bits.ue();
    bits.skip(8);  // scales
    for (uint64_t i = 0; i <= countMinus1 && !bits.atEnd(); ++i) {
        bits.ue();
        bits.ue();
        bits.skip(1);
    }
    bits.skip(20);  // field lengths
}

int H264_Parser_parse_sps(H264_PARSER_CTX& context, Media::BitReader& bits) {
    SequenceSet set{};
    set.profile_idc = static_cast<uint8_t>(bits.read(8));
    set.constraint_flags = static_cast<uint8_t>(bits.read(8));
    set.level_idc = static_cast<uint8_t>(bits.read(8));
    set.seq_parameter_set_id = bits.ue();
    if (set.seq_parameter_set_id >= context.sequenceSets.size()) {
        std::printf("Invalid sps id: %u\n", set.seq_parameter_set_id);
        return kSequenceSetId;
    }
    set.chroma_format_idc = 1;
    if (set.hasChromaFields()) readChromaFields(bits, set);
    set.log2_max_frame_num_minus4 = bits.ue();
    readOrderCountFields(bits, set);
    set.max_num_ref_frames = bits.ue();
    set.gaps_in_frame_num_value_allowed_flag = bits.flag();
    readPictureFields(bits, set);
    set.vui_parameters_present_flag = bits.flag();
    if (set.vui_parameters_present_flag && !readVui(bits, set, context.frameRate)) {
        std::puts("decode_vui_parameters fail");
        return kTiming;
    }

    set.valid = isSupported(set);
    context.sequenceSets[set.seq_parameter_set_id] = set.valid ? set : SequenceSet{};
    if (!set.valid) return kSetRefused;
    context.activeSequenceSet = set;
    return 0;
}

}  // namespace Norvale::Nalkit
