#include "media/avpack/rtppacket/RtpParams.h"

#include <climits>

namespace Norvale::Avpack {
namespace {

struct Key {
    std::string_view name;
    uint32_t RtpSettings::*field;
};
constexpr Key kKeys[] = {
    {"max_rtp_packet_length", &RtpSettings::maxPacketSize},
    {"rtp_timestamp", &RtpSettings::timestamp},
    {"rtp_ssrc", &RtpSettings::ssrc},
    {"rtp_audio_sample", &RtpSettings::audioSample},
    {"rtp_payload_type", &RtpSettings::payloadType},
    {"rtp_packet_output_all_flag", &RtpSettings::outputAll},
};
// Set: the number of the next packet. Got: that of the last one.
constexpr std::string_view kSequenceNumber = "rtp_sequence_number";

}  // namespace

void getRtpParams(CRtpPacket& rtp, SGRtpPackageParam& params) {
    const RtpSettings& settings = rtp.settings();
    const void* extension;
    int extensionLength;
    rtp.GetParam(extension, extensionLength);
    params.struct_size = sizeof params;
    params.max_packet_length = settings.packetSize();
    params.sequence_number = rtp.sequenceNumber();
    params.timestamp = settings.timestamp;
    params.ssrc = settings.ssrc;
    params.audio_sample = settings.audioSample;
    params.payload_type = settings.payloadType;
    params.extension_data = static_cast<uint8_t*>(const_cast<void*>(extension));
    params.extension_data_length = static_cast<uint32_t>(extensionLength);
    params.custom_data = const_cast<uint8_t*>(rtp.GetHeader().data());
    params.custom_data_length = static_cast<uint32_t>(rtp.GetHeader().size());
    params.rtp_output_all_flag = settings.outputAll;
}

bool setRtpParams(CRtpPacket& rtp, const SGRtpPackageParam& params) {
    if (params.extension_data_length > INT_MAX ||
        !rtp.AppendHeader(params.custom_data, params.custom_data_length))
        return false;
    rtp.SetParam(params.extension_data, static_cast<int>(params.extension_data_length));
    rtp.setNextSequenceNumber(static_cast<uint16_t>(params.sequence_number));
    rtp.settings() = {.maxPacketSize = params.max_packet_length,
                      .timestamp = params.timestamp,
                      .ssrc = params.ssrc,
                      .audioSample = params.audio_sample,
                      .payloadType = params.payload_type,
                      .outputAll = params.rtp_output_all_flag};
    return true;
}

void getRtpParam(CRtpPacket& rtp, std::string_view key, int64_t& value) {
    if (key == kSequenceNumber) value = rtp.sequenceNumber();
    for (const Key& known : kKeys)
        if (key == known.name) value = rtp.settings().*known.field;
    if (key == kKeys[0].name) value = rtp.settings().packetSize();
}

void setRtpParam(CRtpPacket& rtp, std::string_view key, int64_t value) {
    if (key == kSequenceNumber) rtp.setNextSequenceNumber(static_cast<uint16_t>(value));
    for (const Key& known : kKeys)
        if (key == known.name) rtp.settings().*known.field = static_cast<uint32_t>(value);
}

}  // namespace Norvale::Avpack
