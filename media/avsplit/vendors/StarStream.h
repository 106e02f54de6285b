#pragma once

#include <deque>

#include "media/avsplit/framework/FileParseBase.h"
#include "media/avsplit/streams/FrameCollector.h"
#include "media/avsplit/streams/NVAVStream.h"
#include "media/avsplit/vendors/HikPayloads.h"

namespace Norvale::Avsplit {

// One of the frames that a segment's index tells.
struct STAR_INDEX_ITEM {
    uint32_t nFrameSize;
    uint32_t nTimeOffset;  // from the segment's time, in milliseconds
    char Compression[4];
    uint16_t nCompanyFlag;
    uint16_t nWidth;
    uint16_t nHeight;
    uint16_t nFrameType;
};
static_assert(sizeof(STAR_INDEX_ITEM) == 20);

// Segments: a head, an index, and the frames in its order. A frame may itself be one of another
// format, whose analyzer then describes it.
class CStarStream : public IStreamAnalyzer, private IFrameCallBack {
  public:
    int GetType() override { return SP_STREAM_TYPE_STAR; }
    int ParseData(CLogicData* window, IFrameCallBack* receiver) override;
    int FlushBuffer(CLogicData* window, IFrameCallBack* receiver) override;
    void ClearInsideMemory() override {
        m_pendingFrames = 0;
        m_curIndexList.clear();
    }

  private:
    int ParseWindow(CLogicData* window);
    int ParseSegment(CLogicData* window, int at);
    void SetFrameRate(const std::deque<STAR_INDEX_ITEM>& items);
    bool BuildFrame(CLogicData* window, int at, SP_FRAME_INFO& frame);
    void DescribePicture(const STAR_INDEX_ITEM& item, SP_FRAME_INFO& frame);
    void DoCallBack(SP_FRAME_INFO& frame);
    int OnFrame(SP_FRAME_INFO* frame) override;  // of a HIK program stream

    IFrameCallBack* m_pFrameCallBack = nullptr;

    int m_pendingFrames = 0;  // of the current segment
    std::deque<STAR_INDEX_ITEM> m_curIndexList;
    uint32_t m_segmentTime = 0;
    int m_nFrameRate = 0;
    int m_nVideoSeq = 1;

    CNVAVStream m_nvavStream;
    CHikPrivateStream m_hikPrivateStream;
    CHikPsStream m_hikPsStream;
    SP_FRAME_INFO m_prevIframeInfo{};
    SP_FRAME_INFO m_backupframeInfo{};  // the frame that m_hikPsStream reads
    FrameCollector m_frameListBuffer;   // what it found
};

// Files of it: the payloads of the inner frames are looked for again when they are read back.
class CStarFile : public CFileParseBase {
  public:
    CStarFile() : CFileParseBase(std::make_unique<CStarStream>()) {}

    int GetFrameByIndex(const SP_INDEX_INFO* index, SP_FRAME_INFO* frame) override;
    int OnFrame(SP_FRAME_INFO* frame) override;

  private:
    CNVAVStream m_nvavStream;
    HikPayloads m_hikPayloads;
};

}  // namespace Norvale::Avsplit
