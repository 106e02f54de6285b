#pragma once

#include <atomic>
#include <cstdint>
#include <memory>

#include "media/avsplit/framework/AnalyzerInterfaces.h"
#include "media/avsplit/framework/FrameReader.h"
#include "media/avsplit/framework/LogicData.h"

namespace Norvale::Avsplit {

// Indexes a file by running a stream analyzer over it, and reads frames back as they stand in the
// file. Enough for most formats; the others override what differs. Files with an index of their own
// have IndexedFile instead.
class CFileParseBase : public IFileAnalyzer, public IFrameCallBack {
  public:
    explicit CFileParseBase(std::unique_ptr<IStreamAnalyzer> analyzer)
        : m_pAvsplit(std::move(analyzer)) {}

    int ParseFile(IFileManipPtr& file, IIndexCallBack* receiver) override;
    int ParseSlice(IFileManipPtr& file, IIndexCallBack* receiver, long offset, long size) override;
    int GetProcess(int* process) override;
    // The frame read before is overwritten.
    int GetFrameByIndex(const SP_INDEX_INFO* index, SP_FRAME_INFO* frame) override;
    int StopParse() override;
    int OnFrame(SP_FRAME_INFO* frame) override;

  protected:
    SP_INDEX_INFO CurrentPlace() const;  // of the frame that OnFrame is told of

    std::unique_ptr<IStreamAnalyzer> m_pAvsplit;
    IIndexCallBack* m_pIndexCallBack = nullptr;
    CFileParseContext m_fileForReadData;  // of the callers' threads
    FrameReader m_readBack{m_fileForReadData};

  private:
    int Parse(IFileManipulate& file, IIndexCallBack* receiver, int64_t begin, int64_t size);
    int ParseBlocks(IFileManipulate& file);
    int CloseLastFrames(bool endOfFile);

    CLogicData m_logicData;
    int64_t m_nSliceStartPos = 0;
    std::atomic<int64_t> m_nFileSize = 0;  // of the part that is parsed
    std::atomic<int64_t> m_nCurPos = 0;    // bytes of it that have been read
    std::atomic<bool> m_bStopParse = false;
};

}  // namespace Norvale::Avsplit
