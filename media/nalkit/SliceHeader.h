#pragma once

#include <cstdint>

#include "media/common/BitReader.h"

namespace Norvale::Nalkit {

struct H264_PARSER_CTX;

enum SliceType { kSliceI = 1, kSliceP = 2, kSliceB = 3, kSliceSI = 5, kSliceSP = 6 };
enum PictureStructure { kTopField = 1, kBottomField = 2, kFrame = 3 };

// What remains known of slice headers, most fields named as in the H.264 standard. A field that a
// slice does not carry keeps its value.
struct SliceHeader {
    bool wasRead;  // one header at least was whole
    uint32_t first_mb_in_slice;
    SliceType slice_type;
    uint32_t frame_num;
    uint32_t prev_frame_num;      // of the last reference picture before this one
    uint8_t picture_nal_ref_idc;  // 0 when no other picture refers to this one
    PictureStructure pictureStructure;
    bool mbaff;            // macroblocks come in pairs, each coded as a frame or as two fields
    bool dropsReferences;  // all before it: later numbers and counts begin at 0, like its own then
    uint32_t pic_order_cnt_lsb;
    int32_t delta_pic_order_cnt_bottom;
    int32_t delta_pic_order_cnt[2];
    uint32_t redundant_pic_cnt;
    bool direct_spatial_mv_pred_flag;
    uint32_t num_ref_idx_active_minus1[2];
    uint32_t cabac_init_idc;
    int32_t qp;
    uint32_t deblocking;  // 1 on, 0 off, else disable_deblocking_filter_idc
    int32_t slice_alpha_c0_offset_div2;
    int32_t slice_beta_offset_div2;
};

// Skips the weights of one reference list.
void H264_Parser_read_pred_weight_table(const H264_PARSER_CTX& context, Media::BitReader& bits,
                                        uint32_t referencesMinus1);

// Reads the header of a slice into the context, and makes its parameter sets the active ones.
// Returns 0 or an Error, which leaves the fields read so far.
int readSliceHeader(H264_PARSER_CTX& context, Media::BitReader& bits, bool idr, uint8_t nalRefIdc);

}  // namespace Norvale::Nalkit
