#pragma once

#include "media/avsplit/raw/RawMPEG2Stream.h"
#include "media/avsplit/streams/PackStream.h"
#include "media/avsplit/streams/PesPacket.h"
#include "media/avsplit/streams/PictureTimes.h"
#include "media/common/LinkedBuffer.h"

namespace Norvale::Avsplit {

// The video objects of DVDs: program streams in packs of 2048 bytes, with MPEG-2 video and MPEG
// audio. Each sound packet is a frame; an analyzer of raw video cuts the pictures.
class CVOBStream : public CPackStream, public IFrameCallBack {
  public:
    int GetType() override { return SP_STREAM_TYPE_VOB; }
    int Init() override { return m_rwLogicData.Init(0); }
    int FlushBuffer(CLogicData* window, IFrameCallBack* receiver) override;
    void ClearInsideMemory() override {
        m_rwLogicData.ClearBuffer();
        m_times = {};
        m_joined = 0;
    }

    bool BuildFrame(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) override;
    void DoInit() override { m_frameListBuffer.Clear(); }
    void DoCallBack(SP_FRAME_INFO* pack) override;
    // A picture of the raw video.
    int OnFrame(SP_FRAME_INFO* picture) override;

  private:
    void OnAudio(const SP_FRAME_INFO& pack, const CPESPacket& packet);

    int m_nAudioFrameNumber = 1;
    PesClock m_videoClock;
    PesTimer m_timer;
    int64_t m_joined = 0;  // bytes of raw video
    PictureTimes m_times;
    CLogicData m_rwLogicData;
    CRawMPEG2Stream m_rwEx;
    Media::LinkedBuffer m_frameListBuffer;  // the pictures of this pass
};

}  // namespace Norvale::Avsplit
