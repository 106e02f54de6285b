#pragma once

#include "media/avsplit/es/H264ESParser.h"
#include "media/avsplit/streams/FrameCollector.h"
#include "media/avsplit/vendors/RecorderStream.h"

namespace Norvale::Avsplit {

// A picture comes in several packets, sound in one. Packets of other kinds are passed over.
class CH3cStream : public CRecorderStream {
  public:
    CH3cStream()
        : CRecorderStream({.type = SP_STREAM_TYPE_H3C,
                           .ids = {0x57130000},
                           .headSize = 24,
                           .checksLength = false}) {}
    bool IsBorderID(int id) override { return id == 0x58130000; }
    void DoInit() override { m_frames.Release(); }
    void DoCallBack(SP_FRAME_INFO* packet) override;
    void ClearInsideMemory() override { m_frames.Drop(); }

  private:
    PayloadPlace ReadHead(std::span<const uint8_t> head, SP_FRAME_INFO& packet) override;
    void BuildVideoFrame(SP_FRAME_INFO& packet, bool isLast);
    void BuildAudioFrame(SP_FRAME_INFO& packet);

    CH264ESParser m_h264ESParser;
    FrameCollector m_frames;
    uint32_t m_nAudioSeq = 1;
};

}  // namespace Norvale::Avsplit
