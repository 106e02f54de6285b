#pragma once

#include "media/avsplit/es/MPEG2ESParser.h"
#include "media/avsplit/framework/FrameHelper.h"
#include "media/avsplit/framework/StreamParseBase.h"
#include "media/avsplit/raw/PictureSearch.h"

namespace Norvale::Avsplit {

// MPEG-2 video. A frame is one picture with the headers in front of it.
class CRawMPEG2Stream : public CStreamParseBase, public CFrameHelper {
  public:
    int GetType() override { return SP_STREAM_TYPE_RAW_MPEG2; }
    int FlushBuffer(CLogicData* window, IFrameCallBack* receiver) override {
        return FlushHeldFrames(window, receiver);
    }
    bool CheckFrameID(int id) override;
    bool IsBorderID(int id) override { return CheckFrameID(id); }
    bool BuildFrame(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) override;
    void FrameVerify(CLogicData*, int, SP_FRAME_INFO&) override {}

  private:
    CMPEG2ESParser m_mpeg2ESParser;
    PictureSearch m_search;
};

}  // namespace Norvale::Avsplit
