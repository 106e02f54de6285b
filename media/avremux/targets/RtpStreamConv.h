#pragma once

#include "media/avremux/targets/ContainerConv.h"

namespace Norvale::Avremux {

// RTP packets, one a piece of output. Their settings have keys that begin with "package_rtp_".
class CRtpStreamConv final : public ContainerConv {
  public:
    explicit CRtpStreamConv(IOutput& output)
        : ContainerConv({Avpack::SG_STREAM_TYPE_RTP, ContainerStyle::kNoB}, output) {}

    int GetParam(std::string_view key, int64_t& value) const override;
    int SetParam(std::string_view key, int64_t value) override;
    int GetExtInfo(std::string_view key, void* buffer, uint32_t& length) const override;
    int SetExtInfo(std::string_view key, const void* data, uint32_t length) override;

  private:
    // The settings with the last packet's sequence number.
    bool read(Avpack::SGRtpPackageParam& params) const;
    // Lets `change` work on the settings as they are set: with the next packet's number.
    template <class Change>
    int set(Change change);
};

}  // namespace Norvale::Avremux
