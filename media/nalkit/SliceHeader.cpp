#include "media/nalkit/SliceHeader.h"

#include <cstdio>

#include "media/nalkit/Context.h"
#include "media/nalkit/Errors.h"

namespace Norvale::Nalkit {
namespace {

int readType(Media::BitReader& bits, bool idr, SliceType& type) {
    constexpr SliceType kTypes[] = {kSliceP, kSliceB, kSliceI, kSliceSP, kSliceSI};
    const uint32_t code = bits.ue();
    if (code > 9) {
        std::puts("slice type too large");
        return kSliceType;
    }
    type = kTypes[code % 5];
    if (idr && type != kSliceI) {
        std::puts("IDR Nal containing Non-IDR slice");
        return kIdrNotIntra;
    }
    if (type == kSliceSI || type == kSliceSP) {
        std::printf("slice_type(%d) not supported\n", type);
        return kSliceNotSupported;
    }
    return 0;
}

int activateParameterSets(H264_PARSER_CTX& context, uint32_t pictureSetId) {
    if (pictureSetId >= context.pictureSets.size()) {
        std::puts("pps_id out of range");
        return kPictureSetId;
    }
    const PictureSet& pictureSet = context.pictureSets[pictureSetId];
    if (!pictureSet.valid) {
        std::puts("PPS referenced in slice header is invalid");
        return kUnknownPictureSet;
    }
    context.activePictureSet = pictureSet;
    context.activeSequenceSet = context.sequenceSets[pictureSet.seq_parameter_set_id];
    const SequenceSet& sequence = context.activeSequenceSet;
    if (!sequence.valid) {
        std::puts("non existing SPS referenced");
        return kUnknownSequenceSet;
    }
    context.width = static_cast<int32_t>(sequence.width());
    context.height = static_cast<int32_t>(sequence.height());
    context.codedWidth = static_cast<int32_t>(sequence.pic_width_in_mbs * 16);
    context.codedHeight = static_cast<int32_t>(sequence.heightInMbs() * 16);
    return 0;
}

void readPictureStructure(Media::BitReader& bits, const SequenceSet& sequence, SliceHeader& slice) {
    slice.pictureStructure = kFrame;
    if (!sequence.frame_mbs_only_flag && bits.flag())
        slice.pictureStructure = bits.flag() ? kBottomField : kTopField;
    slice.mbaff = slice.pictureStructure == kFrame && sequence.mb_adaptive_frame_field_flag;
}

// A stream whose frame numbers may have no gaps has lost a picture where they do.
bool isNextFrameNumber(const SequenceSet& sequence, const SliceHeader& slice) {
    if (slice.slice_type == kSliceI || sequence.gaps_in_frame_num_value_allowed_flag) return true;
    const uint32_t last = (1u << sequence.frameNumBits()) - 1;
    const uint32_t number = slice.frame_num, before = slice.prev_frame_num;
    // The second field of a frame has the number of the first.
    if (number == before && slice.pictureStructure != kFrame) return true;
    if (before == last) return number == 0;
    return before > last || number == 0 || number == before || number == before + 1;
}

int checkFrameNumber(const SequenceSet& sequence, bool idr, SliceHeader& slice) {
    if (idr) {
        if (slice.frame_num != 0) {
            std::printf("ERROR: IDR frame_num start with %u\n", slice.frame_num);
            return kFrameNumber;
        }
        slice.prev_frame_num = 0;
    } else if (!isNextFrameNumber(sequence, slice)) {
        std::printf("ERROR: frame_num start from %u, prev_frame_num(%u)\n", slice.frame_num,
                    slice.prev_frame_num);
        return kFrameNumber;
    }
    return 0;
}

void readOrderCount(Media::BitReader& bits, const SequenceSet& sequence,
                    const PictureSet& pictureSet, SliceHeader& slice) {
    const bool withBottom =
        pictureSet.bottom_field_pic_order_in_frame_present_flag && slice.pictureStructure == kFrame;
    if (sequence.pic_order_cnt_type == 0) {
        slice.pic_order_cnt_lsb = bits.read(sequence.orderCountBits());
        if (withBottom) slice.delta_pic_order_cnt_bottom = bits.se();
    } else if (sequence.pic_order_cnt_type == 1 && !sequence.delta_pic_order_always_zero_flag) {
        slice.delta_pic_order_cnt[0] = bits.se();
        if (withBottom) slice.delta_pic_order_cnt[1] = bits.se();
    }
}

void skipListModification(Media::BitReader& bits) {
    if (!bits.flag()) return;
    while (bits.ue() != 3 && !bits.atEnd()) bits.ue();
}

void readReferences(Media::BitReader& bits, H264_PARSER_CTX& context) {
    const PictureSet& pictureSet = context.activePictureSet;
    SliceHeader& slice = context.slice;
    uint32_t* counts = slice.num_ref_idx_active_minus1;
    for (int list = 0; list < 2; ++list)
        counts[list] = pictureSet.num_ref_idx_default_active_minus1[list];
    if (slice.slice_type == kSliceI) return;

    const int lists = slice.slice_type == kSliceB ? 2 : 1;
    if (slice.slice_type == kSliceB) slice.direct_spatial_mv_pred_flag = bits.flag();
    if (bits.flag())
        for (int list = 0; list < lists; ++list) counts[list] = bits.ue();
    for (int list = 0; list < lists; ++list) skipListModification(bits);

    const bool weighted = slice.slice_type == kSliceB ? pictureSet.weighted_bipred_idc == 1
                                                      : pictureSet.weighted_pred_flag;
    if (!weighted) return;
    bits.ue();
    if (context.activeSequenceSet.chroma_format_idc != 0) bits.ue();
    for (int list = 0; list < lists; ++list)
        H264_Parser_read_pred_weight_table(context, bits, counts[list]);
}

// How decoded pictures are to be kept for reference. Returns whether all are dropped.
bool readMarking(Media::BitReader& bits, bool idr) {
    if (idr) {
        bits.skip(2);
        return false;
    }
    if (!bits.flag()) return false;
    constexpr uint32_t kDropAll = 5;
    constexpr uint8_t kOperands[] = {0, 1, 1, 2, 1, 0, 1};
    bool dropsAll = false;
    while (!bits.atEnd()) {
        const uint32_t command = bits.ue();
        if (command == 0) break;
        dropsAll |= command == kDropAll;
        if (command >= std::size(kOperands)) continue;
        for (int i = 0; i < kOperands[command]; ++i) bits.ue();
    }
    return dropsAll;
}

int readQp(Media::BitReader& bits, const PictureSet& pictureSet, SliceHeader& slice) {
    const int64_t qp = int64_t{26} + pictureSet.pic_init_qp_minus26 + bits.se();
    if (qp < 0 || qp > 51) {
        std::puts("QP out of range");
        return kSliceQp;
    }
    slice.qp = static_cast<int32_t>(qp);
    return 0;
}

int readDeblocking(Media::BitReader& bits, const PictureSet& pictureSet, SliceHeader& slice) {
    slice.deblocking = 1;
    slice.slice_alpha_c0_offset_div2 = slice.slice_beta_offset_div2 = 0;
    if (!pictureSet.deblocking_filter_control_present_flag) return 0;
    const uint32_t disabled = bits.ue();
    slice.deblocking = disabled < 2 ? 1 - disabled : disabled;
    if (disabled == 1) return 0;

    const int64_t alpha = bits.se(), beta = bits.se();
    if (alpha < -6 || alpha > 6 || beta < -6 || beta > 6) {
        std::printf("Invalid slice_alpha_c0_offset(%lld), slice_beta_offset(%lld)\n",
                    static_cast<long long>(alpha * 2), static_cast<long long>(beta * 2));
        return kDeblockingOffset;
    }
    slice.slice_alpha_c0_offset_div2 = static_cast<int32_t>(alpha);
    slice.slice_beta_offset_div2 = static_cast<int32_t>(beta);
    return 0;
}

}  // namespace

void H264_Parser_read_pred_weight_table(const H264_PARSER_CTX& context, Media::BitReader& bits,
                                        uint32_t referencesMinus1) {
    const bool chroma = context.activeSequenceSet.chroma_format_idc != 0;
    for (uint64_t i = 0; i <= referencesMinus1 && !bits.atEnd(); ++i) {
        // A weight and an offset for each plane.
        if (bits.flag())
            for (int code = 0; code < 2; ++code) bits.se();
        if (chroma && bits.flag())
            for (int code = 0; code < 4; ++code) bits.se();
    }
}

int readSliceHeader(H264_PARSER_CTX& context, Media::BitReader& bits, bool idr, uint8_t nalRefIdc) {
    SliceHeader& slice = context.slice;
    slice.first_mb_in_slice = bits.ue();
    if (int error = readType(bits, idr, slice.slice_type)) return error;
    if (int error = activateParameterSets(context, bits.ue())) return error;
    const SequenceSet& sequence = context.activeSequenceSet;
    const PictureSet& pictureSet = context.activePictureSet;

    if (slice.first_mb_in_slice == 0) {
        if (slice.picture_nal_ref_idc != 0) slice.prev_frame_num = slice.frame_num;
        slice.picture_nal_ref_idc = nalRefIdc;
    }
    slice.frame_num = bits.read(sequence.frameNumBits());
    readPictureStructure(bits, sequence, slice);
    if (int error = checkFrameNumber(sequence, idr, slice)) return error;
    if (idr) bits.ue();  // idr_pic_id

    readOrderCount(bits, sequence, pictureSet, slice);
    if (pictureSet.redundant_pic_cnt_present_flag) slice.redundant_pic_cnt = bits.ue();
    readReferences(bits, context);
    slice.dropsReferences = nalRefIdc != 0 && readMarking(bits, idr);
    if (slice.dropsReferences) slice.frame_num = slice.pic_order_cnt_lsb = 0;
    if (pictureSet.entropy_coding_mode_flag && slice.slice_type != kSliceI)
        slice.cabac_init_idc = bits.ue();
    if (int error = readQp(bits, pictureSet, slice)) return error;
    if (int error = readDeblocking(bits, pictureSet, slice)) return error;
    slice.wasRead = true;
    return 0;
}

}  // namespace Norvale::Nalkit
