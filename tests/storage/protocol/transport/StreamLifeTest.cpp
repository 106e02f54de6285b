#include "storage/base/net/SockAddr.h"
#include "storage/protocol/transport/Stream.h"
#include "tests/storage/protocol/transport/Traffic.h"
#include "tests/support/LogCapture.h"

using namespace Norvale::ZELK;
using Norvale::NetFramework::CSockAddrIPv4;

namespace {

// A client that logs in in two steps and connects again without end.
struct Client {
    explicit Client(uint16_t port) : address(INADDR_LOOPBACK, port) {
        expectPackets();
        stream->setAutoReconnect(-1, {&Client::makeLogin, this}, {&Client::examineLogin, this});
    }
    ~Client() {
        stream.reset();
        waitForEnd();
    }
    void waitForEnd() {
        if (std::exchange(ended, true)) return;
        while (next() != StreamClosed) {
        }
    }

    int connect() { return stream->connect({&Client::hear, this}, &address); }

    bool makeLogin(int step, Packet& request) {
        request = makeRequest(0, "login " + std::to_string(step), kLogin);
        return true;
    }
    bool examineLogin(int step, Packet& packet) { return step == 1 && bodyOf(packet) == "welcome"; }

    void hear(int event, Packet) {
        if (event == deleteAt) stream.reset();
        std::lock_guard lock(mutex);
        events.push_back(event);
        heard.happened();
    }
    int next() {
        EXPECT_TRUE(heard.wait());
        std::lock_guard lock(mutex);
        return events[taken++];
    }
    void respond(Packet, Packet response) {
        if (deleteAt == kInResponse) stream.reset();
        if (response)
            ++answered;
        else
            ++unanswered;
        responses.happened();
    }
    int call(uint32_t seq, uint32_t timeoutMs = 0) {
        return stream->call(makeRequest(seq), {&Client::respond, this}, timeoutMs);
    }

    static constexpr int kInResponse = 100;
    CSockAddrIPv4 address;
    std::mutex mutex;
    std::vector<int> events;
    size_t taken = 0;
    bool ended = false;
    std::atomic<int> answered{0}, unanswered{0};
    std::atomic<int> deleteAt{-1};  // the event, or kInResponse
    Happening heard, responses;
    std::unique_ptr<CStream> stream = std::make_unique<CStream>();
};

struct StreamLifeTest : ReactorTest {
    StreamLifeTest() {
        server.on(kLogin, [](auto& request) {
            request.answer(request.body == "login 0" ? "go on" : "welcome");
        });
    }
    StorageServer server;
};

}  // namespace

TEST_F(StreamLifeTest, RecoversFromACutUnderAHundredCalls) {
    constexpr int kCalls = 100;
    Client client(server.port());
    EXPECT_EQ(client.call(kCalls), 1);  // waits for the link
    ASSERT_EQ(client.connect(), 0);
    EXPECT_EQ(client.connect(), -1);
    EXPECT_EQ(client.next(), StreamConnected);
    EXPECT_EQ(server.take().seq, static_cast<uint32_t>(kCalls));
    for (int i = 0; i < kCalls; ++i) {
        ASSERT_EQ(client.call(i), 1);
        server.take();
    }
    server.takeLink()->cut();
    EXPECT_EQ(client.next(), StreamLinkError);
    EXPECT_EQ(client.call(500), 1);
    EXPECT_EQ(client.next(), StreamConnected);
    // After the login they come again, the highest first, and then what was new.
    for (int i = kCalls; i >= 0; --i) {
        auto request = server.take();
        EXPECT_EQ(request.seq, static_cast<uint32_t>(i));
        request.answer();
    }
    server.take().answer();
    for (int i = 0; i < kCalls + 2; ++i) ASSERT_TRUE(client.responses.wait());
    EXPECT_EQ(client.answered, kCalls + 2);
}

TEST_F(StreamLifeTest, ADeletedStreamEndsInOrder) {
    // Deleted in a response, when connected, at a link error, and in a call's time-out, which
    // runs on the timer service.
    struct {
        int at;
        uint32_t timeoutMs;
    } const cases[] = {{Client::kInResponse, 0},
                       {StreamConnected, 0},
                       {StreamLinkError, 0},
                       {Client::kInResponse, 500}};
    for (auto c : cases) {
        SCOPED_TRACE(c.at);
        Client client(server.port());
        client.deleteAt = c.at;
        for (int i = 0; i < 10; ++i) ASSERT_EQ(client.call(i, i == 0 ? c.timeoutMs : 0), 1);
        ASSERT_EQ(client.connect(), 0);
        if (c.at != StreamConnected) {
            for (int i = 0; i < 9; ++i) server.take();
            auto last = server.take();
            if (c.at == StreamLinkError)
                last.link->reset();
            else if (c.timeoutMs == 0)
                last.answer();
        }
        for (int i = 0; i < 10; ++i) ASSERT_TRUE(client.responses.wait());
        EXPECT_GE(client.unanswered, 9);
    }
}

// The new link gets the descriptor of the broken one, whose callback still runs.
TEST_F(StreamLifeTest, ALinkErrorMayBeAnsweredWithAnotherStream) {
    struct Owner {
        explicit Owner(uint16_t port) : address(INADDR_LOOPBACK, port) { expectPackets(); }
        bool open(CStream& stream) {
            stream.setConnectOption(10000, true);
            return stream.connect({&Owner::hear, this}, &address) == 0;
        }
        void hear(int event, Packet) {
            if (event == StreamClosed) closed.happened();
            if (event != StreamLinkError) return;
            Packet response;
            EXPECT_TRUE(open(second));
            EXPECT_EQ(second.call(makeRequest(1), &response, 10000), 0);
            done.happened();
        }
        CSockAddrIPv4 address;
        Happening done, closed;
        CStream first, second;
    } owner(server.port());
    server.on(kCommand, [](auto& request) { request.answer(); });
    ASSERT_TRUE(owner.open(owner.first));
    auto link = server.takeLink();  // held, so that the server's descriptor stays in use
    link->cut();
    EXPECT_TRUE(owner.done.wait());
    owner.first.close();
    owner.second.close();
    EXPECT_TRUE(owner.closed.wait());
    EXPECT_TRUE(owner.closed.wait());
}

// While the reactor is busy with the socket, a send is the first to notice that the link is gone.
TEST_F(StreamLifeTest, ABreakThatASendNoticesIsReported) {
    struct Owner {
        void hear(int event, Packet) {
            if (event == StreamLinkError) broken.happened();
            if (event == StreamClosed) closed.happened();
        }
        void respond(Packet, Packet response) {
            if (bodyOf(response) == "first") {
                busy.happened();
                EXPECT_TRUE(noticed.wait());
            }
            bodies += bodyOf(response) + " ";
        }
        Happening broken, closed, busy, noticed;
        std::string bodies;
    } owner;
    expectPackets();
    CStream stream;
    CSockAddrIPv4 address(INADDR_LOOPBACK, server.port());
    stream.setConnectOption(60000, true);
    ASSERT_EQ(stream.connect({&Owner::hear, &owner}, &address), 0);
    for (int i = 0; i < 3; ++i) stream.call(makeRequest(i), {&Owner::respond, &owner}, 0);
    auto first = server.take(), second = server.take();
    server.take();

    first.answer("first");
    ASSERT_TRUE(owner.busy.wait());
    second.answer("second");
    second.link->reset();
    while (stream.send(makeRequest(3)) >= 0) std::this_thread::yield();
    owner.noticed.happened();
    EXPECT_TRUE(owner.broken.wait());
    EXPECT_EQ(owner.bodies, "first second ");  // what came before the break still counts
    stream.close();
    EXPECT_TRUE(owner.closed.wait());
    EXPECT_EQ(owner.bodies, "first second none ");
}

// A stream may be deleted while it has no connection: after reset(), or until the next attempt.
TEST_F(StreamLifeTest, CallsEndWithAStreamThatHasNoConnection) {
    LogCapture log(Norvale::Infra::logLevelInfo);
    for (bool cut : {false, true}) {
        Client client(server.port());
        ASSERT_EQ(client.connect(), 0);
        ASSERT_EQ(client.call(1), 1);
        auto link = server.take().link;
        log.take();
        cut ? link->cut() : client.stream->reset();
        while (!log.has("handleConnClosed")) std::this_thread::yield();
        ASSERT_EQ(client.call(2), 1);
        client.stream.reset();
        client.waitForEnd();
        EXPECT_EQ(client.unanswered, 2);
    }
}

TEST_F(StreamLifeTest, AFailedLoginIsTriedAgain) {
    std::atomic<int> logins{0};
    server.on(kLogin, [&](auto& request) {
        if (++logins == 2) return request.answerWithWrongMagic();
        if (logins > 2) request.answer(request.body == "login 0" ? "go on" : "welcome");
    });
    Client client(server.port());
    client.stream->setConnectOption(400, false);
    EXPECT_EQ(client.connect(), 0);
    EXPECT_EQ(client.next(), StreamConnected);
    EXPECT_EQ(client.next(), StreamLinkError);
    EXPECT_EQ(client.next(), StreamConnected);
    EXPECT_EQ(client.next(), StreamLinkError);
    EXPECT_EQ(client.next(), StreamConnected);
    EXPECT_EQ(client.call(1), 1);
    server.take().answer();
    EXPECT_TRUE(client.responses.wait());
}

TEST_F(StreamLifeTest, LimitsOfWhatWaits) {
    Client client(server.port());
    auto notify = [&] { return client.stream->send(makePacket({0x30, kCommand, 0, ""})); };
    for (int i = 0; i < 30; ++i) ASSERT_EQ(notify(), 1);
    EXPECT_EQ(notify(), 0);
    for (int i = 0; i < 20; ++i) ASSERT_EQ(client.call(i), 1);
    EXPECT_EQ(client.call(20), 0);
    Packet response;
    EXPECT_EQ(client.stream->call(makeRequest(21), &response, 120), -1);
    EXPECT_EQ(client.connect(), 0);
    for (int i = 0; i < 50; ++i) server.take();
}

TEST_F(StreamLifeTest, CloseAtOddTimes) {
    {
        CStream never;
        never.reset();
        never.close();
        never.close();
        EXPECT_EQ(never.send(makeRequest(1)), -1);
    }
    Client client(server.port());
    ASSERT_EQ(client.connect(), 0);
    client.stream->reset();
    client.stream->close();
    client.stream->close();
    client.waitForEnd();
    EXPECT_EQ(std::count(client.events.begin(), client.events.end(), StreamClosed), 1);
}

TEST(StreamWithoutReactor, EndsOnTheCallersThread) {
    StorageServer server;
    {
        CStream stream;
        CSockAddrIPv4 address(INADDR_LOOPBACK, server.port());
        struct Owner {
            void hear(int event, Packet) { last = event; }
            int last = -1;
        } owner;
        EXPECT_EQ(stream.connect({&Owner::hear, &owner}, &address), -1);
    }
    // The reactor goes under an open stream, and a new one may run when the stream is closed.
    for (bool again : {false, true}) {
        Norvale::NetFramework::CNetThread::CreateThreadPool(4, false);
        Client client(server.port());
        ASSERT_EQ(client.connect(), 0);
        EXPECT_EQ(client.next(), StreamConnected);
        EXPECT_EQ(client.call(1), 1);
        Norvale::NetFramework::CNetThread::DestroyThreadPool();
        if (again) Norvale::NetFramework::CNetThread::CreateThreadPool(4, false);
        client.stream->close();
        EXPECT_TRUE(client.responses.already());
        if (again) Norvale::NetFramework::CNetThread::DestroyThreadPool();
    }
}

TEST(StreamWithoutReactor, TheReactorGoesWhileAStreamCloses) {
    StorageServer server;
    server.on(kLogin, [](auto& request) {
        request.answer(request.body == "login 0" ? "go on" : "welcome");
    });
    server.on(kCommand, [](auto& request) { request.answer(std::string(50000, 'x')); });
    for (int round = 0; round < 8; ++round) {
        Norvale::NetFramework::CNetThread::CreateThreadPool(4, false);
        Client client(server.port());
        ASSERT_EQ(client.connect(), 0);
        int calls = 0;
        while (calls < 40 && client.call(calls) == 1) ++calls;
        EXPECT_TRUE(client.responses.wait());
        std::thread end([] { Norvale::NetFramework::CNetThread::DestroyThreadPool(); });
        client.stream->close();
        for (int i = 1; i < calls; ++i) EXPECT_TRUE(client.responses.wait());
        end.join();
    }
}
