#pragma once

#include "media/avsplit/es/MPEG4ESParser.h"
#include "media/avsplit/streams/OldRecorderStream.h"

namespace Norvale::Avsplit {

// MPEG-4 pictures behind the mark "NVPT" and their length, with audio blocks between them.
class CNVPTStream : public OldRecorderStream {
  public:
    int GetType() override { return SP_STREAM_TYPE_NVPT; }
    bool BuildFrame(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) override;
    void DoCallBack(SP_FRAME_INFO* frame) override;

  private:
    bool IsFrameID(int id) const override { return id == kNvptVideoId || id == kOldAudioId; }
    void ParseMPEG4Block(SP_FRAME_INFO& frame);

    CMPEG4ESParser m_mpeg4ESParser;
};

}  // namespace Norvale::Avsplit
