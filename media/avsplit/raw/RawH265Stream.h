#pragma once

#include "media/avsplit/es/H265ESParser.h"
#include "media/avsplit/framework/FrameHelper.h"
#include "media/avsplit/framework/StreamParseBase.h"
#include "media/avsplit/raw/PictureSearch.h"

namespace Norvale::Avsplit {

// H.265 as a byte stream. A frame is what lies between two pictures' beginnings, so the parameter
// sets in front of a picture come with the frame before it.
class CRawH265Stream : public CStreamParseBase {
  public:
    int GetType() override { return SP_STREAM_TYPE_RAW_H265; }
    int FlushBuffer(CLogicData* window, IFrameCallBack* receiver) override {
        return FlushHeldFrames(window, receiver);
    }
    bool CheckFrameID(int id) override;
    bool IsBorderID(int id) override { return (id & 0xFFFFFF) == 1; }
    bool BuildFrame(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) override;
    void FrameVerify(CLogicData*, int, SP_FRAME_INFO&) override {}

  private:
    CFrameHelper m_frameHelper;
    CH265ESParser m_h265ESParser;
    PictureSearch m_search;
};

}  // namespace Norvale::Avsplit
