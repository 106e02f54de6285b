#pragma once

#include <netinet/in.h>

namespace Norvale::NetFramework {

enum SockAddrType {
    SOCKADDR_TYPE_NONE = 0,
    SOCKADDR_TYPE_IPV4 = 1,
    SOCKADDR_TYPE_IPV6 = 2,
    SOCKADDR_TYPE_STORAGE = 3,
};

// A socket address. Ports are given and returned in host byte order. Wherever an address is set
// from text, the text may be a host name, whose lookup can take seconds. Results: 0 or -1.
class CSockAddr {
  public:
    virtual ~CSockAddr() = default;
    virtual sockaddr* GetAddr(sockaddr* out) const = 0;  // out has room for GetAddrLen bytes
    virtual int GetAddrLen() const = 0;
    virtual bool IsValid() const = 0;

    int GetType() const { return m_type; }
    bool IsReserved() const;  // an IPv4 port that the platform keeps for itself

  protected:
    explicit CSockAddr(int type) : m_type(type) {}
    CSockAddr(const CSockAddr&) = default;
    CSockAddr& operator=(const CSockAddr&) = default;

    int m_type;
};

class CSockAddrIPv4 : public CSockAddr {
  public:
    CSockAddrIPv4();
    CSockAddrIPv4(unsigned ip, unsigned short port);  // host order
    CSockAddrIPv4(const char* ip, unsigned short port);
    explicit CSockAddrIPv4(const sockaddr_in& address);

    sockaddr* GetAddr(sockaddr* out) const override;
    int GetAddrLen() const override { return sizeof m_address; }
    bool IsValid() const override;

    unsigned GetIp() const { return ntohl(m_address.sin_addr.s_addr); }
    unsigned short GetPort() const { return ntohs(m_address.sin_port); }
    char* GetIpStr(char* buffer, unsigned length) const;  // null when it is too small for any

    int SetIp(unsigned ip);
    int SetIp(const char* ip);  // no text: 0.0.0.0
    int SetPort(unsigned short port);
    int SetAddr(unsigned ip, unsigned short port);
    int SetAddr(const char* ip, unsigned short port);
    int SetAddr(const sockaddr_in& address);

    bool operator==(const CSockAddrIPv4& other) const;

  private:
    sockaddr_in m_address{};
};

class CSockAddrIPv6 : public CSockAddr {
  public:
    CSockAddrIPv6();
    CSockAddrIPv6(const char* ip, unsigned short port);
    explicit CSockAddrIPv6(const sockaddr_in6* address);

    sockaddr* GetAddr(sockaddr* out) const override;
    int GetAddrLen() const override { return sizeof m_address; }
    bool IsValid() const override;

    unsigned short GetPort() const { return ntohs(m_address.sin6_port); }
    char* GetIpStr(char* buffer, unsigned length) const;

    int SetIp(const char* ip);  // a host with an IPv4 address only gives its mapped form
    int SetPort(unsigned short port);
    int SetAddr(const char* ip, unsigned short port);
    int SetAddr(const sockaddr_in6* address);

    bool operator==(const CSockAddrIPv6& other) const;

  private:
    sockaddr_in6 m_address{};
};

}  // namespace Norvale::NetFramework
