#include "media/nalkit/RepeatPicture.h"

#include "media/nalkit/BitWriter.h"
#include "media/nalkit/CabacEncoder.h"
#include "media/nalkit/NalDecoder.h"
#include "media/nalkit/NalWriter.h"

namespace Norvale::Nalkit {
namespace {

// How mb_skip_flag begins in P slices, by cabac_init_idc.
constexpr struct { int m, n; } kSkipFlagStart[] = {{23, 33}, {22, 25}, {29, 16}};

void writeOrderCount(BitWriter& out, const H264_PARSER_CTX& context, const SliceHeader& last) {
    const SequenceSet& sequence = context.activeSequenceSet;
    const bool withBottom = context.activePictureSet.bottom_field_pic_order_in_frame_present_flag &&
                            last.pictureStructure == kFrame;
    if (sequence.pic_order_cnt_type == 0) {
        out.u_v(sequence.orderCountBits(), last.pic_order_cnt_lsb + 1);
        if (withBottom) out.se_v(last.delta_pic_order_cnt_bottom);
    } else if (sequence.pic_order_cnt_type == 1 && !sequence.delta_pic_order_always_zero_flag) {
        out.se_v(last.delta_pic_order_cnt[0]);
        if (withBottom) out.se_v(last.delta_pic_order_cnt[1]);
    }
}

// A P slice that covers the whole picture and refers to the latest reference picture only.
void H264_Parser_SliceHeader(BitWriter& out, const H264_PARSER_CTX& context,
                             const SliceHeader& last) {
    const SequenceSet& sequence = context.activeSequenceSet;
    const PictureSet& pictureSet = context.activePictureSet;
    constexpr uint32_t kAllSlicesP = 5;

    out.ue_v(0);  // first macroblock
    out.ue_v(kAllSlicesP);
    out.ue_v(pictureSet.pic_parameter_set_id);
    // Frame numbers count reference pictures.
    out.u_v(sequence.frameNumBits(), last.frame_num + (last.picture_nal_ref_idc != 0));
    if (!sequence.frame_mbs_only_flag) {
        out.u_1(last.pictureStructure != kFrame);
        if (last.pictureStructure != kFrame) out.u_1(last.pictureStructure == kBottomField);
    }
    writeOrderCount(out, context, last);
    if (pictureSet.redundant_pic_cnt_present_flag) out.ue_v(last.redundant_pic_cnt);

    out.u_1(true);  // one reference picture
    out.ue_v(0);
    out.u_1(false);  // in the usual order
    if (pictureSet.weighted_pred_flag) {
        const bool chroma = sequence.chroma_format_idc != 0;
        out.ue_v(0);  // denominators
        if (chroma) out.ue_v(0);
        out.u_1(false);  // no weights
        if (chroma) out.u_1(false);
    }
    if (pictureSet.entropy_coding_mode_flag) out.ue_v(last.cabac_init_idc);
    out.se_v(last.qp - 26 - pictureSet.pic_init_qp_minus26);
    if (pictureSet.deblocking_filter_control_present_flag) {
        // Nothing is left to filter in a skipped macroblock, so any value does.
        out.ue_v(last.deblocking);
        if (last.deblocking != 1) {
            out.se_v(last.slice_alpha_c0_offset_div2);
            out.se_v(last.slice_beta_offset_div2);
        }
    }
}

// Returns the least length of the payload.
size_t writeSkippedCabac(BitWriter& out, const SliceHeader& last, uint32_t macroblocks) {
    out.alignWith(true);
    const auto [m, n] = kSkipFlagStart[last.cabac_init_idc];
    CabacContext skipFlag(m, n, last.qp);
    CabacEncoder encoder(out);
    for (uint32_t i = 1; i <= macroblocks; ++i) {
        encoder.encode(skipFlag, true);
        // A pair of macroblocks ends as one.
        if (!last.mbaff || i % 2 == 0) encoder.encodeEnd(i == macroblocks);
    }
    return encoder.minimumBytes();
}

// Repeats the picture that `last` belongs to.
int writeUnit(const H264_PARSER_CTX& context, const SliceHeader& last, uint8_t* out,
              size_t capacity) {
    const SequenceSet& sequence = context.activeSequenceSet;
    const PictureSet& pictureSet = context.activePictureSet;
    // With slice groups no single slice covers a picture.
    if (!last.wasRead || !sequence.valid || !pictureSet.valid ||
        pictureSet.num_slice_groups_minus1 != 0 || last.cabac_init_idc >= std::size(kSkipFlagStart))
        return -1;

    BitWriter payload;
    H264_Parser_SliceHeader(payload, context, last);
    uint32_t macroblocks = sequence.pic_width_in_mbs * sequence.heightInMbs();
    if (last.pictureStructure != kFrame) macroblocks /= 2;
    size_t minimum = 0;
    if (pictureSet.entropy_coding_mode_flag) {
        minimum = writeSkippedCabac(payload, last, macroblocks);
    } else {
        payload.ue_v(macroblocks);
        payload.trailingBits();
    }
    return H264_Parser_writeUnit(kNalSlice, H264_Parser_RBSPtoEBSP(payload.bytes(), minimum), out,
                                 capacity);
}

}  // namespace

int writeRepeatPicture(const H264_PARSER_CTX& context, uint8_t* out, size_t capacity) {
    int first = 0;
    if (context.firstField) {
        first = writeUnit(context, *context.firstField, out, capacity);
        if (first < 0) return -1;
    }
    const int last = writeUnit(context, context.slice, out + first, capacity - first);
    return last < 0 ? -1 : first + last;
}

}  // namespace Norvale::Nalkit
