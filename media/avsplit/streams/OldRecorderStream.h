#pragma once

#include "media/avsplit/framework/FrameHelper.h"
#include "media/avsplit/framework/StreamParseBase.h"
#include "media/avsplit/raw/OldAudioBlock.h"
#include "media/common/Bytes.h"

namespace Norvale::Avsplit {

// The identifiers of the older recorders' formats, which share their audio blocks.
enum OldRecorderId {
    kOldAudioId = 0x1F0,
    kOldDataId = 0x1F1,
    kHbVideoId = 0x1F2,
    kNvptVideoId = Media::fourcc("NVPT"),
};

// Base of the analyzers of these formats. A frame must end where an identifier begins: otherwise
// its length is wrong.
class OldRecorderStream : public CStreamParseBase, public CFrameHelper {
  public:
    int FlushBuffer(CLogicData* window, IFrameCallBack* receiver) override {
        return FlushHeldFrames(window, receiver);
    }
    // Derived classes say which identifiers they have.
    bool CheckFrameID(int id) final {
        if (!IsFrameID(id)) return false;
        m_nScanID = id;
        return true;
    }
    bool IsBorderID(int id) final { return IsFrameID(id) || id == -1; }
    void FrameVerify(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) override;

  protected:
    virtual bool IsFrameID(int id) const = 0;

    // Sets pointers and lengths of a frame that begins at `start`. False until it is in the window
    // together with the identifier behind it, by which it is checked.
    static bool TakeFrame(CLogicData& window, int start, int head, int payload,
                          SP_FRAME_INFO& frame);
};

}  // namespace Norvale::Avsplit
