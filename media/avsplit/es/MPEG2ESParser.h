#pragma once

#include "media/avsplit/es/ESParser.h"

namespace Norvale::Avsplit {

// MPEG-2 video (ISO/IEC 13818-2).
class CMPEG2ESParser : public CESParser {
  public:
    // Reads up to the first slice. -1 no slice or no size, -2 no aspect ratio, -3 unknown frame
    // rate, -4 an extension in the wrong place.
    int Parse(const unsigned char* buf, unsigned len, SP_FRAME_INFO& frame) override;
    int GetFrameSubType(const unsigned char* buf, unsigned len) override;
    int GetEncodeType() const override { return SP_ENCODE_VIDEO_MPEG2; }
    bool IsFullFrame(const unsigned char* buf, unsigned len) override;
};

}  // namespace Norvale::Avsplit
