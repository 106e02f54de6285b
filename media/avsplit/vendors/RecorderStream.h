#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <span>

#include "media/avsplit/es/ESParser.h"
#include "media/avsplit/framework/StreamParseBase.h"
#include "media/common/Bytes.h"

namespace Norvale::Avsplit {

// Where a frame's head says that the payload lies.
struct PayloadPlace {
    int64_t begin;       // from the frame's first byte
    int64_t length;      // negative: the head doesn't tell, or can't be right
    int lookBehind = 0;  // bytes of the next frame that must have come
};
inline constexpr PayloadPlace kUntold{0, -1};

// Base of the recorders' streams (RecorderStreams.h), which are all alike: each frame is an
// identifier, a head that tells the length, and the payload. A derived class reads the head. Where
// a length proves wrong, because no frame begins behind it, the frame ends at the next identifier
// and is marked with SP_ERROR_FLAGS_LENGTH.
class CRecorderStream : public CStreamParseBase {
  public:
    int GetType() override { return m_shape.type; }
    int FlushBuffer(CLogicData* window, IFrameCallBack* receiver) override {
        return FlushHeldFrames(window, receiver);
    }
    bool CheckFrameID(int id) override;
    bool IsBorderID(int id) override { return CheckFrameID(id); }
    bool BuildFrame(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) override;
    void FrameVerify(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) override;
    bool GetActualFrameLength(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) override;
    void DoCallBack(SP_FRAME_INFO* frame) override;

  protected:
    struct Shape {
        SP_STREAM_TYPE type;
        std::array<uint32_t, 3> ids;  // which begin a frame; 0: unused
        int headSize;
        int lookAhead = 0;           // bytes behind the head that may belong to it
        bool tellsLength = true;     // otherwise each frame ends where the next one begins
        bool checksLength = true;    // a frame has to begin behind each frame
        bool tellsNumber = false;    // otherwise the pictures are counted
        bool splitsDamaged = false;  // a frame of wrong length counts its payload without the head
    };
    explicit CRecorderStream(const Shape& shape) : m_shape(shape) {}

    // Gets the head and what has come of the look-ahead. Sets what the head says of the frame. In
    // a picture the rate, size and codec that it sets hold against those of the payload.
    virtual PayloadPlace ReadHead(std::span<const uint8_t> head, SP_FRAME_INFO& frame) = 0;

    uint32_t m_nVideoSeq = 1;

  private:
    void DescribePicture(SP_FRAME_INFO& frame);
    void ChooseParser(const SP_FRAME_INFO& frame);

    const Shape m_shape;
    std::unique_ptr<CESParser> m_pEsParser;
    int m_nVideoEncodeType = SP_ENCODE_VIDEO_UNKNOWN;
    SP_FRAME_INFO m_prevIframeInfo{};
};

}  // namespace Norvale::Avsplit
