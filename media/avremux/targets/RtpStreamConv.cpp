#include "media/avremux/targets/RtpStreamConv.h"

#include <cstring>

#include "media/avremux/core/ParamKeys.h"

namespace Norvale::Avremux {

using namespace Avpack;

namespace {

constexpr ParamKey<SGRtpPackageParam> kKeys[] = {
    {"package_rtp_payload_type", &SGRtpPackageParam::payload_type},
    {"package_rtp_sequence_number", &SGRtpPackageParam::sequence_number},
    {"package_rtp_ssrc", &SGRtpPackageParam::ssrc},
    {"package_rtp_timestamp", &SGRtpPackageParam::timestamp},
    {"package_rtp_max_packet_length", &SGRtpPackageParam::max_packet_length},
    {"package_rtp_audio_sample", &SGRtpPackageParam::audio_sample},
};
// Callers know this one by two names.
constexpr std::string_view kOutputAllToGet = "packet_rtp_all_output_flag";
constexpr std::string_view kOutputAllToSet = "package_rtp_all_output_flag";

struct DataKey {
    std::string_view name;
    uint8_t* SGRtpPackageParam::*data;
    uint32_t SGRtpPackageParam::*length;
};
constexpr DataKey kDataKeys[] = {
    {"package_rtp_custom_data", &SGRtpPackageParam::custom_data,
     &SGRtpPackageParam::custom_data_length},
    {"package_rtp_extension_data", &SGRtpPackageParam::extension_data,
     &SGRtpPackageParam::extension_data_length},
};

}  // namespace

bool CRtpStreamConv::read(SGRtpPackageParam& params) const {
    unsigned size = sizeof params;
    params = {};
    return SG_GetParam(writer(), SG_RTP_PARAM_TYPE_PACKAGE, &params, &size) == SG_ERR_NOERR;
}

template <class Change>
int CRtpStreamConv::set(Change change) {
    SGRtpPackageParam params;
    if (!read(params)) return SCERR_Param;
    params.sequence_number = (params.sequence_number + 1) & 0xFFFF;
    change(params);
    const int error = SG_SetParam(writer(), SG_RTP_PARAM_TYPE_PACKAGE, &params, sizeof params);
    return error == SG_ERR_NOERR ? SCERR_NoError : SCERR_Param;
}

int CRtpStreamConv::GetParam(std::string_view key, int64_t& value) const {
    SGRtpPackageParam params;
    if (!read(params)) return SCERR_Param;
    getByKey(kKeys, key, params, value);
    if (key == kOutputAllToGet) value = params.rtp_output_all_flag;
    return SCERR_NoError;
}

int CRtpStreamConv::SetParam(std::string_view key, int64_t value) {
    return set([&](SGRtpPackageParam& params) {
        setByKey(kKeys, key, params, value);
        if (key == kOutputAllToSet) params.rtp_output_all_flag = static_cast<uint32_t>(value);
    });
}

int CRtpStreamConv::GetExtInfo(std::string_view key, void* buffer, uint32_t& length) const {
    SGRtpPackageParam params;
    if (!read(params)) return SCERR_Param;
    for (const DataKey& known : kDataKeys) {
        if (known.name != key) continue;
        const uint32_t size = params.*known.length;
        const bool fits = size <= length;
        if (fits && size) std::memcpy(buffer, params.*known.data, size);
        length = fits ? size : 0;
    }
    return SCERR_NoError;
}

int CRtpStreamConv::SetExtInfo(std::string_view key, const void* data, uint32_t length) {
    return set([&](SGRtpPackageParam& params) {
        for (const DataKey& known : kDataKeys) {
            if (known.name != key) continue;
            params.*known.data = static_cast<uint8_t*>(const_cast<void*>(data));
            params.*known.length = length;
        }
    });
}

}  // namespace Norvale::Avremux
