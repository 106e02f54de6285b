#include "media/avremux/targets/RtpStreamConv.h"

#include <algorithm>

namespace Norvale::Avremux {

using namespace Avpack;

bool CRtpStreamConv::StreamConv(std::span<const uint8_t> source, const CONV_FRAME_INFO& info) {
    constexpr int kTicksPerMs = 90;
    if (info.eConvFrameType != CONV_T_AUDIO) {
        if (info.frameRate > 0) m_nFrameRate = info.frameRate;
        m_nTime = m_nTime < 0 ? 0 : m_nTime + 1000 * kTicksPerMs / m_nFrameRate;
        if (info.timestamp) m_nTime = int64_t{info.timestamp} * kTicksPerMs;
    }
    CONV_FRAME_INFO timed = info;
    if (!info.timestamp)
        timed.timestamp = static_cast<int32_t>(std::max<int64_t>(m_nTime, 0) / kTicksPerMs);
    return ContainerConv::StreamConv(source, timed);
}

bool CRtpStreamConv::GetParam(SGRtpPackageParam& params) const {
    unsigned size = sizeof params;
    params = {};
    return SG_GetParam(writer(), SG_RTP_PARAM_TYPE_PACKAGE, &params, &size) == SG_ERR_NOERR;
}

bool CRtpStreamConv::GetParamToSet(SGRtpPackageParam& params) const {
    const bool isRead = GetParam(params);
    params.sequence_number = (params.sequence_number + 1) & 0xFFFF;
    return isRead;
}

bool CRtpStreamConv::SetParam(const SGRtpPackageParam& params) {
    return SG_SetParam(writer(), SG_RTP_PARAM_TYPE_PACKAGE, &params, sizeof params) == SG_ERR_NOERR;
}

}  // namespace Norvale::Avremux
