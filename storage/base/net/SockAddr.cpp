#include "storage/base/net/SockAddr.h"

#include <arpa/inet.h>
#include <netdb.h>

#include <algorithm>
#include <cstring>
#include <iterator>

#include "storage/base/net/GetHostByName.h"
#include "storage/base/net/Log.h"

namespace Norvale::NetFramework {

namespace {

constexpr unsigned kLookupLimit = 2000;  // milliseconds

struct PortRange {
    unsigned short first, last;
};
constexpr PortRange reserved_port[] = {
    {0, 1024},    {1900, 1900}, {3800, 3800},   {5000, 5000},   {5050, 5050},
    {8090, 8121}, {9999, 9999}, {37776, 37778}, {37780, 37880}, {39999, 39999},
};

template <typename Address>
bool lookUp(const char* name, int family, Address& out) {
    bool found = CGetHostByName::Instance()->GetAddressInfo(
        name, family, reinterpret_cast<sockaddr*>(&out), sizeof out, kLookupLimit);
    CGetHostByName::Destroy();
    return found;
}

}  // namespace

bool CSockAddr::IsReserved() const {
    if (m_type != SOCKADDR_TYPE_IPV4) return false;
    unsigned short port = static_cast<const CSockAddrIPv4*>(this)->GetPort();
    return std::any_of(std::begin(reserved_port), std::end(reserved_port), [port](PortRange range) {
        return port >= range.first && port <= range.last;
    });
}

CSockAddrIPv4::CSockAddrIPv4() : CSockAddr(SOCKADDR_TYPE_IPV4) {}
CSockAddrIPv4::CSockAddrIPv4(unsigned ip, unsigned short port) : CSockAddrIPv4() {
    SetAddr(ip, port);
}
CSockAddrIPv4::CSockAddrIPv4(const char* ip, unsigned short port) : CSockAddrIPv4() {
    SetAddr(ip, port);
}
CSockAddrIPv4::CSockAddrIPv4(const sockaddr_in& address) : CSockAddrIPv4() {
    SetAddr(address);
}

sockaddr* CSockAddrIPv4::GetAddr(sockaddr* out) const {
    memcpy(out, &m_address, sizeof m_address);
    return out;
}

bool CSockAddrIPv4::IsValid() const {
    return GetIp() != INADDR_BROADCAST || GetPort() != 0;
}

char* CSockAddrIPv4::GetIpStr(char* buffer, unsigned length) const {
    if (!buffer || length < 7) return nullptr;
    char text[INET_ADDRSTRLEN];
    inet_ntop(AF_INET, &m_address.sin_addr, text, sizeof text);
    size_t size = std::min<size_t>(strlen(text), length - 1);
    memcpy(buffer, text, size);
    buffer[size] = 0;
    return buffer;
}

int CSockAddrIPv4::SetIp(unsigned ip) {
    m_address.sin_family = AF_INET;
    m_address.sin_addr.s_addr = htonl(ip);
    return 0;
}

int CSockAddrIPv4::SetIp(const char* ip) {
    if (!ip || !*ip) return SetIp(INADDR_ANY);
    if (strchr(ip, ':')) {
        // Of all texts with a colon only a mapped address (::ffff:10.1.2.3) is one of ours.
        in6_addr address;
        if (!strstr(ip, "::") || inet_pton(AF_INET6, ip, &address) != 1) return -1;
        if (!IN6_IS_ADDR_V4MAPPED(&address)) return -1;
        uint32_t mapped;
        memcpy(&mapped, &address.s6_addr[12], sizeof mapped);
        return SetIp(ntohl(mapped));
    }
    in_addr_t address = inet_addr(ip);
    if (address != INADDR_NONE) return SetIp(ntohl(address));
    sockaddr_in found{};
    if (!lookUp(ip, AF_INET, found)) return -1;
    return SetIp(ntohl(found.sin_addr.s_addr));
}

int CSockAddrIPv4::SetPort(unsigned short port) {
    m_address.sin_port = htons(port);
    return 0;
}

int CSockAddrIPv4::SetAddr(unsigned ip, unsigned short port) {
    SetIp(ip);
    return SetPort(port);
}

int CSockAddrIPv4::SetAddr(const char* ip, unsigned short port) {
    return SetIp(ip) == 0 ? SetPort(port) : -1;
}

int CSockAddrIPv4::SetAddr(const sockaddr_in& address) {
    m_address = address;
    return 0;
}

bool CSockAddrIPv4::operator==(const CSockAddrIPv4& other) const {
    return IsValid() && other.IsValid() && GetIp() == other.GetIp() && GetPort() == other.GetPort();
}

CSockAddrIPv6::CSockAddrIPv6() : CSockAddr(SOCKADDR_TYPE_IPV6) {}
CSockAddrIPv6::CSockAddrIPv6(const char* ip, unsigned short port) : CSockAddrIPv6() {
    SetAddr(ip, port);
}
CSockAddrIPv6::CSockAddrIPv6(const sockaddr_in6* address) : CSockAddrIPv6() {
    SetAddr(address);
}

sockaddr* CSockAddrIPv6::GetAddr(sockaddr* out) const {
    memcpy(out, &m_address, sizeof m_address);
    return out;
}

bool CSockAddrIPv6::IsValid() const {
    return GetPort() != 0 && !IN6_IS_ADDR_UNSPECIFIED(&m_address.sin6_addr);
}

char* CSockAddrIPv6::GetIpStr(char* buffer, unsigned length) const {
    if (!buffer || length < 17) return nullptr;
    int error = getnameinfo(reinterpret_cast<const sockaddr*>(&m_address), sizeof m_address, buffer,
                            length, nullptr, 0, NI_NUMERICHOST);
    if (error == 0) return buffer;
    NET_ERROR("%s : getaddrinfo error:%s", __func__, gai_strerror(error));
    return nullptr;
}

int CSockAddrIPv6::SetIp(const char* ip) {
    if (!ip) return -1;
    sockaddr_in6 found{};
    found.sin6_family = AF_INET6;
    if (inet_pton(AF_INET6, ip, &found.sin6_addr) != 1 && !lookUp(ip, AF_INET6, found)) {
        sockaddr_in ipv4{};
        if (!lookUp(ip, AF_INET, ipv4)) return -1;
        found = {};
        found.sin6_family = AF_INET6;
        found.sin6_addr.s6_addr[10] = found.sin6_addr.s6_addr[11] = 0xff;
        memcpy(&found.sin6_addr.s6_addr[12], &ipv4.sin_addr, sizeof ipv4.sin_addr);
    }
    found.sin6_port = m_address.sin6_port;
    m_address = found;
    return 0;
}

int CSockAddrIPv6::SetPort(unsigned short port) {
    m_address.sin6_family = AF_INET6;
    m_address.sin6_port = htons(port);
    return 0;
}

int CSockAddrIPv6::SetAddr(const char* ip, unsigned short port) {
    m_address = {};
    return SetIp(ip) == 0 ? SetPort(port) : -1;
}

int CSockAddrIPv6::SetAddr(const sockaddr_in6* address) {
    if (!address || address->sin6_family != AF_INET6) return -1;
    m_address = *address;
    return 0;
}

bool CSockAddrIPv6::operator==(const CSockAddrIPv6& other) const {
    return IsValid() && other.IsValid() && m_address.sin6_family == other.m_address.sin6_family &&
           m_address.sin6_port == other.m_address.sin6_port &&
           IN6_ARE_ADDR_EQUAL(&m_address.sin6_addr, &other.m_address.sin6_addr);
}

}  // namespace Norvale::NetFramework
