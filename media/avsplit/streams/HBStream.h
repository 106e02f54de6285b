#pragma once

#include <optional>

#include "media/avsplit/raw/RawMPEG4Stream.h"
#include "media/avsplit/streams/OldRecorderStream.h"
#include "media/common/LinkedBuffer.h"

namespace Norvale::Avsplit {

// A byte stream of MPEG-4 in numbered blocks of fixed length, with audio blocks between them. The
// pictures are cut out of the joined blocks. Behind a gap they begin again with a key frame.
class CHBStream : public OldRecorderStream, private IFrameCallBack {
  public:
    int GetType() override { return SP_STREAM_TYPE_HB; }
    int Init() override { return m_joined.Init(0); }
    int FlushBuffer(CLogicData* window, IFrameCallBack* receiver) override;
    void ClearInsideMemory() override {
        m_joined.ClearBuffer();
        m_step = STEP_FINISH;
    }
    bool BuildFrame(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) override;
    void DoCallBack(SP_FRAME_INFO* frame) override;
    void DoInit() override { m_copies.Clear(); }

  private:
    enum CLEAR_STEP { STEP_NEED_CLEAR, STEP_BEGIN_FIND_I_FRAME, STEP_FINISH };

    // What a block says; a change of the picture's format begins a new byte stream.
    struct Block {
        int rate;
        int size;
        uint32_t sequence;
    };

    bool IsFrameID(int id) const override { return id == kHbVideoId || id == kOldAudioId; }
    void TakeBlock(const SP_FRAME_INFO& frame);
    void NeedClear();
    int OnFrame(SP_FRAME_INFO* picture) override;

    std::optional<Block> m_lastBlock;
    std::optional<uint32_t> m_sequence;  // of the block before, unless there was a gap
    CLEAR_STEP m_step = STEP_FINISH;
    CLogicData m_joined;
    CRawMPEG4StreamEx m_pictures;
    Media::LinkedBuffer m_copies;  // of the pictures of this pass
};

}  // namespace Norvale::Avsplit
