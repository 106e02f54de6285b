#pragma once

#include "media/avsplit/es/ESParser.h"

namespace Norvale::Avsplit {

// MPEG-4 Part 2 video (ISO/IEC 14496-2).
class CMPEG4ESParser : public CESParser {
  public:
    // Reads the video object layer's header; -1 when the bytes hold none of a rectangular one.
    int Parse(const unsigned char* buf, unsigned len, SP_FRAME_INFO& frame) override;
    int GetFrameSubType(const unsigned char* buf, unsigned len) override;
    int GetEncodeType() const override { return SP_ENCODE_VIDEO_MPEG4; }

    // The frame rate from the 11 bytes behind a start code 00 00 01 20, for the layer headers that
    // the old recorders write. bIsHBE: it is the kind whose user data hold no rate.
    static int ParseBlock20(const unsigned char* p, SP_FRAME_INFO& frame, bool& bIsHBE);
};

}  // namespace Norvale::Avsplit
