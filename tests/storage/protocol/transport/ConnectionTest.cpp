#include "storage/protocol/transport/Connection.h"

#include <algorithm>

#include "storage/base/net/SockAddr.h"
#include "tests/storage/protocol/transport/Traffic.h"

using namespace Norvale::ZELK;
using Norvale::NetFramework::CSockAddrIPv4;

namespace {

// Owns a connection, as a stream does, and writes down what it hears.
struct Owner {
    Owner() { expectPackets(); }
    ~Owner() { close(); }

    void hear(int event, Packet packet) {
        {
            std::lock_guard lock(mutex);
            events.push_back(event);
            bodies.push_back(bodyOf(packet));
        }
        if (event == ConnClosed) delete connection;
        heard.happened();
    }
    int connect(uint16_t port, bool sync, uint32_t timeoutMs = 60000) {
        EXPECT_EQ(connection->setConnectOption(timeoutMs, sync), 1);
        CSockAddrIPv4 address(INADDR_LOOPBACK, port);
        return connection->connect(&address, nullptr);
    }
    int next() {
        EXPECT_TRUE(heard.wait());
        std::lock_guard lock(mutex);
        body = bodies[taken];
        return events[taken++];
    }
    void close() {
        if (!std::exchange(open, false)) return;
        connection->close();
        EXPECT_EQ(next(), ConnClosed);
    }

    std::mutex mutex;
    std::vector<int> events;
    std::vector<std::string> bodies;
    size_t taken = 0;
    std::string body;  // that came with the last event taken
    bool open = true;
    Happening heard;
    CConnection* connection = new CConnection(CConnection::StateProc(&Owner::hear, this));
};

struct ConnectionTest : ReactorTest {
    StorageServer server;
};

}  // namespace

TEST_F(ConnectionTest, ConnectsAndReceives) {
    for (bool sync : {true, false}) {
        Owner owner;
        EXPECT_EQ(owner.connection->send(makeRequest(1)), -1);
        ASSERT_EQ(owner.connect(server.port(), sync), 0);
        if (!sync) {
            EXPECT_EQ(owner.next(), ConnConnected);
        }
        EXPECT_EQ(owner.connection->setConnectOption(1, true), 0);
        EXPECT_EQ(owner.connection->send(makeRequest(1, "hello")), 1);
        auto request = server.take();
        EXPECT_EQ(request.body, "hello");
        request.answer(std::string(100000, 'x'));
        EXPECT_EQ(owner.next(), ConnPacket);
        EXPECT_EQ(owner.body, std::string(100000, 'x'));
        // The end of the link is told once, by a reset as by an orderly end.
        sync ? request.link->reset() : request.link->cut();
        EXPECT_EQ(owner.next(), ConnDisconnected);
        EXPECT_EQ(owner.connection->send(makeRequest(2)), -1);
        owner.close();
        EXPECT_EQ(owner.events.size(), owner.taken);
    }
}

TEST_F(ConnectionTest, ConnectFailures) {
    uint16_t closed = TcpListener().port();
    // A listener whose queue is full lets further clients wait.
    TcpListener full;
    ::listen(full.fd(), 0);
    Fd waiting = connectTo(full.port());
    struct {
        uint16_t port;
        uint32_t timeoutMs;
        int reason;
    } const cases[] = {{closed, 60000, ECONNREFUSED}, {full.port(), 100, ETIMEDOUT}};
    for (auto c : cases)
        for (bool sync : {true, false}) {
            Owner owner;
            EXPECT_EQ(owner.connect(c.port, sync, c.timeoutMs), sync ? -1 : 0);
            if (sync)
                EXPECT_EQ(errno, c.reason);
            else
                EXPECT_EQ(owner.next(), ConnDisconnected);
            CSockAddrIPv4 address(INADDR_LOOPBACK, server.port());
            EXPECT_EQ(owner.connection->connect(&address, nullptr), -1);
            owner.close();
            EXPECT_EQ(owner.events.size(), owner.taken);
        }
}

// A connect() that waits does not wait for a reactor that has gone.
TEST(ConnectionWithoutReactor, AWaitingConnectEnds) {
    TcpListener full;
    ::listen(full.fd(), 0);
    Fd waiting = connectTo(full.port());
    Norvale::NetFramework::CNetThread::CreateThreadPool(4, false);
    Owner owner;
    std::thread connecting([&] { EXPECT_EQ(owner.connect(full.port(), true, 100), -1); });
    Norvale::NetFramework::CNetThread::DestroyThreadPool();
    connecting.join();
    EXPECT_FALSE(owner.connection->close());
    delete owner.connection;
    owner.open = false;
}

TEST_F(ConnectionTest, RefusesPacketsUntilTheQueueHasDrained) {
    Happening read;
    server.on(kCommand, [&, first = true](auto& request) mutable {
        if (std::exchange(first, false)) {
            EXPECT_TRUE(read.wait());
        }
        request.answer(request.body.substr(0, 4));
    });
    Owner owner;
    ASSERT_EQ(owner.connect(server.port(), true), 0);
    std::string body(150000, 'x');
    int accepted = 0;
    auto offer = [&] {
        std::string number = std::to_string(1000 + accepted);
        return owner.connection->send(makeRequest(accepted, number + body));
    };
    int result;
    while ((result = offer()) == 1) ++accepted;
    EXPECT_EQ(result, 0);
    EXPECT_GE(accepted, 20);  // some are with the system already
    EXPECT_EQ(offer(), 0);
    read.happened();

    // The queue drains in order and asks for more, once when half and once when empty.
    int answers = 0, writable = 0;
    while (answers < accepted || writable == 0)
        ++(owner.next() == ConnWritable ? writable : answers);
    int number = 1000;
    for (size_t i = 0; i < owner.taken; ++i) {
        if (owner.events[i] != ConnPacket) continue;
        EXPECT_EQ(owner.bodies[i], std::to_string(number++));
    }
    body.clear();  // is taken at once: else the queue would tell again that it is empty
    EXPECT_EQ(offer(), 1);
    EXPECT_EQ(owner.next(), ConnPacket);
}

TEST_F(ConnectionTest, ProtocolErrorsEndTheLink) {
    Owner owner;
    ASSERT_EQ(owner.connect(server.port(), true), 0);
    owner.connection->send(makeRequest(1));
    auto request = server.take();
    // What came in the same piece before is lost with it.
    request.link->sendBytes(request.response("a").bytes() + request.response("").bytes("NVCX"));
    EXPECT_EQ(owner.next(), ConnDisconnected);
    owner.close();
    EXPECT_EQ(owner.events.size(), owner.taken);

    // Half a packet is none.
    Owner other;
    ASSERT_EQ(other.connect(server.port(), true), 0);
    other.connection->send(makeRequest(2));
    request = server.take();
    request.answerHalf("hello");
    request.link->cut();
    EXPECT_EQ(other.next(), ConnDisconnected);
}

TEST_F(ConnectionTest, DropsWhatCannotBeSerialised) {
    struct TooLarge : TestPacket {
        char* getData() override { return nullptr; }
    };
    Owner owner;
    ASSERT_EQ(owner.connect(server.port(), true), 0);
    EXPECT_EQ(owner.connection->send(Packet(new TooLarge)), 1);
    EXPECT_EQ(owner.connection->send(makeRequest(5)), 1);
    EXPECT_EQ(server.take().seq, 5u);
    EXPECT_EQ(owner.connection->send(nullptr), -1);
}
