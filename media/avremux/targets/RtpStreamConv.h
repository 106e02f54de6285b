#pragma once

#include "media/avremux/targets/ContainerConv.h"

namespace Norvale::Avremux {

// RTP packets, one a piece of output.
class CRtpStreamConv final : public ContainerConv {
  public:
    explicit CRtpStreamConv(IOutput& output)
        : ContainerConv({Avpack::SG_STREAM_TYPE_RTP, ContainerStyle::kNoB}, output) {}

    bool StreamConv(std::span<const uint8_t> source, const CONV_FRAME_INFO& info) override;

    // The settings with the last packet's sequence number.
    bool GetParam(Avpack::SGRtpPackageParam& params) const;
    // The same as SetParam takes them: with the next packet's number.
    bool GetParamToSet(Avpack::SGRtpPackageParam& params) const;
    bool SetParam(const Avpack::SGRtpPackageParam& params);

  private:
    // The last picture's time, in 90 kHz ticks. Files and raw streams tell none: there it goes on
    // with the frame rate.
    int64_t m_nTime = -1;  // none yet
    int m_nFrameRate = 25;
};

}  // namespace Norvale::Avremux
