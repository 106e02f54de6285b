#pragma once

#include <memory>

#include "media/avsplit/es/H264ESParser.h"
#include "media/avsplit/framework/FrameHelper.h"
#include "media/avsplit/framework/StreamParseBase.h"
#include "media/avsplit/raw/RawH265Stream.h"

namespace Norvale::Avsplit {

// H.264 as a byte stream. A frame is an access unit: one picture, or two fields, with the
// parameter sets and other units in front of it. Where the camera goes over to H.265, the analyzer
// for that takes over.
class CRawH264Stream : public CStreamParseBase {
  public:
    int GetType() override { return SP_STREAM_TYPE_RAW_H264; }
    int ParseData(CLogicData* window, IFrameCallBack* receiver) override;
    int FlushBuffer(CLogicData* window, IFrameCallBack* receiver) override;
    bool CheckFrameID(int id) override { return id == 1; }
    bool IsBorderID(int id) override { return id == 1; }
    // Describes the access unit from the last headers; frameLen is given.
    bool BuildFrame(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) override;
    void FrameVerify(CLogicData*, int, SP_FRAME_INFO&) override {}

  private:
    // Where the walk over the units stands. Goes on in the next pass, with positions moved along.
    struct Position {
        int accessUnit = -1;  // begin of the open one; -1 before the first start code
        int unit = -1;        // begin of the last unit found
        int unitHead = -1;    // its type byte, behind the start code
        int unitType = 0;
        int pictureStructure = 0;  // of the open picture: 0 none yet, 1 top field, 2 bottom, 3 both
        uint32_t frameNumber = 0;  // which its fields have in common
        int pictureEnd = -1;       // begin of other units behind a field; the next may follow them
        int h265Sets = -1;         // begin of what may be the first parameter set of H.265
    };

    int Walk(CLogicData* window);
    bool IsH265(const CLogicData& window);
    int Save(CLogicData* window, int searched);
    bool EndUnit(CLogicData* window, int end);
    void OnFirstSlice(CLogicData* window, const h264Slice& slice);
    void Deliver(CLogicData* window, int nextUnit);

    CFrameHelper m_frameHelper;
    CH264ESParser m_h264ESParser;
    Position m_at;
    int m_nFrameType = SP_FRAME_SUB_TYPE_DATA_INVALID;  // of the open picture
    h264SPS m_sps{};
    std::unique_ptr<CRawH265Stream> m_h265Stream;
};

}  // namespace Norvale::Avsplit
