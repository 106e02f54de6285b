// The settings of an RTP source, by their keys. Those of a target are its own.
#include "media/avremux/Conversion.h"
#include "media/avremux/core/ParamKeys.h"

namespace Norvale::Avremux {
namespace {

constexpr ParamKey<SP_RTP_PARSER_PARAM> kKeys[] = {
    {"parser_rtp_payload_type", &SP_RTP_PARSER_PARAM::payload_type},
    {"parser_rtp_encode_type", &SP_RTP_PARSER_PARAM::encode_type},
    {"parser_rtp_audio_channels", &SP_RTP_PARSER_PARAM::audio_channels},
    {"parser_rtp_audio_sample_rate", &SP_RTP_PARSER_PARAM::audio_sample_rate},
    {"parser_rtp_channel_count", &SP_RTP_PARSER_PARAM::channel_count},
    {"parser_rtp_channel_id", &SP_RTP_PARSER_PARAM::channel_id},
    {"parser_rtp_discard_flag", &SP_RTP_PARSER_PARAM::discard_flag},
};

bool readSource(void* parser, SP_RTP_PARSER_PARAM& params) {
    unsigned length = sizeof params;
    params = {};
    const int error = SP_GetParam(parser, SP_PARAM_RTPTYPE_PARSER, &params, &length);
    params.struct_size = sizeof params;
    return error == SP_SUCCESS;
}

}  // namespace

int Conversion::GetParam(std::string_view key, int64_t& value) const {
    if (!m_isRtpSource) return m_converter->GetParam(key, value);
    SP_RTP_PARSER_PARAM params;
    if (!readSource(m_parser.get(), params)) return SCERR_Param;
    getByKey(kKeys, key, params, value);
    return SCERR_NoError;
}

int Conversion::SetParam(std::string_view key, int64_t value) {
    if (!m_isRtpSource) return m_converter->SetParam(key, value);
    SP_RTP_PARSER_PARAM params;
    if (!readSource(m_parser.get(), params)) return SCERR_Param;
    setByKey(kKeys, key, params, value);
    const int error = SP_SetParam(m_parser.get(), SP_PARAM_RTPTYPE_PARSER, &params, sizeof params);
    return error == SP_SUCCESS ? SCERR_NoError : SCERR_Param;
}

}  // namespace Norvale::Avremux
