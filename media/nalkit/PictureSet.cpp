#include "media/nalkit/PictureSet.h"

#include <bit>
#include <cstdio>

#include "media/nalkit/Context.h"
#include "media/nalkit/Errors.h"

namespace Norvale::Nalkit {
namespace {

constexpr uint32_t kMaxReferences = 32;

void skipSliceGroups(Media::BitReader& bits, PictureSet& set) {
    const uint32_t groupsMinus1 = set.num_slice_groups_minus1;
    set.slice_group_map_type = bits.ue();
    switch (set.slice_group_map_type) {
        case 0:
            for (uint64_t i = 0; i <= groupsMinus1 && !bits.atEnd(); ++i) bits.ue();
            break;
        case 2:
            for (uint64_t i = 0; i < groupsMinus1 && !bits.atEnd(); ++i) {
                bits.ue();
                bits.ue();
            }
            break;
        case 3:
        case 4:
        case 5:
            bits.skip(1);
            bits.ue();
            break;
        case 6: {
            const uint64_t mapUnits = uint64_t{bits.ue()} + 1;
            bits.skip(mapUnits * static_cast<unsigned>(std::bit_width(groupsMinus1)));
            break;
        }
    }
}

void readHighProfileFields(Media::BitReader& bits, const SequenceSet& sequence, PictureSet& set) {
    set.transform_8x8_mode_flag = bits.flag();
    set.pic_scaling_matrix_present_flag = bits.flag();
    if (set.pic_scaling_matrix_present_flag) {
        const ScalingLists& fallBack =
            sequence.seq_scaling_matrix_present_flag ? sequence.scalingLists : kDefaultScalingLists;
        H264_Parser_decode_scaling_matrices(bits, set.scalingLists, fallBack,
                                            set.transform_8x8_mode_flag == 1);
    }
    set.second_chroma_qp_index_offset = bits.se();
}

bool isSupported(const PictureSet& set, int profile) {
    const uint32_t* references = set.num_ref_idx_default_active_minus1;
    if (references[0] >= kMaxReferences || references[1] >= kMaxReferences) {
        std::printf("Invalid reference count(%u, %u)\n", references[0] + 1, references[1] + 1);
        return false;
    }

    constexpr int kBaseline = 66, kMain = 77, kHigh = 100;
    if (profile == kBaseline) {
        if (set.entropy_coding_mode_flag) {
            std::puts("CABAC is not valid for BASELINE");
            return false;
        }
        if (set.weighted_pred_flag || set.weighted_bipred_idc != 0) {
            std::puts("Weighted predition is invalid for BASELINE");
            return false;
        }
    }
    if (profile == kMain || profile == kHigh) {
        const char* name = profile == kMain ? "MAIN" : "HP";
        if (set.num_slice_groups_minus1 != 0) {
            std::printf("Invalid num_slice_groups_minus1(%u) for %s\n", set.num_slice_groups_minus1,
                        name);
            return false;
        }
        if (set.redundant_pic_cnt_present_flag) {
            std::printf("Invalid redundant_pic_cnt_present(%d) for %s\n",
                        set.redundant_pic_cnt_present_flag, name);
            return false;
        }
    }
    if ((profile == kBaseline || profile == kMain) &&
        (set.transform_8x8_mode_flag == 1 || set.second_chroma_qp_index_offset != 0 ||
         set.pic_scaling_matrix_present_flag)) {
        std::printf("Invalid syntax for %s\n", profile == kMain ? "MAIN" : "BASELINE");
        return false;
    }
    return true;
}

}  // namespace

int H264_Parser_parse_pps(H264_PARSER_CTX& context, Media::BitReader& bits, uint64_t length) {
    PictureSet set{};
    set.pic_parameter_set_id = bits.ue();
    if (set.pic_parameter_set_id >= context.pictureSets.size()) {
        std::puts("INvalid pps_id");
        return kPictureSetId;
    }
    set.seq_parameter_set_id = bits.ue();
    if (set.seq_parameter_set_id >= context.sequenceSets.size()) {
        std::printf("Invalid sps_id(%u) referenced in pps\n", set.seq_parameter_set_id);
        return kSequenceSetId;
    }
    const SequenceSet& sequence = context.sequenceSets[set.seq_parameter_set_id];
    if (!sequence.valid) {
        std::puts("Sps referenced in pps is invalid");
        return kUnknownSequenceSet;
    }

    set.entropy_coding_mode_flag = bits.flag();
    set.bottom_field_pic_order_in_frame_present_flag = bits.flag();
    set.num_slice_groups_minus1 = bits.ue();
    if (set.num_slice_groups_minus1 != 0) skipSliceGroups(bits, set);
    for (uint32_t& references : set.num_ref_idx_default_active_minus1) references = bits.ue();
    set.weighted_pred_flag = bits.flag();
    set.weighted_bipred_idc = static_cast<uint8_t>(bits.read(2));
    set.pic_init_qp_minus26 = bits.se();
    set.pic_init_qs_minus26 = bits.se();
    set.chroma_qp_index_offset = bits.se();
    set.deblocking_filter_control_present_flag = bits.flag();
    set.constrained_intra_pred_flag = bits.flag();
    set.redundant_pic_cnt_present_flag = bits.flag();
    set.transform_8x8_mode_flag = -1;
    if (sequence.seq_scaling_matrix_present_flag) set.scalingLists = sequence.scalingLists;
    if (bits.position() < length) readHighProfileFields(bits, sequence, set);

    set.valid = isSupported(set, sequence.profile_idc);
    context.pictureSets[set.pic_parameter_set_id] = set.valid ? set : PictureSet{};
    return set.valid ? 0 : kSetRefused;
}

}  // namespace Norvale::Nalkit
