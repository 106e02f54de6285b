#pragma once

#include "media/avsplit/framework/AnalyzerInterfaces.h"
#include "media/common/AviFormat.h"

namespace Norvale::Avsplit {

// WAVE files: one header and then samples, which are cut into frames of equal length.
class CWavStream : public IStreamAnalyzer {
  public:
    int ParseData(CLogicData* window, IFrameCallBack* receiver) override;
    int GetType() override { return SP_STREAM_TYPE_WAV; }
    int FlushBuffer(CLogicData* window, IFrameCallBack* receiver) override;
    void ClearInsideMemory() override {
        m_isJoined |= m_bHadPrevParsed;
        m_bHadPrevParsed = false;
    }

  private:
    int ReadHeader(CLogicData& window);
    int CutFrames(CLogicData& window, int at, IFrameCallBack& receiver);

    bool m_bHadPrevParsed = false;
    bool m_isJoined = false;  // the header is known, and the input may go on behind it
    Media::Avi_WaveFormat m_wavInfo;
    uint32_t m_nPCMLenPerFrame = 4096;
    uint32_t m_nDataLeft = 0;  // of the samples
    int m_nIDCount = 0;
};

}  // namespace Norvale::Avsplit
