#pragma once

#include <optional>

#include "media/avsplit/framework/AnalyzerInterfaces.h"
#include "media/avsplit/streams/RmHeader.h"
#include "media/avsplit/tools/DynamicBuffer.h"
#include "media/common/LinkedBuffer.h"

namespace Norvale::Avsplit {

// RealMedia: headers, then packets. Stream 0 has the pictures, in pieces or several to a packet;
// stream 1 the sound.
class CRMStream : public IStreamAnalyzer {
  public:
    int ParseData(CLogicData* window, IFrameCallBack* receiver) override;
    int FlushBuffer(CLogicData* window, IFrameCallBack* receiver) override;
    int GetType() override { return SP_STREAM_TYPE_RM; }
    void ClearInsideMemory() override {
        m_videoFrame.Clear();
        m_isLost = true;
    }

  private:
    struct Packet;

    int PreParse(CLogicData& window);
    int ReadPackets(CLogicData& window, IFrameCallBack& receiver);
    void ReadAudio(const Packet& packet, IFrameCallBack& receiver);
    void ReadVideo(const Packet& packet, IFrameCallBack& receiver);
    void DeliverPicture(const Packet& packet, int64_t length, IFrameCallBack& receiver);

    bool m_bHasPreParsed = false;
    bool m_isLost = false;  // where the next packet begins has to be found out
    RmHeader m_header;
    CDynamicBuffer m_videoFrame;   // the picture that is being joined
    Media::LinkedBuffer m_copies;  // of the pictures of this pass
    int m_nVideoFrameNumber = 0;
    int m_nAudioFrameNumber = 0;
};

}  // namespace Norvale::Avsplit
