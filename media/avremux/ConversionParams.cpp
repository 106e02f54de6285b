// The settings of RTP sources and targets, by their keys.
#include <cstring>

#include "media/avremux/Conversion.h"
#include "media/avremux/targets/RtpStreamConv.h"

namespace Norvale::Avremux {

using Avpack::SGRtpPackageParam;

namespace {

template <class Record>
struct Key {
    std::string_view name;
    uint32_t Record::*field;
};

constexpr Key<SP_RTP_PARSER_PARAM> kSourceKeys[] = {
    {"parser_rtp_payload_type", &SP_RTP_PARSER_PARAM::payload_type},
    {"parser_rtp_encode_type", &SP_RTP_PARSER_PARAM::encode_type},
    {"parser_rtp_audio_channels", &SP_RTP_PARSER_PARAM::audio_channels},
    {"parser_rtp_audio_sample_rate", &SP_RTP_PARSER_PARAM::audio_sample_rate},
    {"parser_rtp_channel_count", &SP_RTP_PARSER_PARAM::channel_count},
    {"parser_rtp_channel_id", &SP_RTP_PARSER_PARAM::channel_id},
    {"parser_rtp_discard_flag", &SP_RTP_PARSER_PARAM::discard_flag},
};

constexpr Key<SGRtpPackageParam> kTargetKeys[] = {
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

template <class Record, size_t n>
void get(const Key<Record> (&keys)[n], std::string_view key, const Record& record, int64_t& value) {
    for (const auto& known : keys)
        if (known.name == key) value = record.*known.field;
}

template <class Record, size_t n>
void set(const Key<Record> (&keys)[n], std::string_view key, Record& record, int64_t value) {
    for (const auto& known : keys)
        if (known.name == key) record.*known.field = static_cast<uint32_t>(value);
}

bool readSource(void* parser, SP_RTP_PARSER_PARAM& params) {
    unsigned length = sizeof params;
    params = {};
    const int error = SP_GetParam(parser, SP_PARAM_RTPTYPE_PARSER, &params, &length);
    params.struct_size = sizeof params;
    return error == SP_SUCCESS;
}

int answer(bool isDone) {
    return isDone ? SCERR_NoError : SCERR_Param;
}

}  // namespace

CRtpStreamConv* Conversion::rtp() const {
    return dynamic_cast<CRtpStreamConv*>(m_converter.get());
}

int Conversion::GetParam(std::string_view key, int64_t& value) const {
    if (m_isRtpSource) {
        SP_RTP_PARSER_PARAM params;
        if (!readSource(m_parser.get(), params)) return SCERR_Param;
        get(kSourceKeys, key, params, value);
    } else if (rtp()) {
        SGRtpPackageParam params;
        if (!rtp()->GetParam(params)) return SCERR_Param;
        get(kTargetKeys, key, params, value);
        if (key == kOutputAllToGet) value = params.rtp_output_all_flag;
    }
    return SCERR_NoError;
}

int Conversion::SetParam(std::string_view key, int64_t value) {
    if (m_isRtpSource) {
        SP_RTP_PARSER_PARAM params;
        if (!readSource(m_parser.get(), params)) return SCERR_Param;
        set(kSourceKeys, key, params, value);
        return answer(SP_SetParam(m_parser.get(), SP_PARAM_RTPTYPE_PARSER, &params,
                                  sizeof params) == SP_SUCCESS);
    }
    if (!rtp()) return SCERR_NoError;
    SGRtpPackageParam params;
    if (!rtp()->GetParamToSet(params)) return SCERR_Param;
    set(kTargetKeys, key, params, value);
    if (key == kOutputAllToSet) params.rtp_output_all_flag = static_cast<uint32_t>(value);
    return answer(rtp()->SetParam(params));
}

int Conversion::GetExtInfo(std::string_view key, void* buffer, uint32_t& length) const {
    if (!rtp()) return SCERR_NoError;
    SGRtpPackageParam params;
    if (!rtp()->GetParam(params)) return SCERR_Param;
    for (const DataKey& known : kDataKeys) {
        if (known.name != key) continue;
        const uint32_t size = params.*known.length;
        const bool fits = size <= length;
        if (fits && size) std::memcpy(buffer, params.*known.data, size);
        length = fits ? size : 0;
    }
    return SCERR_NoError;
}

int Conversion::SetExtInfo(std::string_view key, const void* data, uint32_t length) {
    if (!rtp()) return SCERR_NoError;
    SGRtpPackageParam params;
    if (!rtp()->GetParamToSet(params)) return SCERR_Param;
    for (const DataKey& known : kDataKeys) {
        if (known.name != key) continue;
        params.*known.data = static_cast<uint8_t*>(const_cast<void*>(data));
        params.*known.length = length;
    }
    return answer(rtp()->SetParam(params));
}

}  // namespace Norvale::Avremux
