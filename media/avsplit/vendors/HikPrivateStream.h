#pragma once

#include <optional>
#include <vector>

#include "media/avsplit/framework/AnalyzerInterfaces.h"
#include "media/avsplit/framework/LogicData.h"
#include "media/avsplit/vendors/HikPrivateHeads.h"

namespace Norvale::Avsplit {

// The older format of HIK recorders: groups of blocks, each of which is a frame. A group is read
// once all of its blocks have come.
class CHikPrivateStream : public IStreamAnalyzer {
  public:
    int GetType() override { return SP_STREAM_TYPE_HIK_PRIVATE; }
    int ParseData(CLogicData* window, IFrameCallBack* receiver) override;
    int FlushBuffer(CLogicData* window, IFrameCallBack* receiver) override;

    // Describes one picture in memory, framePointer and frameLen, of which other containers keep
    // the group head or just the block. Leaves anything else but a picture as it is.
    virtual int ParseData(SP_INDEX_INFO* index, SP_FRAME_INFO* frame);

  private:
    int Scan(CLogicData* window, IFrameCallBack* receiver);
    void PreParse(const HIK_FILE_HEADER& file);
    bool ReadGroupHeader(const unsigned char* bytes);
    bool FindBlocks(CLogicData* window, int group);
    void Deliver(CLogicData* window, int block, IFrameCallBack* receiver);
    void DescribePicture(const HIK_BLOCK_HEADER& block, SP_FRAME_INFO& frame);

    std::optional<HIK_FILE_HEADER> m_fileHeader;
    int m_nVideoEncodeType = 0;
    SP_FRAME_INFO m_audioFormat{};  // as the file head tells it

    HIK_GROUP_HEADER m_CurGroupHeader{};
    unsigned m_nWidth = 0;
    unsigned m_nHeight = 0;
    std::vector<int> m_blocks;  // of the group, from its first byte
    int m_blocksEnd = 0;        // behind the last of them
    int m_groupEnd = 0;         // as far as the next was looked for

    int m_nVideoFrameNumber = 0;
    int m_nAudioFrameNumber = 0;
};

}  // namespace Norvale::Avsplit
