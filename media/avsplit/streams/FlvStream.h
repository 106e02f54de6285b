#pragma once

#include <span>

#include "media/avsplit/es/FLV1ESParser.h"
#include "media/avsplit/es/H264ESParser.h"
#include "media/avsplit/es/MPEG4ESParser.h"
#include "media/avsplit/framework/AnalyzerInterfaces.h"
#include "media/avsplit/framework/FrameHelper.h"
#include "media/avsplit/streams/FlvPayload.h"

namespace Norvale::Avsplit {

// FLV: a chain of tags, each with a frame or a decoder's configuration. A configuration of H.264 is
// reported as a picture without bytes.
class CFlvStream : public IStreamAnalyzer {
  public:
    int ParseData(CLogicData* window, IFrameCallBack* receiver) override;
    int FlushBuffer(CLogicData* window, IFrameCallBack* receiver) override;
    int GetType() override { return SP_STREAM_TYPE_FLV; }

    const FlvPayload& Payload() const { return m_payload; }

  private:
    // The bytes of one tag between its head and the size behind it; never empty.
    using TagData = std::span<uint8_t>;

    int ReadTags(CLogicData& window, IFrameCallBack& receiver);
    // These return how many bytes of the tag's data are a head.
    int ReadVideo(TagData data, SP_FRAME_INFO& frame);
    int ReadAvc(TagData data, SP_FRAME_INFO& frame);
    int ReadOtherVideo(TagData data, CESParser& parser, SP_FRAME_INFO& frame);
    int ReadAudio(TagData data, SP_FRAME_INFO& frame);
    int ReadAac(TagData data, SP_FRAME_INFO& frame);

    EndlessClock<32> m_clock;  // in milliseconds
    FlvPayload m_payload;
    CFrameHelper m_frameHelper;
    CH264ESParser m_h264Parser;
    CMPEG4ESParser m_mpeg4Parser;
    CFLV1ESParser m_flv1Parser;
    Media::LinkedBuffer m_copies;  // behind the frames of this pass
};

}  // namespace Norvale::Avsplit
