#pragma once

#include <array>

#include "media/avsplit/streams/CutFrames.h"
#include "media/avsplit/streams/MeasuredRate.h"
#include "media/avsplit/streams/PackStream.h"
#include "media/avsplit/streams/PesPacket.h"

namespace Norvale::Avsplit {

// MPEG-2 program streams of cameras, recorders and players. Each sound packet is a frame; the
// packets of the video are joined and cut into pictures. The time of a picture is that of the
// packet that shows its end.
class CPSStream : public CPackStream, public IFrameCallBack {
  public:
    CPSStream() { m_cutToFrames.SetFrameListener(this); }

    int GetType() override { return SP_STREAM_TYPE_PS; }
    int FlushBuffer(CLogicData* window, IFrameCallBack* receiver) override;
    void ClearInsideMemory() override { m_cutToFrames.Clear(); }
    void DoInit() override { m_cutToFrames.ReleaseFrames(); }
    void DoCallBack(SP_FRAME_INFO* pack) override;
    int OnFrame(SP_FRAME_INFO*) override { return SP_SUCCESS; }
    int OnToldFrame(SP_FRAME_INFO* picture, const Told& told) override;

  private:
    static constexpr int kNone = -1;
    using StreamTypes = std::array<int, 256>;  // by the packets' ids
    static constexpr StreamTypes kNoTypes = [] {
        StreamTypes types{};
        types.fill(kNone);
        return types;
    }();

    bool IsVideo(uint8_t id) const;
    bool IsAudio(uint8_t id) const;
    void ParsePSMapTable(std::span<const unsigned char> map);
    bool OnVideoPacket(uint8_t id, const CPESPacket& packet);
    void BuildAndCallBackAudioFrame(uint8_t id, const CPESPacket& packet);

    bool m_bFindPMT = false;  // a program map was read
    StreamTypes m_streamTypeToIDMap = kNoTypes;

    int m_videoId = kNone;  // the first video stream, which is the one that is read
    int m_videoCurEncodeType = 0;
    PesClock m_videoClock;
    PesTimer m_timer;
    MeasuredRate m_rate;
    int m_nVideoFrameNumber = 1;
    CCutFrames m_cutToFrames;

    int m_audioCurEncodeType = -1;
    int m_nAudioFrameNumber = 1;
};

}  // namespace Norvale::Avsplit
