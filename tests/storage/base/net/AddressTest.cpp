#include <arpa/inet.h>
#include <gtest/gtest.h>

#include <cstring>

#include "storage/base/net/SockAddrStorage.h"

using namespace Norvale::NetFramework;

namespace {

template <typename Address>
std::string text(const Address& address) {
    char buffer[64];
    const char* result = address.GetIpStr(buffer, sizeof buffer);
    return result ? result : "(null)";
}

sockaddr_in6 raw(const CSockAddr& address) {
    sockaddr_in6 result{};
    address.GetAddr(reinterpret_cast<sockaddr*>(&result));
    return result;
}

}  // namespace

TEST(SockAddr, StorageAddressTakesItsFamilyFromTheText) {
    struct {
        const char* text;
        int input, real, length;
    } const cases[] = {
        {"10.1.2.3", 1, 1, 16},
        {"fe80::1", 2, 2, 28},
        {"2001:db8:0:0:0:0:0:1", 2, 2, 28},
        {"::ffff:10.1.2.3", 2, 1, 28},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.text);
        CSockAddrStorage address(c.text, 8000);
        EXPECT_TRUE(address.IsValid());
        EXPECT_EQ(address.GetInputType(), c.input);
        EXPECT_EQ(address.GetRealType(), c.real);
        EXPECT_EQ(address.GetAddrLen(), c.length);
        EXPECT_EQ(address.GetPort(), 8000);
        EXPECT_EQ(text(address), c.text);
        // The port reaches whatever the system is given.
        EXPECT_EQ(ntohs(raw(address).sin6_port), 8000);
        EXPECT_TRUE(address == CSockAddrStorage(c.text, 8000));
        EXPECT_FALSE(address == CSockAddrStorage(c.text, 8001));
    }
    char buffer[9];
    CSockAddrStorage address("10.1.2.3", 8000);
    EXPECT_STREQ(address.GetIpStr(buffer, 9), "10.1.2.3");
    EXPECT_EQ(address.GetIpStr(buffer, 8), nullptr);
}

TEST(SockAddr, UnsetStorageAddress) {
    CSockAddrStorage address;
    sockaddr_in out;
    EXPECT_FALSE(address.IsValid());
    EXPECT_EQ(address.GetPort(), 0);
    EXPECT_EQ(address.GetInputType(), 0);
    EXPECT_EQ(address.GetAddr(reinterpret_cast<sockaddr*>(&out)), nullptr);
    EXPECT_EQ(address.SetIp(nullptr), -1);
    CSockAddrIPv4 real;
    EXPECT_FALSE(address.GetRealSockAddr(&real));
}

TEST(SockAddr, StorageAddressFromAndToSystemAddresses) {
    CSockAddrIPv6 ipv6("fe80::1", 9000);
    sockaddr_in6 system = raw(ipv6);
    CSockAddrStorage address;
    EXPECT_EQ(address.SetAddr(reinterpret_cast<const sockaddr_in*>(&system)), 0);
    EXPECT_EQ(text(address), "fe80::1");
    EXPECT_EQ(address.GetPort(), 9000);

    CSockAddrIPv6 real;
    EXPECT_TRUE(address.GetRealSockAddr(&real));
    EXPECT_TRUE(real == ipv6);
    CSockAddrIPv4 other;
    EXPECT_FALSE(address.GetRealSockAddr(&other));

    system.sin6_family = AF_UNIX;
    EXPECT_EQ(address.SetAddr(reinterpret_cast<const sockaddr_in*>(&system)), -1);
}

TEST(SockAddr, IPv4Texts) {
    CSockAddrIPv4 address(0x0a010203, 80);
    EXPECT_EQ(text(address), "10.1.2.3");
    EXPECT_EQ(address.SetIp("::1"), -1);
    EXPECT_EQ(address.GetIp(), 0x0a010203u);
    EXPECT_EQ(address.SetIp("::ffff:1.2.3.4"), 0);
    EXPECT_EQ(address.GetIp(), 0x01020304u);
    EXPECT_EQ(address.SetIp(""), 0);
    EXPECT_EQ(address.GetIp(), 0u);
    EXPECT_TRUE(CSockAddrIPv4().IsValid());
    EXPECT_FALSE(CSockAddrIPv4(0xffffffff, 0).IsValid());

    char buffer[7];
    EXPECT_STREQ(CSockAddrIPv4("192.168.1.1", 1).GetIpStr(buffer, 7), "192.16");
    EXPECT_EQ(address.GetIpStr(buffer, 6), nullptr);
}

TEST(SockAddr, ReservedPorts) {
    struct {
        unsigned short port;
        bool reserved;
    } const cases[] = {{80, true},    {1024, true},   {1025, false}, {1900, true},   {8089, false},
                       {8121, true},  {8122, false},  {37778, true}, {37779, false}, {37780, true},
                       {37880, true}, {37881, false}, {39999, true}};
    for (auto c : cases) EXPECT_EQ(CSockAddrIPv4(1, c.port).IsReserved(), c.reserved) << c.port;
    EXPECT_FALSE(CSockAddrIPv6("::1", 80).IsReserved());
}
