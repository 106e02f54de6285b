#pragma once

#include "storage/base/net/SockAddr.h"

namespace Norvale::NetFramework {

// An address as it was written (IPv4, IPv6 or a host name) with what it resolved to.
class CSockAddrStorage : public CSockAddr {
  public:
    CSockAddrStorage();
    CSockAddrStorage(const char* text, unsigned short port);

    sockaddr* GetAddr(sockaddr* out) const override;
    int GetAddrLen() const override;
    bool IsValid() const override;

    unsigned short GetPort() const { return IsValid() ? m_port : 0; }
    int GetRealType() const { return m_realType; }
    int GetInputType() const { return IsValid() ? m_inputType : 0; }
    char* GetIpStr(char* buffer, unsigned length) const;  // the kept text; null unless it fits

    int SetIp(const char* text);
    int SetPort(unsigned short port);
    int SetAddr(const char* text, unsigned short port);
    int SetAddr(const sockaddr_in* address);  // may point to an IPv6 address

    // Sets an IPv4 or IPv6 address, whichever this one resolved to; false for the other.
    bool GetRealSockAddr(CSockAddr* out) const;

    bool operator==(const CSockAddrStorage& other) const;  // the same address and port

  private:
    int m_realType = SOCKADDR_TYPE_NONE;
    int m_inputType = SOCKADDR_TYPE_NONE;  // the family that the system calls get
    char m_text[48] = {};                  // to show: a longer name is cut
    unsigned short m_port = 0;
    sockaddr_in6 m_ipv6{};
    sockaddr_in m_ipv4{};
};

}  // namespace Norvale::NetFramework
