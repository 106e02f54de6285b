#include "media/avsplit/streams/RTPStream.h"

#include <string_view>
#include <utility>

#include "media/avsplit/framework/LogicData.h"

namespace Norvale::Avsplit {

int CRTPStream::ParseData(CLogicData* window, IFrameCallBack* receiver) {
    m_replaced.clear();
    if (!window || !receiver || !m_pMediaContainer) return SP_ERROR_PARAMETER;
    const int size = window->Size();
    const uint8_t* start = window->GetData(0, size);
    if (!start) return SP_ERROR_PARAMETER;
    const std::span<const uint8_t> bytes(start, static_cast<size_t>(size));
    if (!RtpPacket::isRtp(bytes, m_nPayloadType)) return SP_ERROR_PARAMETER;
    const std::optional<RtpPacket> packet = RtpPacket::read(bytes);
    if (!packet) {
        m_pMediaContainer->Clear();
        return SP_ERROR_PARAMETER;
    }
    if (IsRepeated(packet->sequence, bytes)) return SP_SUCCESS;
    m_pMediaContainer->Push(*packet, *receiver);
    if (packet->isLast || m_pMediaContainer->IsImmediate()) m_pMediaContainer->Decode(*receiver);
    return SP_SUCCESS;
}

int CRTPStream::FlushBuffer(CLogicData*, IFrameCallBack* receiver) {
    if (receiver && m_pMediaContainer) m_pMediaContainer->Flush(*receiver);
    return SP_SUCCESS;
}

bool CRTPStream::IsRepeated(uint16_t sequence, std::span<const uint8_t> packet) {
    // Not by its number alone, should a sender not count its packets.
    const std::string_view bytes(reinterpret_cast<const char*>(packet.data()), packet.size());
    const size_t hash = std::hash<std::string_view>{}(bytes);
    return std::exchange(m_recent[sequence % m_recent.size()], hash) == hash;
}

// Null for an unknown key, and for those of the container while there is none.
long* CRTPStream::FindSetting(std::string_view key) {
    using Settings = CRTPMediaContainer::Settings;
    constexpr std::pair<std::string_view, long Settings::*> kSettings[] = {
        {"rtp_audio_sample", &Settings::audioSampleRate},
        {"rtp_audio_channels", &Settings::audioChannels},
        {"rtp_channel_count", &Settings::channelCount},
        {"rtp_channel_id", &Settings::channelId},
        {"rtp_discard_flag", &Settings::discardFlag},
    };
    if (key == "rtp_payload_type") return &m_nPayloadType;
    if (key == "rtp_encode_type") return &m_nEncodeType;
    if (!m_pMediaContainer) return nullptr;
    for (const auto& [name, setting] : kSettings)
        if (key == name) return &(m_pMediaContainer->settings.*setting);
    return nullptr;
}

int CRTPStream::GetParam(const char* key, long& value) {
    if (const long* setting = FindSetting(key)) value = *setting;
    return 1;
}

int CRTPStream::SetParam(const char* key, long value) {
    long* setting = FindSetting(key);
    if (setting) *setting = value;
    if (setting == &m_nEncodeType) {
        m_recent = {};
        m_replaced.push_back(
            std::exchange(m_pMediaContainer, CRTPMediaContainer::CreateMediaContainer(value)));
    }
    return 1;
}

}  // namespace Norvale::Avsplit
