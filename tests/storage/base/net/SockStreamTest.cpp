#include "storage/base/net/SockStream.h"

#include <gtest/gtest.h>
#include <sys/uio.h>

#include <csignal>
#include <thread>
#include <vector>

#include "storage/base/net/SockAddrStorage.h"
#include "tests/support/LogCapture.h"
#include "tests/support/Loopback.h"

using namespace Norvale::NetFramework;

namespace {

struct SockStreamTest : testing::Test {
    SockStreamTest() {
        signal(SIGPIPE, SIG_IGN);  // as the reactor does
        CSockAddrStorage address("127.0.0.1", listener.port());
        EXPECT_EQ(sock.Connect(address), 0);
        peer = listener.accept();
    }
    TcpListener listener;
    CSockStream sock;
    Fd peer;
};

}  // namespace

TEST_F(SockStreamTest, SingleCallsNeverBlock) {
    EXPECT_EQ(sock.GetConnectStatus(), 0);
    char buffer[16];
    EXPECT_EQ(sock.Recv(buffer, sizeof buffer), 0);
    EXPECT_EQ(sock.Send("abc", 3), 3);
    iovec pieces[] = {{const_cast<char*>("de"), 2}, {const_cast<char*>("f"), 1}};
    EXPECT_EQ(sock.WriteV(pieces, 2), 3);
    EXPECT_EQ(::recv(peer.get(), buffer, 6, MSG_WAITALL), 6);
    EXPECT_EQ(std::string(buffer, 6), "abcdef");

    std::vector<char> much(1 << 20);
    while (int sent = sock.Send(much.data(), much.size())) ASSERT_GT(sent, 0);
    EXPECT_EQ(sock.Send(nullptr, 1), -1);
    EXPECT_EQ(sock.Recv(nullptr, 1), -1);
}

TEST_F(SockStreamTest, TheEndOfTheConnectionIsNoError) {
    LogCapture log;
    ::shutdown(peer.get(), SHUT_WR);
    char byte;
    sock.SetBlockOpt(true);
    errno = 0;
    EXPECT_EQ(sock.Recv(&byte, 1), -1);
    EXPECT_EQ(errno, ECONNRESET);

    linger reset{1, 0};
    ::setsockopt(peer.get(), SOL_SOCKET, SO_LINGER, &reset, sizeof reset);
    peer.reset();
    sock.SetBlockOpt(false);
    EXPECT_EQ(sock.Recv(&byte, 1), -1);
    EXPECT_EQ(sock.Send("a", 1), -1);
    EXPECT_EQ(log.take(), "");
}

TEST_F(SockStreamTest, WholeTransfers) {
    std::vector<char> data(8 << 20);
    for (size_t i = 0; i < data.size(); ++i) data[i] = static_cast<char>(i * 31 >> 3);
    std::vector<char> received(data.size());
    std::thread echo([&] {
        ::recv(peer.get(), received.data(), received.size(), MSG_WAITALL);
        for (size_t sent = 0; sent < received.size();)
            sent += ::send(peer.get(), received.data() + sent, received.size() - sent, 0);
    });
    int size = static_cast<int>(data.size());
    EXPECT_EQ(sock.Send_n(data.data(), size, 60'000'000), size);
    std::vector<char> back(data.size());
    EXPECT_EQ(sock.Recv_n(back.data(), size, 60'000'000), size);
    echo.join();
    EXPECT_TRUE(received == data);
    EXPECT_TRUE(back == data);

    EXPECT_EQ(sock.Recv_n(back.data(), 4, 0), 0);
    EXPECT_EQ(sock.Recv_n(back.data(), 4, 1000), 0);
    EXPECT_EQ(::send(peer.get(), "ab", 2, 0), 2);
    peer.reset();
    EXPECT_EQ(sock.Recv_n(back.data(), 4, 60'000'000), 2);
    EXPECT_EQ(sock.Recv_n(back.data(), 4, 60'000'000), -1);
}

TEST_F(SockStreamTest, Options) {
    EXPECT_EQ(sock.SetSockNoDelay(true), 0);
    EXPECT_EQ(sock.SetSockKeepAlive(true), 0);
    EXPECT_EQ(sock.SetSockSendBuf(20000), 0);
    EXPECT_GE(sock.GetSockSendBuf(), 20000);
    EXPECT_EQ(sock.SetSockRecvBuf(20000), 0);
    EXPECT_GE(sock.GetSockRecvBuf(), 20000);

    CSockAddrStorage remote;
    EXPECT_EQ(sock.GetRemoteAddr(&remote), 0);
    EXPECT_TRUE(remote == CSockAddrStorage("127.0.0.1", listener.port()));
    CSockAddrIPv4 local;
    EXPECT_EQ(sock.GetLocalAddr(&local), 0);
    EXPECT_EQ(local.GetIp(), INADDR_LOOPBACK);
    CSockAddrIPv6 other;
    EXPECT_EQ(sock.GetLocalAddr(&other), -1);
}

TEST_F(SockStreamTest, HoldsOneDescriptor) {
    int fd = sock.GetHandle();
    EXPECT_EQ(sock.Attach(peer.get()), -1);
    EXPECT_EQ(sock.GetHandle(), fd);
    EXPECT_EQ(sock.Detach(), fd);
    EXPECT_FALSE(sock.IsValid());
    EXPECT_EQ(sock.Attach(fd), 0);
    EXPECT_EQ(sock.Close(), 0);
    EXPECT_EQ(sock.Close(), -1);
}

TEST(SockStreamConnect, FailuresAreReported) {
    LogCapture log;
    CSockStream sock;
    EXPECT_EQ(sock.Connect(CSockAddrStorage()), -1);
    EXPECT_TRUE(log.has("Connect : SockAddr type error\n"));
    EXPECT_FALSE(sock.IsValid());
    CSockAddrIPv6 local("::1", 1);
    EXPECT_EQ(sock.Connect(CSockAddrIPv4(INADDR_LOOPBACK, 80), &local), -1);

    uint16_t closed = TcpListener().port();
    EXPECT_EQ(sock.Connect(CSockAddrIPv4(INADDR_LOOPBACK, closed)), 0);
    EXPECT_EQ(sock.GetConnectStatus(), -2);
    EXPECT_TRUE(log.has("GetConnectStatus : error: 111\n"));
}
