#pragma once

#include <cstdint>
#include <string_view>

#include "media/avpack/rtppacket/RtpPacket.h"

// The settings of the RTP writer as the C interface and the component pass them.
namespace Norvale::Avpack {

// The record's pointers lead to the writer's own bytes.
void getRtpParams(CRtpPacket& rtp, SGRtpPackageParam& params);
// False, with nothing set, when the custom data is too long.
bool setRtpParams(CRtpPacket& rtp, const SGRtpPackageParam& params);

// One setting by its name. Unknown names have no effect.
void getRtpParam(CRtpPacket& rtp, std::string_view key, int64_t& value);
void setRtpParam(CRtpPacket& rtp, std::string_view key, int64_t value);

}  // namespace Norvale::Avpack
