#include <gtest/gtest.h>
#include <netdb.h>

#include <atomic>
#include <cstring>
#include <thread>
#include <vector>

#include "platform/infra/Semaphore.h"
#include "storage/base/net/GetHostByName.h"
#include "storage/base/net/SockAddrStorage.h"
#include "tests/support/LogCapture.h"

using namespace Norvale::NetFramework;

namespace {
Norvale::Infra::CSemaphore g_asked, g_answer;
}

const std::string kLongName = std::string(60, 'x') + ".host4";

// This program's own resolver: "slow" answers when it is told to, "host4", "host6" and the long
// name have one address, other names have none.
extern "C" int getaddrinfo(const char* name, const char*, const addrinfo* hints,
                           addrinfo** result) {
    struct Answer {
        addrinfo info{};
        sockaddr_in6 address{};
    };
    if (!strcmp(name, "slow")) {
        g_asked.post();
        g_answer.pend();
    }
    bool known = strcmp(name, hints->ai_family == AF_INET ? "host4" : "host6") == 0 ||
                 (name == kLongName && hints->ai_family == AF_INET);
    if (!known && strcmp(name, "slow") != 0) return EAI_NONAME;
    auto* answer = new Answer;
    answer->info.ai_family = hints->ai_family;
    answer->info.ai_addr = reinterpret_cast<sockaddr*>(&answer->address);
    if (hints->ai_family == AF_INET) {
        auto* ipv4 = reinterpret_cast<sockaddr_in*>(&answer->address);
        ipv4->sin_family = AF_INET;
        ipv4->sin_addr.s_addr = htonl(0x0a000001);
        answer->info.ai_addrlen = sizeof *ipv4;
    } else {
        answer->address.sin6_family = AF_INET6;
        answer->address.sin6_addr.s6_addr[15] = 6;
        answer->info.ai_addrlen = sizeof answer->address;
    }
    *result = &answer->info;
    return 0;
}

extern "C" void freeaddrinfo(addrinfo* result) noexcept {
    struct Answer {
        addrinfo info;
        sockaddr_in6 address;
    };
    delete reinterpret_cast<Answer*>(result);
}

TEST(HostLookup, AddressesTakeHostNames) {
    LogCapture log(0);
    CSockAddrStorage ipv4("host4", 80);
    EXPECT_EQ(ipv4.GetRealType(), 1);
    sockaddr_in address;
    ipv4.GetAddr(reinterpret_cast<sockaddr*>(&address));
    EXPECT_EQ(ntohl(address.sin_addr.s_addr), 0x0a000001u);

    CSockAddrStorage longName(kLongName.c_str(), 80);
    CSockAddrIPv4 real;
    ASSERT_TRUE(longName.GetRealSockAddr(&real));
    EXPECT_TRUE(real == CSockAddrIPv4(0x0a000001, 80));
    EXPECT_TRUE(longName == ipv4);

    CSockAddrIPv6 mapped;
    EXPECT_EQ(mapped.SetIp("host4"), 0);  // only an IPv4 address
    char text[64];
    EXPECT_STREQ(mapped.GetIpStr(text, sizeof text), "::ffff:10.0.0.1");
}

TEST(HostLookup, EndsWithItsLimit) {
    LogCapture log;
    CGetHostByName* resolver = CGetHostByName::Instance();
    sockaddr_in6 address;
    auto* out = reinterpret_cast<sockaddr*>(&address);
    EXPECT_TRUE(resolver->GetAddressInfo("host6", AF_INET6, out, sizeof address, 60000));
    EXPECT_FALSE(resolver->GetAddressInfo("nobody", AF_INET, out, sizeof address, 50));
    EXPECT_TRUE(log.has("getaddrinfo failed, Name or service not known!\n"));
    EXPECT_TRUE(log.has("GetHostByName failed, request timeout!\n"));
    EXPECT_FALSE(resolver->GetAddressInfo("nobody", AF_INET, out, sizeof address, 0));
    EXPECT_FALSE(resolver->GetAddressInfo("host6", AF_INET6, out, 16, 50));
    EXPECT_TRUE(log.has("the buffer too short to save the address!\n"));

    // A lookup that outlives its waiter keeps its place until it is done.
    EXPECT_FALSE(resolver->GetAddressInfo("slow", AF_INET, out, sizeof address, 20));
    g_asked.pend();
    g_answer.post();
    CGetHostByName::Destroy();
}

TEST(HostLookup, TenAtATime) {
    LogCapture log;
    CGetHostByName* resolver = CGetHostByName::Instance();
    std::atomic<int> found{0};
    std::vector<std::thread> waiters;
    for (int i = 0; i < 10; ++i)
        waiters.emplace_back([&] {
            sockaddr_in6 address;
            found += CGetHostByName::Instance()->GetAddressInfo(
                "slow", AF_INET, reinterpret_cast<sockaddr*>(&address), sizeof address, 60000);
            CGetHostByName::Destroy();
        });
    for (int i = 0; i < 10; ++i) g_asked.pend();
    sockaddr_in6 address;
    EXPECT_FALSE(resolver->GetAddressInfo("host4", AF_INET, reinterpret_cast<sockaddr*>(&address),
                                          sizeof address, 60000));
    EXPECT_TRUE(log.has("getHostByName failed, there is no more resouce to deal the request!\n"));
    CGetHostByName::Destroy();  // the waiters still have the resolver
    for (int i = 0; i < 10; ++i) g_answer.post();
    for (std::thread& waiter : waiters) waiter.join();
    EXPECT_EQ(found, 10);
}
