#pragma once

#include <cstdint>
#include <optional>

#include "media/avsplit/include/avsplit.h"

namespace Norvale::Avsplit {

enum SP_ES_TYPE {
    SP_ES_UNKOWN = -1,
    SP_ES_MPEG4 = 0,
    SP_ES_H264 = 1,
    SP_ES_H265 = 2,
    SP_ES_MPEG2 = 3,
};

// Reads from the bytes of one video frame what a container leaves out: picture size, frame rate,
// frame kind, picture structure. Only headers are read, no pictures. One class for each codec; an
// object belongs to one stream, since later frames lean on earlier headers.
class CESParser {
  public:
    virtual ~CESParser() = default;
    // Fills what the frame says and leaves the rest. Negative when headers are missing or wrong.
    virtual int Parse(const unsigned char* buf, unsigned len, SP_FRAME_INFO& frame) = 0;
    // SP_FRAME_SUB_TYPE; -1 or 256 when the bytes don't tell.
    virtual int GetFrameSubType(const unsigned char* buf, unsigned len) = 0;
    virtual int GetEncodeType() const = 0;  // SP_ENCODE_VIDEO_TYPE
    // Pictures a second, as the last headers say; 0 where they don't.
    virtual int GetToldRate() const { return 0; }
    // Where the last picture stands in the order of display: these numbers rise evenly with the
    // time. Nothing where headers don't tell.
    virtual std::optional<int64_t> GetDisplayPlace() const { return {}; }
    virtual bool IsFullFrame(const unsigned char* /*buf*/, unsigned /*len*/) { return true; }

    // Adds to a container's record what the payload's headers say. Where they can't be read, the
    // container's word stands.
    void Complete(SP_FRAME_INFO& frame);

    // The codec, by the first start code that tells.
    static SP_ES_TYPE GetESType(const unsigned char* buf, unsigned len);
};

}  // namespace Norvale::Avsplit
