#pragma once

#include <cstdint>

#include "media/avsplit/es/ESParser.h"

namespace Norvale::Avsplit {

struct h264SPS {
    uint32_t width;  // in whole macroblocks: cropping isn't applied
    uint32_t height;
    uint32_t framerate;
    uint32_t interlace;
};

struct h264Slice {
    uint32_t frame_type;  // SP_FRAME_SUB_TYPE
    uint32_t first_mb_in_slice;
    uint32_t slice_type;
    uint32_t frame_num;
    uint32_t picture_structure;  // 1 top field, 2 bottom field, 3 frame
};

// H.264. Parse leaves the work to the header library libNalkit, which is strict and crops; the
// other operations read a little themselves and take what they get.
class CH264ESParser : public CESParser {
  public:
    CH264ESParser() = default;
    ~CH264ESParser() override;
    CH264ESParser(const CH264ESParser&) = delete;
    CH264ESParser& operator=(const CH264ESParser&) = delete;

    // The result is libNalkit's.
    int Parse(const unsigned char* buf, unsigned len, SP_FRAME_INFO& frame) override;
    int GetFrameSubType(const unsigned char* buf, unsigned len) override;
    int GetEncodeType() const override { return SP_ENCODE_VIDEO_NV_H264; }
    int GetToldRate() const override { return m_toldRate; }
    std::optional<int64_t> GetDisplayPlace() const override;
    // Whether a slice is in the bytes.
    bool IsFullFrame(const unsigned char* buf, unsigned len) override;
    bool IsNextFrame(const unsigned char* buf, unsigned len) { return IsFullFrame(buf, len); }

    // These two take one unit with its start code. Slices are read by the last sequence set.
    int ParseSPS(const unsigned char* nal, unsigned size, h264SPS& sps);
    int ParseSlice(const unsigned char* nal, unsigned size, h264Slice& slice);
    // Of the last slice; 0 without one.
    int GetPicStructure(const unsigned char* buf, unsigned len);

  private:
    void* m_handle = nullptr;  // libNalkit's context, from the first Parse on
    int m_toldRate = 0;
    bool m_frame_mbs_only_flag = false;
    uint32_t m_log2_max_frame_num_minus4 = 0;
};

}  // namespace Norvale::Avsplit
