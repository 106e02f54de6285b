#include "storage/base/net/SockAddrStorage.h"

#include <cstring>
#include <string_view>

namespace Norvale::NetFramework {

CSockAddrStorage::CSockAddrStorage() : CSockAddr(SOCKADDR_TYPE_STORAGE) {}
CSockAddrStorage::CSockAddrStorage(const char* text, unsigned short port) : CSockAddrStorage() {
    SetAddr(text, port);
}

sockaddr* CSockAddrStorage::GetAddr(sockaddr* out) const {
    if (!out || m_inputType == SOCKADDR_TYPE_NONE) return nullptr;
    if (m_inputType == SOCKADDR_TYPE_IPV4)
        memcpy(out, &m_ipv4, sizeof m_ipv4);
    else
        memcpy(out, &m_ipv6, sizeof m_ipv6);
    return out;
}

int CSockAddrStorage::GetAddrLen() const {
    switch (m_inputType) {
        case SOCKADDR_TYPE_IPV4:
            return sizeof m_ipv4;
        case SOCKADDR_TYPE_IPV6:
            return sizeof m_ipv6;
        default:
            return 0;
    }
}

bool CSockAddrStorage::IsValid() const {
    return m_inputType != SOCKADDR_TYPE_NONE && m_port != 0 && m_text[0] != 0;
}

char* CSockAddrStorage::GetIpStr(char* buffer, unsigned length) const {
    size_t size = strlen(m_text);
    if (!buffer || length <= size || m_realType == SOCKADDR_TYPE_NONE) return nullptr;
    memcpy(buffer, m_text, size + 1);
    return buffer;
}

int CSockAddrStorage::SetIp(const char* text) {
    if (!text) return -1;
    std::string_view kept = std::string_view(text).substr(0, sizeof m_text - 1);
    memset(m_text, 0, sizeof m_text);
    memcpy(m_text, kept.data(), kept.size());
    bool literalIPv6 = strchr(text, ':');
    m_inputType = literalIPv6 ? SOCKADDR_TYPE_IPV6 : SOCKADDR_TYPE_NONE;
    m_ipv4 = {};  // a text that leads nowhere must not leave the last address behind
    m_ipv6 = {};

    CSockAddrIPv4 ipv4;
    if (!literalIPv6 && ipv4.SetIp(text) == 0) {
        ipv4.SetPort(m_port);
        ipv4.GetAddr(reinterpret_cast<sockaddr*>(&m_ipv4));
        m_realType = m_inputType = SOCKADDR_TYPE_IPV4;
        return 0;
    }
    CSockAddrIPv6 ipv6;
    if (ipv6.SetIp(text) != 0) {
        m_realType = SOCKADDR_TYPE_NONE;
        return -1;
    }
    ipv6.SetPort(m_port);
    ipv6.GetAddr(reinterpret_cast<sockaddr*>(&m_ipv6));
    m_inputType = SOCKADDR_TYPE_IPV6;
    // A mapped address (::ffff:10.1.2.3) is an IPv4 one that the system is given as IPv6.
    if (literalIPv6 && ipv4.SetIp(text) == 0) {
        ipv4.SetPort(m_port);
        ipv4.GetAddr(reinterpret_cast<sockaddr*>(&m_ipv4));
        m_realType = SOCKADDR_TYPE_IPV4;
    } else {
        m_realType = SOCKADDR_TYPE_IPV6;
    }
    return 0;
}

int CSockAddrStorage::SetPort(unsigned short port) {
    m_port = port;
    m_ipv4.sin_port = m_ipv6.sin6_port = htons(port);
    return 0;
}

int CSockAddrStorage::SetAddr(const char* text, unsigned short port) {
    return SetIp(text) == 0 ? SetPort(port) : -1;
}

int CSockAddrStorage::SetAddr(const sockaddr_in* address) {
    if (!address) return -1;
    char text[INET6_ADDRSTRLEN + 16];  // with room for a scope
    if (address->sin_family == AF_INET) {
        CSockAddrIPv4 ipv4(*address);
        return SetAddr(ipv4.GetIpStr(text, sizeof text), ipv4.GetPort());
    }
    if (address->sin_family == AF_INET6) {
        CSockAddrIPv6 ipv6(reinterpret_cast<const sockaddr_in6*>(address));
        return SetAddr(ipv6.GetIpStr(text, sizeof text), ipv6.GetPort());
    }
    return -1;
}

bool CSockAddrStorage::GetRealSockAddr(CSockAddr* out) const {
    if (!out || m_realType == SOCKADDR_TYPE_NONE || out->GetType() != m_realType) return false;
    if (m_realType == SOCKADDR_TYPE_IPV4)
        static_cast<CSockAddrIPv4*>(out)->SetAddr(m_ipv4);
    else
        static_cast<CSockAddrIPv6*>(out)->SetAddr(&m_ipv6);
    return true;
}

bool CSockAddrStorage::operator==(const CSockAddrStorage& other) const {
    return IsValid() && other.IsValid() && m_inputType == other.m_inputType &&
           memcmp(&m_ipv4, &other.m_ipv4, sizeof m_ipv4) == 0 &&
           memcmp(&m_ipv6, &other.m_ipv6, sizeof m_ipv6) == 0;
}

}  // namespace Norvale::NetFramework
