#pragma once

#include "media/avsplit/es/ESParser.h"

namespace Norvale::Avsplit {

// H.265, by the platform's header parser.
class CH265ESParser : public CESParser {
  public:
    CH265ESParser();
    ~CH265ESParser() override;
    CH265ESParser(const CH265ESParser&) = delete;
    CH265ESParser& operator=(const CH265ESParser&) = delete;

    // The result is the header parser's. A frame that tells no size has the last one's.
    int Parse(const unsigned char* buf, unsigned len, SP_FRAME_INFO& frame) override;
    // Of the frame parsed last; the bytes aren't read.
    int GetFrameSubType(const unsigned char*, unsigned) override { return m_fraemSubType; }
    int GetEncodeType() const override { return SP_ENCODE_VIDEO_NV_H265; }

  private:
    void* m_pHandle;
    int m_nWidth = 0;
    int m_nHeight = 0;
    int m_fraemSubType = SP_FRAME_SUB_TYPE_DATA_INVALID;
};

}  // namespace Norvale::Avsplit
