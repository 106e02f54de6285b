#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "media/avsplit/es/ESParser.h"
#include "media/avsplit/framework/StreamParseBase.h"
#include "media/avsplit/streams/CutFrames.h"
#include "media/avsplit/streams/FrameCollector.h"
#include "media/avsplit/streams/MeasuredRate.h"
#include "media/avsplit/streams/PesPacket.h"

namespace Norvale::Avsplit {

// MPEG-2 transport streams. A frame is what one PES packet holds, and ends where the next one of
// its stream begins; its time is the time of that next one. Once packets of H.264, H.265 or MPEG-4
// don't hold one picture each, they are joined and cut into pictures.
class CTSStream : public CStreamParseBase, public IFrameCallBack {
  public:
    CTSStream() { m_cutToFrames.SetFrameListener(this); }

    int GetType() override { return SP_STREAM_TYPE_TS; }
    int FlushBuffer(CLogicData* window, IFrameCallBack* receiver) override;
    void ClearInsideMemory() override;

    bool CheckFrameID(int id) override;
    bool IsBorderID(int id) override { return CheckFrameID(id); }
    // One transport packet.
    bool BuildFrame(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) override;
    void FrameVerify(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) override;
    void DoCallBack(SP_FRAME_INFO* frame) override;
    void DoInit() override;
    int OnFrame(SP_FRAME_INFO*) override { return SP_SUCCESS; }
    int OnToldFrame(SP_FRAME_INFO* picture, const Told& told) override;

  private:
    struct Stream {
        int pid = -1;
        uint8_t type = 0;  // in the program map
        int frameNumber = 1;
        PesClock clock;
        Told times;             // of the frame that is being collected
        bool hasBegun = false;  // a PES packet; input may begin in the middle of one
        FrameCollector frame;

        void Append(std::span<const unsigned char> payload, bool beginsPes);
    };

    void OnTsFrame(std::span<unsigned char> packet);
    void ParsePat(std::span<const unsigned char> section);
    void ParsePMT(std::span<const unsigned char> section);
    void OnVideo(std::span<unsigned char> payload, bool beginsPes, bool isScrambled);
    void OnAudio(std::span<unsigned char> payload, bool beginsPes);
    void ChooseParser(std::span<const unsigned char> picture);
    void BuildVideoFrame(std::span<const unsigned char> next = {});
    bool BeginCutting(const SP_FRAME_INFO& picture, std::span<const unsigned char> next);
    void EndCutting();
    void BuildAudioFrame();
    void Deliver(Stream& stream, SP_FRAME_INFO& frame);

    PesTimer m_timer;
    std::vector<int> m_mapPids;  // of all programs
    int m_program = -1;          // the number of the one that is read
    Stream m_video;
    Stream m_audio;

    std::shared_ptr<CESParser> m_pESParser;  // none for MPEG-2
    SP_ES_TYPE m_codec = SP_ES_UNKOWN;       // that it is for
    MeasuredRate m_rate;
    std::optional<Told> m_begun;    // times of a video packet of which no payload has come yet
    bool m_isScrambled = false;     // the last video packet
    bool m_holdsScrambled = false;  // among what was collected
    CCutFrames m_cutToFrames;       // gets the packets instead, while m_isCutting
    bool m_isCutting = false;
    int m_assumedAudio = -1;  // what sound of an unknown stream type is taken for
    SP_FRAME_INFO m_prevIframeInfo{};
};

}  // namespace Norvale::Avsplit
