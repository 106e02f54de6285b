#pragma once

#include "media/avsplit/es/ESParser.h"
#include "media/avsplit/framework/StreamParseBase.h"
#include "media/avsplit/streams/AviHeader.h"

namespace Norvale::Avsplit {

// AVI, chunk by chunk as it comes; the indexes aren't used.
class CAVIStream : public CStreamParseBase {
  public:
    int GetType() override { return SP_STREAM_TYPE_AVI; }
    int ParseData(CLogicData* window, IFrameCallBack* receiver) override;
    int FlushBuffer(CLogicData* window, IFrameCallBack* receiver) override;
    void ClearInsideMemory() override { m_bHasParseOver = false; }

    bool CheckFrameID(int id) override;
    bool IsBorderID(int id) override;
    bool BuildFrame(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) override;
    void FrameVerify(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) override;
    void DoCallBack(SP_FRAME_INFO* frame) override;

  private:
    int PreParse(CLogicData& window);
    static int FindFrames(CLogicData& window, int headers);
    bool BeginAnew(CLogicData& window, int riff, SP_FRAME_INFO& frame);
    void BuildVideo(SP_FRAME_INFO& frame);
    void BuildAudio(SP_FRAME_INFO& frame) const;
    CESParser* VideoParser(const SP_FRAME_INFO& frame);

    bool m_bHasPreParsed = false;
    bool m_bHasParseOver = false;
    AviHeader m_header;
    std::unique_ptr<CESParser> m_pESParser;
    SP_FRAME_INFO m_prevIframeInfo{};
    int m_nVideoFrameSeq = 1;
    int m_nAudioFrameSeq = 1;
    // What came so far. Where a picture is repeated, its chunk is empty.
    uint64_t m_pictureChunks = 0, m_soundChunks = 0, m_soundBytes = 0;
};

}  // namespace Norvale::Avsplit
