#pragma once

#include "media/avsplit/es/ESParser.h"

namespace Norvale::Avsplit {

// SVAC (GB/T 25724).
class CSvacESParser : public CESParser {
  public:
    int Parse(const unsigned char* buf, unsigned len, SP_FRAME_INFO& frame) override;
    int GetFrameSubType(const unsigned char* buf, unsigned len) override;
    int GetEncodeType() const override { return SP_ENCODE_VIDEO_SVAC; }
};

}  // namespace Norvale::Avsplit
