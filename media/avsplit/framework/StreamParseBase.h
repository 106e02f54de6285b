#pragma once

#include "media/avsplit/framework/AnalyzerInterfaces.h"
#include "media/avsplit/framework/LogicData.h"

namespace Norvale::Avsplit {

// Base of the stream analyzers: finds frames by their 32-bit identifiers. A derived class supplies
// what it knows of its format through the virtual operations; positions are window indices.
class CStreamParseBase : public IStreamAnalyzer {
  public:
    int ParseData(CLogicData* window, IFrameCallBack* receiver) override;

    virtual bool CheckFrameID(int id) = 0;
    // The byte with which all identifiers and borders begin, so that only its places are looked at.
    // -1: they begin differently.
    virtual int FirstByteOfIDs() const { return -1; }
    // Describes the frame whose identifier begins at frameStart. False: it isn't complete yet and
    // will be built again, unless it can't become so. On true, frameLen bytes from frameStart are
    // in the window and streamPointer lies behind framePointer by the length of the head. A frame
    // whose end has to be searched may be built again even then: DoCallBack is the place to count
    // such frames.
    virtual bool BuildFrame(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) = 0;
    // Sets errorFlags. SP_ERROR_FLAGS_LENGTH: the end is to be searched.
    virtual void FrameVerify(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) = 0;
    // Whether an identifier ends the frame before it, for that search.
    virtual bool IsBorderID(int id) = 0;
    virtual void DoCallBack(SP_FRAME_INFO* frame);
    // A new pass begins: frames of the pass before are no longer in use.
    virtual void DoInit() {}
    // The border's last byte is at borderEnd.
    virtual void SetActualFrameLength(int frameStart, int border, int borderEnd,
                                      SP_FRAME_INFO& frame);
    virtual void OnOneParseOver() {}
    virtual bool GetActualFrameLength(CLogicData* window, int frameStart, SP_FRAME_INFO& frame);

  protected:
    // FlushBuffer for formats whose last frame ends with the input: their BuildFrame takes
    // window->AtEnd() for a border.
    int FlushHeldFrames(CLogicData* window, IFrameCallBack* receiver);
    // Sets the length of a frame that ends at the first border from `begin` on, or with the input.
    // False: no border has come yet.
    bool FindFrameEnd(CLogicData* window, int frameStart, int begin, SP_FRAME_INFO& frame);
    // Whether a frame may end at this index: there is a border, or the input's end.
    bool IsBorderAt(const CLogicData& window, int index);

    IFrameCallBack* m_pFrameCallBack = nullptr;
    int m_nScanID = 0;  // the last identifier, where a derived class remembers it

  private:
    template <class IsWanted>
    int FindID(const CLogicData& window, int from, IsWanted isWanted) const;
    int Scan(CLogicData* window);
    int BehindHopeless(CLogicData& window, int frameStart);
    bool FinishFrame(CLogicData* window, int frameStart, SP_FRAME_INFO& frame);
};

}  // namespace Norvale::Avsplit
