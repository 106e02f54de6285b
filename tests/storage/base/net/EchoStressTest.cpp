#include <sys/resource.h>

#include <atomic>
#include <cstring>

#include "storage/base/net/SockAddr.h"
#include "tests/storage/base/net/Reactor.h"

using namespace Norvale::NetFramework;

namespace {

std::atomic<int> g_handlers{0};  // alive

// A handler with one socket that deletes itself.
class Connection : public CNetHandler {
  public:
    Connection() { ++g_handlers; }
    ~Connection() override { --g_handlers; }

    int handle_exception(int) override { return end(); }
    int handle_close(CNetHandler*) override { return delete this, 0; }

  protected:
    int end() {
        RemoveSock(m_sock);
        m_sock.Close();
        Close();
        return -1;
    }

    CSockStream m_sock;
};

class EchoServer : public Connection {
  public:
    explicit EchoServer(int fd) {
        m_sock.Attach(fd);
        RegisterSock(m_sock, kSockInput, 5'000'000);
    }
    int handle_input(int fd) override {
        EXPECT_EQ(fd, m_sock.GetHandle());
        char data[64];
        int size = m_sock.Recv(data, sizeof data);
        if (size < 0 || m_sock.Send(data, size) < 0) return end();
        return 0;
    }
};

class Acceptor : public TestHandler {
  public:
    explicit Acceptor(int listener) : m_sock(listener, 1) { RegisterSock(m_sock, kSockInput, 0); }
    ~Acceptor() override { m_sock.Detach(); }
    int handle_input(int fd) override {
        int accepted = ::accept(fd, nullptr, nullptr);
        if (accepted >= 0) new EchoServer(accepted);
        return 0;
    }
    void end() {
        RemoveSock(m_sock);
        closeAndWait();
    }

  private:
    CSock m_sock;
};

// Sends numbered messages and compares what comes back. After the last one it leaves without
// waiting for the echo, and a new client takes its place.
class Client : public Connection {
  public:
    static constexpr int kLives = 4;
    static constexpr int kMessages = 5;

    Client(uint16_t port, int number, int life, Happening& done)
        : m_port(port), m_number(number), m_life(life), m_done(done) {
        EXPECT_EQ(m_sock.Connect(CSockAddrIPv4(INADDR_LOOPBACK, port)), 0);
        RegisterSock(m_sock, kSockOutput, 5'000'000);
    }

    int handle_output(int) override {
        EXPECT_EQ(m_sock.GetConnectStatus(), 0);
        UnregisterSock(m_sock, kSockOutput);
        RegisterSock(m_sock, kSockInput, 5'000'000);
        send();
        return 0;
    }

    int handle_input(int) override {
        int received[3];
        EXPECT_EQ(m_sock.Recv(received, sizeof received), static_cast<int>(sizeof received));
        int expected[3] = {m_number, m_life, m_message};
        EXPECT_EQ(memcmp(received, expected, sizeof expected), 0);
        ++m_message;
        send();
        if (m_message < kMessages) return 0;
        if (m_life + 1 < kLives)
            new Client(m_port, m_number, m_life + 1, m_done);
        else
            m_done.happened();
        return end();
    }

  private:
    void send() {
        int message[3] = {m_number, m_life, m_message};
        EXPECT_EQ(m_sock.Send(message, sizeof message), static_cast<int>(sizeof message));
    }

    uint16_t m_port;
    int m_number, m_life, m_message = 0;
    Happening& m_done;
};

}  // namespace

TEST_F(ReactorTest, AThousandClientsComeAndGo) {
    constexpr int kClients = 1000;
    rlimit files;
    getrlimit(RLIMIT_NOFILE, &files);
    files.rlim_cur = files.rlim_max;
    setrlimit(RLIMIT_NOFILE, &files);

    TcpListener listener;
    Acceptor acceptor(listener.fd());
    Happening done;
    for (int i = 0; i < kClients; ++i) new Client(listener.port(), i, 0, done);
    for (int i = 0; i < kClients; ++i) ASSERT_TRUE(done.wait());
    acceptor.end();
    while (g_handlers > 0) Norvale::Infra::CThread::sleep(1);  // the servers see their clients go
}
