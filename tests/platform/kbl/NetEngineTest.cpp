#include "platform/kbl/NetEngine.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include <condition_variable>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

namespace {

using kbl::DSocketId;

// The other end of a connection, driven step by step by the test.
class Peer {
  public:
    Peer() : m_listener(socket(AF_INET, SOCK_STREAM, 0)) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        bind(m_listener, reinterpret_cast<sockaddr*>(&address), size);
        listen(m_listener, 8);
        getsockname(m_listener, reinterpret_cast<sockaddr*>(&address), &size);
        m_port = ntohs(address.sin_port);
    }
    ~Peer() {
        close(m_listener);
        if (m_link >= 0) close(m_link);
    }
    void accept() { m_link = ::accept(m_listener, nullptr, nullptr); }
    void write(const std::string& bytes) {
        EXPECT_EQ(send(m_link, bytes.data(), bytes.size(), 0), ssize_t(bytes.size()));
    }
    void hangUp() { close(std::exchange(m_link, -1)); }
    std::string readToEnd() {
        std::string all;
        char block[65536];
        for (ssize_t count; (count = read(m_link, block, sizeof block)) > 0;)
            all.append(block, count);
        return all;
    }
    int port() const { return m_port; }

  private:
    int m_listener;
    int m_port = 0;
    int m_link = -1;
};

class Handler : public kbl::DSocketHandler {
  public:
    void OnSocketEvent(DSocketId, int, int, void*, int) override {}
    void OnRecv(DSocketId, const char* data, int length, const char*, int) override {
        std::lock_guard guard(m_lock);
        m_received.append(data, length);
        m_changed.notify_all();
    }
    void OnClose(DSocketId socket, int) override {
        std::lock_guard guard(m_lock);
        m_closed.push_back(socket);
        m_changed.notify_all();
    }
    std::string waitForBytes(size_t count) {
        std::unique_lock guard(m_lock);
        m_changed.wait(guard, [&] { return m_received.size() >= count; });
        return m_received;
    }
    std::vector<DSocketId> waitForCloses(size_t count) {
        std::unique_lock guard(m_lock);
        m_changed.wait(guard, [&] { return m_closed.size() >= count; });
        return m_closed;
    }

  private:
    std::mutex m_lock;
    std::condition_variable m_changed;
    std::string m_received;
    std::vector<DSocketId> m_closed;
};

class NetEngine : public testing::Test {
  protected:
    void SetUp() override { ASSERT_EQ(engine.StartEngine(3, 2048, 4), 0); }

    DSocketId connect() {
        DSocketId socket = engine.CreateSocket(handler.get());
        EXPECT_EQ(engine.StartTcpClient(socket, "127.0.0.1", peer.port(), 5000), 0);
        peer.accept();
        return socket;
    }

    kbl::DRef<Handler> handler = new Handler;
    Peer peer;
    kbl::DNetEngine engine;
};

TEST_F(NetEngine, CarriesBytesBothWaysAndReportsThePeersEnd) {
    DSocketId socket = connect();
    peer.write("hello");
    EXPECT_EQ(handler->waitForBytes(5), "hello");
    EXPECT_EQ(engine.Send(socket, "answer", 6), 0);
    peer.write("more");
    EXPECT_EQ(handler->waitForBytes(9), "hellomore");
    peer.hangUp();
    EXPECT_EQ(handler->waitForCloses(1), std::vector{socket});
    EXPECT_EQ(engine.Send(socket, "x", 1), -1);
    EXPECT_EQ(engine.CloseSocket(socket), -1);
}

TEST_F(NetEngine, APeerMayAnswerBehindOurEndOfTheLink) {
    DSocketId socket = connect();
    EXPECT_EQ(engine.Send(socket, "last words", 10), 0);
    EXPECT_EQ(engine.FinishSending(socket), 0);
    EXPECT_EQ(peer.readToEnd(), "last words");
    peer.write("answer");
    EXPECT_EQ(handler->waitForBytes(6), "answer");
    peer.hangUp();
    EXPECT_EQ(handler->waitForCloses(1), std::vector{socket});
}

TEST_F(NetEngine, StoppingSendsWhatClosedSocketsHold) {
    DSocketId socket = connect();
    peer.write("unread bytes must not reset the link");
    std::string upload(3'000'000, 'u');
    std::string arrived;
    std::thread reader([&] {
        arrived = peer.readToEnd();
        peer.hangUp();
    });
    EXPECT_EQ(engine.Send(socket, upload.data(), static_cast<int>(upload.size())), 0);
    EXPECT_EQ(engine.CloseSocket(socket), 0);
    engine.StopEngine();
    EXPECT_EQ(handler->waitForCloses(1), std::vector{socket});
    reader.join();
    EXPECT_EQ(arrived.size(), upload.size());
}

TEST_F(NetEngine, ClosingEndsASendThatThePeerDoesNotTake) {
    DSocketId socket = connect();
    std::string endless(64'000'000, 'e');
    std::thread sender([&] {
        EXPECT_EQ(engine.Send(socket, endless.data(), static_cast<int>(endless.size())), -1);
    });
    EXPECT_EQ(engine.CloseSocket(socket), 0);
    sender.join();
    EXPECT_EQ(handler->waitForCloses(1), std::vector{socket});
    peer.hangUp();
}

TEST_F(NetEngine, AFailedConnectFreesItsSocketWithoutACall) {
    int port = Peer().port();  // nobody listens there any more
    DSocketId failed = engine.CreateSocket(handler.get());
    EXPECT_EQ(engine.StartTcpClient(failed, "127.0.0.1", port, 5000), -1);
    EXPECT_EQ(engine.StartTcpClient(failed, "127.0.0.1", peer.port(), 5000), -1);
    DSocketId next = connect();
    EXPECT_NE(next, failed);
    peer.hangUp();
    engine.StopEngine();
    EXPECT_EQ(handler->waitForCloses(1), std::vector{next});
    EXPECT_EQ(engine.CreateSocket(handler.get()), kbl::kNoSocket);
}

}  // namespace
