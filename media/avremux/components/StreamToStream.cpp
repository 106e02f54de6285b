#include "media/avremux/components/StreamToStream.h"

namespace Norvale::Avremux {
namespace {

int sourceType(std::string_view name) {
    return name == "rtp" || name == "RTP" ? SP_STREAM_TYPE_RTP : SP_STREAM_TYPE_UNKNOWN;
}

}  // namespace

CStreamToStream::CStreamToStream(const Infra::CString& streamType, const Infra::CString& target)
    : m_dstType(streamTarget(target)) {
    if (m_dstType == SC_TS_NEW || m_dstType == SC_PS_NEW)
        FrameConversion::Open2(m_dstType, m_frameHandle);
    else
        Conversion::Open(m_dstType, packetCallback, this, m_scHandle, sourceType(streamType));
}

void CStreamToStream::packetCallback(unsigned char* data, int length, void* user) {
    auto& self = *static_cast<CStreamToStream*>(user);
    auto& packets = self.m_packets;
    if (self.m_dstType == SC_RTP || packets.size() == self.m_taken) packets.emplace_back();
    packets.back().insert(packets.back().end(), data, data + length);
}

bool CStreamToStream::put(const void* data, unsigned length) {
    if (!length || !data || !m_scHandle) return false;
    // What was given out is good until now.
    m_packets.erase(m_packets.begin(), m_packets.begin() + static_cast<ptrdiff_t>(m_taken));
    m_taken = 0;
    m_scHandle->InputData(data, static_cast<int>(length));
    return true;
}

bool CStreamToStream::get(Memory::TSharedPtr<IAvremuxData>& data) {
    if (m_taken == m_packets.size()) return false;
    const std::vector<uint8_t>& packet = m_packets[m_taken++];
    data.reset(new CAvremuxDataImpl(packet.data(), static_cast<uint32_t>(packet.size())));
    return true;
}

bool CStreamToStream::setParam(const char* key, long value) {
    if (!key) return false;
    if (m_scHandle) m_scHandle->SetParam(key, value);
    return true;
}

bool CStreamToStream::getParam(const char* key, long& value) {
    if (!key) return false;
    if (m_scHandle) m_scHandle->GetParam(key, value);
    return true;
}

bool CStreamToStream::setExtInfo(const char* key, const void* data, unsigned length) {
    if (!key || !data) return false;
    if (!m_scHandle) return true;
    if (key == std::string_view("encryptkey_aes"))
        m_scHandle->SetEncryptKey(SP_ENCRYPT_AES, data, static_cast<int>(length));
    else
        m_scHandle->SetExtInfo(key, data, length);
    return true;
}

bool CStreamToStream::getExtInfo(const char* key, void* buffer, unsigned& length) {
    if (!buffer || !key || !length) return false;
    if (m_scHandle) m_scHandle->GetExtInfo(key, buffer, length);
    return true;
}

bool CStreamToStream::putOneFrame(const void* data, unsigned length) {
    return data && length && m_frameHandle &&
           m_frameHandle->PutOneFrame(data, length) == SCERR_NoError;
}

bool CStreamToStream::getOneFrame(Memory::CPacket& packet) {
    return m_frameHandle && m_frameHandle->GetOneFrame(packet) == SCERR_NoError;
}

}  // namespace Norvale::Avremux
