#pragma once

#include "media/avsplit/es/ESParser.h"

namespace Norvale::Avsplit {

// Sorenson H.263, as FLV carries it.
class CFLV1ESParser : public CESParser {
  public:
    int Parse(const unsigned char* buf, unsigned len, SP_FRAME_INFO& frame) override;
    int GetFrameSubType(const unsigned char*, unsigned) override { return m_CurFrameType; }
    int GetEncodeType() const override { return SP_ENCODE_VIDEO_FLV1; }
    bool IsFullFrame(const unsigned char* buf, unsigned len) override;

  private:
    int m_CurFrameType = SP_FRAME_SUB_TYPE_DATA_INVALID;
};

}  // namespace Norvale::Avsplit
