#include "media/avremux/targets/RtpStreamConv.h"

namespace Norvale::Avremux {

using namespace Avpack;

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
