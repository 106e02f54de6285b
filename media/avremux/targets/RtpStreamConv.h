#pragma once

#include "media/avremux/targets/ContainerConv.h"

namespace Norvale::Avremux {

// RTP packets, one a piece of output.
class CRtpStreamConv final : public ContainerConv {
  public:
    explicit CRtpStreamConv(IOutput& output)
        : ContainerConv({Avpack::SG_STREAM_TYPE_RTP, ContainerStyle::kNoB}, output) {}

    // `params.sequence_number` is the next packet's, in both directions.
    bool GetParam(Avpack::SGRtpPackageParam& params) const;
    bool SetParam(const Avpack::SGRtpPackageParam& params);
};

}  // namespace Norvale::Avremux
