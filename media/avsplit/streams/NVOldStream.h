#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "media/avsplit/framework/FileParseBase.h"
#include "media/avsplit/raw/OldAudioBlock.h"

namespace Norvale::Avsplit {

// A recording that begins with audio blocks, so that its format shows only at the first picture.
// From there on the analyzer of that format has it.
class CNVOldStream : public IStreamAnalyzer, private IFrameCallBack {
  public:
    explicit CNVOldStream(FindAnalyzer findAnalyzer) : m_findAnalyzer(findAnalyzer) {}

    int ParseData(CLogicData* window, IFrameCallBack* receiver) override;
    int FlushBuffer(CLogicData* window, IFrameCallBack* receiver) override;
    int GetType() override { return m_analyzer ? m_analyzer->GetType() : 0; }
    void ClearInsideMemory() override {
        if (m_analyzer) m_analyzer->ClearInsideMemory();
    }

  private:
    struct AudioBlock {
        SP_FRAME_INFO frame;
        int start;
    };

    int ParseBlocks(CLogicData& window);
    bool BuildBlock(CLogicData& window, int start, SP_FRAME_INFO& frame);
    bool ChooseAnalyzer(CLogicData& window);
    int OnFrame(SP_FRAME_INFO* frame) override;

    const FindAnalyzer m_findAnalyzer;
    IFrameCallBack* m_receiver = nullptr;
    std::unique_ptr<IStreamAnalyzer> m_analyzer;
    std::optional<OldAudioHead> m_head;  // once two blocks in a row have shown it
    int m_delivered = 0;                 // audio blocks, before there was an analyzer
};

// Files of it. Those with pictures in numbered blocks can't be indexed.
class CNVOldFile : public CFileParseBase {
  public:
    explicit CNVOldFile(FindAnalyzer findAnalyzer)
        : CFileParseBase(std::make_unique<CNVOldStream>(findAnalyzer)) {}
    int OnFrame(SP_FRAME_INFO* frame) override;
};

}  // namespace Norvale::Avsplit
