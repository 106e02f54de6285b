#pragma once

#include <array>
#include <memory>
#include <vector>

#include "media/avsplit/streams/RTPMediaContainer.h"

namespace Norvale::Avsplit {

// One media stream of RTP. Every input block is one packet. RTP doesn't tell what it carries: the
// caller first sets "rtp_payload_type" and "rtp_encode_type", then what the encoding needs.
class CRTPStream : public IStreamAnalyzer {
  public:
    int ParseData(CLogicData* window, IFrameCallBack* receiver) override;
    int FlushBuffer(CLogicData* window, IFrameCallBack* receiver) override;
    int GetType() override { return SP_STREAM_TYPE_RTP; }
    int GetParam(const char* key, long& value) override;
    int SetParam(const char* key, long value) override;
    void ClearInsideMemory() override {
        m_recent = {};
        if (m_pMediaContainer) m_pMediaContainer->Restart();
    }

  private:
    long* FindSetting(std::string_view key);
    // Whether the network delivers a packet for the second time, at once or a little later.
    bool IsRepeated(uint16_t sequence, std::span<const uint8_t> packet);

    long m_nPayloadType = 0;
    long m_nEncodeType = 0;
    std::unique_ptr<CRTPMediaContainer> m_pMediaContainer;
    std::array<size_t, 64> m_recent{};  // hashes of the last packets, each where its number says
    // Containers that were replaced since the last packet: their frames may still be in use.
    std::vector<std::unique_ptr<CRTPMediaContainer>> m_replaced;
};

}  // namespace Norvale::Avsplit
