#include "media/avremux/targets/RtpStreamConv.h"

namespace Norvale::Avremux {

using namespace Avpack;

bool CRtpStreamConv::GetParam(SGRtpPackageParam& params) const {
    unsigned size = sizeof params;
    params = {};
    if (SG_GetParam(writer(), SG_RTP_PARAM_TYPE_PACKAGE, &params, &size) != SG_ERR_NOERR)
        return false;
    params.sequence_number = (params.sequence_number + 1) & 0xFFFF;  // the writer told the last one
    return true;
}

bool CRtpStreamConv::SetParam(const SGRtpPackageParam& params) {
    return SG_SetParam(writer(), SG_RTP_PARAM_TYPE_PACKAGE, &params, sizeof params) == SG_ERR_NOERR;
}

}  // namespace Norvale::Avremux
