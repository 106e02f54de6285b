#pragma once

#include "media/avsplit/framework/AnalyzerInterfaces.h"
#include "media/avsplit/framework/LogicData.h"
#include "media/avsplit/vendors/MPEG2PSDemux.h"

namespace Norvale::Avsplit {

// The program streams of HIK recorders.
class CHikPsStream : public IStreamAnalyzer {
  public:
    int GetType() override { return SP_STREAM_TYPE_HIK_PS; }
    int ParseData(CLogicData* window, IFrameCallBack* receiver) override;
    int FlushBuffer(CLogicData* window, IFrameCallBack* receiver) override;
    void ClearInsideMemory() override { m_psParser.Clear(); }

    // Reads one whole frame in memory, framePointer and frameLen, and gives the frame in it. The
    // maps are only in key frames, so one of these has to come first. The first form reports the
    // index entry and, as the frame, all of the bytes.
    virtual int ParseData(SP_INDEX_INFO* index, SP_FRAME_INFO* frame, IIndexCallBack* receiver);
    virtual int ParseData(SP_FRAME_INFO* frame, IFrameCallBack* receiver);

  private:
    int ParseFrame(const SP_FRAME_INFO& frame);
    void OutputFrame(SP_FRAME_INFO& frame);

    CMPEG2PSDemux m_psParser{[this](SP_FRAME_INFO& frame) { OutputFrame(frame); }};
    std::function<void(SP_FRAME_INFO&)> m_receive;  // for the current call
    int m_nVideoSeq = 1;
    int m_nAudioSeq = 1;
};

}  // namespace Norvale::Avsplit
