#pragma once

#include <string>

#include "media/nalkit/NalWriter.h"
#include "media/nalkit/SequenceSetWriter.h"
#include "media/nalkit/SliceHeader.h"

// Streams that no encoder at hand makes: the units are written field by field.
namespace handmade {

using namespace Norvale::Nalkit;

inline std::string unit(uint8_t header, BitWriter payload) {
    std::vector<uint8_t> escaped = H264_Parser_RBSPtoEBSP(payload.bytes());
    std::string out(escaped.size() + 5, '\0');
    H264_Parser_writeUnit(header, escaped, reinterpret_cast<uint8_t*>(out.data()), out.size());
    return out;
}

// 32x32 pixels at 25 frames a second, for Main profile decoders.
inline SequenceSet sequenceSet() {
    SequenceSet set{};
    set.profile_idc = 77;
    set.level_idc = 30;
    set.chroma_format_idc = 1;
    set.log2_max_pic_order_cnt_lsb_minus4 = 8;
    set.max_num_ref_frames = 1;
    set.pic_width_in_mbs = 2;
    set.pic_height_in_map_units = 2;
    set.frame_mbs_only_flag = true;
    set.direct_8x8_inference_flag = true;
    set.vui_parameters_present_flag = true;
    set.num_units_in_tick = 1;
    set.time_scale = 50;
    return set;
}

// The same size, made of fields.
inline SequenceSet fieldSequenceSet() {
    SequenceSet set = sequenceSet();
    set.pic_height_in_map_units = 1;
    set.frame_mbs_only_flag = false;
    return set;
}

inline std::string sps(const SequenceSet& set) {
    return unit(0x67, H264_Parser_GenerateSeq_parameter_set_rbsp(set));
}

struct Pps {
    uint32_t id = 0;
    uint32_t sequenceId = 0;
    bool cabac = false;
    bool weighted = false;
    uint32_t referencesMinus1 = 0;

    std::string write() const {
        BitWriter out;
        out.ue_v(id);
        out.ue_v(sequenceId);
        out.u_1(cabac);
        out.u_1(false);  // bottom order count
        out.ue_v(0);     // slice groups
        out.ue_v(referencesMinus1);
        out.ue_v(0);
        out.u_1(weighted);
        out.u_v(2, 0);
        for (int i = 0; i < 3; ++i) out.se_v(0);  // quantisation
        out.u_v(3, 4);                            // deblocking control
        out.trailingBits();
        return unit(0x68, out);
    }
};

struct Slice {
    const SequenceSet& set;
    Pps pps{};
    bool idr = false;
    bool reference = true;
    uint32_t type = 2;  // 0 P, 2 I
    PictureStructure structure = kFrame;
    uint32_t frameNum = 0;
    uint32_t orderCount = 0;
    uint32_t cabacInit = 0;
    int32_t qpDelta = 0;
    uint32_t deblocking = 1;
    int32_t deblockingOffset = 0;
    uint32_t firstMacroblock = 0;
    bool dropsReferences = false;

    BitWriter header() const {
        BitWriter out;
        out.ue_v(firstMacroblock);
        out.ue_v(type);
        out.ue_v(pps.id);
        out.u_v(set.frameNumBits(), frameNum);
        if (!set.frame_mbs_only_flag) {
            out.u_1(structure != kFrame);
            if (structure != kFrame) out.u_1(structure == kBottomField);
        }
        if (idr) out.ue_v(0);
        out.u_v(set.orderCountBits(), orderCount);
        if (type == 0) out.u_v(2, 0);  // usual references
        if (type == 0 && pps.weighted) {
            out.ue_v(0);
            out.ue_v(0);
            for (uint32_t i = 0; i <= pps.referencesMinus1; ++i) out.u_v(2, 0);
        }
        if (reference) out.u_v(idr ? 2 : 1, dropsReferences);  // marking
        if (dropsReferences) {
            out.ue_v(5);
            out.ue_v(0);
        }
        if (pps.cabac && type == 0) out.ue_v(cabacInit);
        out.se_v(qpDelta);
        out.ue_v(deblocking);
        if (deblocking != 1) {
            out.se_v(deblockingOffset);
            out.se_v(deblockingOffset);
        }
        return out;
    }

    std::string finish(BitWriter out) const {
        out.trailingBits();
        return unit(static_cast<uint8_t>((reference ? 0x60 : 0) | (idr ? 5 : 1)), out);
    }
    std::string headerOnly() const { return finish(header()); }

    // An intra picture of uncompressed macroblocks with a pattern that `seed` chooses.
    std::string picture(uint32_t seed) const {
        BitWriter out = header();
        const uint32_t rows = structure == kFrame ? set.heightInMbs() : set.heightInMbs() / 2;
        for (uint32_t i = 0; i < rows * set.pic_width_in_mbs; ++i) {
            constexpr uint32_t kUncompressed = 25;
            out.ue_v(kUncompressed);
            out.alignWith(false);
            for (int sample = 0; sample < 384; ++sample)
                out.u_v(8, 16 + (seed = seed * 1103515245 + 12345) / 65536 % 200);
        }
        return finish(out);
    }
};

}  // namespace handmade
