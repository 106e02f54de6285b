#pragma once

#include "media/avsplit/streams/OldRecorderStream.h"

namespace Norvale::Avsplit {

// Pictures of MPEG-4 or H.264 behind long heads, for key frames, and short ones; audio blocks; and
// blocks of data.
class CNewStream : public OldRecorderStream {
  public:
    int GetType() override { return SP_STREAM_TYPE_NEW; }
    bool BuildFrame(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) override;
    void DoCallBack(SP_FRAME_INFO* frame) override;

  private:
    bool IsFrameID(int id) const override {
        return id == kOldAudioId || id == kOldDataId || (id >= 0x1FA && id <= 0x1FD);
    }
    bool BuildVideo(CLogicData& window, int start, SP_FRAME_INFO& frame);
    bool BuildData(CLogicData& window, int start, SP_FRAME_INFO& frame);

    int m_nDataFrameNumber = 0;
};

}  // namespace Norvale::Avsplit
