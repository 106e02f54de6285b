#pragma once

#include "media/avsplit/es/MPEG4ESParser.h"
#include "media/avsplit/framework/FrameHelper.h"
#include "media/avsplit/framework/StreamParseBase.h"
#include "media/avsplit/raw/OldAudioBlock.h"
#include "media/avsplit/raw/PictureSearch.h"

namespace Norvale::Avsplit {

// MPEG-4 Part 2 video, with the audio blocks that old recorders put between the pictures.
class CRawMPEG4Stream : public CStreamParseBase, public CFrameHelper {
  public:
    explicit CRawMPEG4Stream(OldAudioHead audioHead = kShortAudioHead) : m_audioHead(audioHead) {}

    int GetType() override { return SP_STREAM_TYPE_RAW_MPEG4; }
    int FlushBuffer(CLogicData* window, IFrameCallBack* receiver) override {
        return FlushHeldFrames(window, receiver);
    }
    bool CheckFrameID(int id) override;
    bool IsBorderID(int id) override;
    bool BuildFrame(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) override;
    void FrameVerify(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) override;
    void DoCallBack(SP_FRAME_INFO* frame) override;

  private:
    bool BuildAudioFrame(CLogicData* window, int frameStart, SP_FRAME_INFO& frame);
    bool BuildVideoFrame(CLogicData* window, int frameStart, SP_FRAME_INFO& frame);

    const OldAudioHead m_audioHead;
    CMPEG4ESParser m_mpeg4ESParser;
    PictureSearch m_search;
};

// The form inside HB streams: longer audio heads, whose lengths can be trusted.
class CRawMPEG4StreamEx : public CRawMPEG4Stream {
  public:
    CRawMPEG4StreamEx() : CRawMPEG4Stream(kLongAudioHead) {}
};

}  // namespace Norvale::Avsplit
