#pragma once

#include "media/avremux/targets/ContainerConv.h"

namespace Norvale::Avremux {

// RTP packets, one a piece of output.
class CRtpStreamConv final : public ContainerConv {
  public:
    explicit CRtpStreamConv(IOutput& output)
        : ContainerConv({Avpack::SG_STREAM_TYPE_RTP, ContainerStyle::kNoB}, output) {}

    // The settings with the last packet's sequence number.
    bool GetParam(Avpack::SGRtpPackageParam& params) const;
    // The same as SetParam takes them: with the next packet's number.
    bool GetParamToSet(Avpack::SGRtpPackageParam& params) const;
    bool SetParam(const Avpack::SGRtpPackageParam& params);
};

}  // namespace Norvale::Avremux
