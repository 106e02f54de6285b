#include <set>

#include "storage/base/net/SockAddr.h"
#include "storage/protocol/transport/Stream.h"
#include "tests/storage/protocol/transport/Traffic.h"

using namespace Norvale::ZELK;
using Norvale::NetFramework::CSockAddrIPv4;

namespace {

// A client without a login.
struct StreamCallTest : ReactorTest {
    StreamCallTest() {
        expectPackets();
        stream.setConnectOption(60000, true);
        CSockAddrIPv4 address(INADDR_LOOPBACK, server.port());
        EXPECT_EQ(stream.connect({&StreamCallTest::hear, this}, &address), 0);
    }
    ~StreamCallTest() override {
        stream.close();
        while (next() != StreamClosed) {
        }
    }

    void hear(int event, Packet packet) {
        std::lock_guard lock(mutex);
        events.push_back(event);
        eventBodies.push_back(bodyOf(packet));
        heard.happened();
    }
    int next() {
        EXPECT_TRUE(heard.wait());
        std::lock_guard lock(mutex);
        return events[taken++];
    }
    void respond(Packet request, Packet response) {
        std::lock_guard lock(mutex);
        EXPECT_TRUE(answered.insert({request->getSequence(), bodyOf(response)}).second);
        responses.happened();
    }
    int call(uint32_t seq, uint32_t timeoutMs = 0) {
        return stream.call(makeRequest(seq), {&StreamCallTest::respond, this}, timeoutMs);
    }

    StorageServer server;
    std::mutex mutex;
    std::vector<int> events;
    std::vector<std::string> eventBodies;
    size_t taken = 0;
    std::map<uint32_t, std::string> answered;
    Happening heard, responses;
    CStream stream;
};

}  // namespace

TEST_F(StreamCallTest, ResponsesAreMatchedInAnyOrder) {
    constexpr int kCalls = 100;
    std::vector<StorageServer::Request> requests;
    for (int i = 0; i < kCalls; ++i) {
        ASSERT_EQ(call(i), 1);
        requests.push_back(server.take());
    }
    for (int i = 0; i < kCalls; ++i) {
        auto& request = requests[i * 37 % kCalls];
        request.answer(std::to_string(request.seq));
    }
    for (int i = 0; i < kCalls; ++i) ASSERT_TRUE(responses.wait());
    for (int i = 0; i < kCalls; ++i) EXPECT_EQ(answered[i], std::to_string(i));
    requests[0].answer("again");  // nobody waits for it
}

// Calls that wait for one another leave in order, also when they are more than the link takes.
TEST_F(StreamCallTest, SeveralCallsAtOnce) {
    const std::string body(200000, 'x');
    for (uint32_t i = 0; i < 45; ++i)
        ASSERT_EQ(stream.call(makeRequest(i, body), {&StreamCallTest::respond, this}, 0, true), 1);
    stream.flush();
    for (uint32_t i = 0; i < 45; ++i) {
        auto request = server.take();
        EXPECT_EQ(request.seq, i);
        EXPECT_TRUE(request.body == body);
        request.answer(std::to_string(i));
    }
    for (uint32_t i = 0; i < 45; ++i) ASSERT_TRUE(responses.wait());
    EXPECT_EQ(answered[44], "44");
}

TEST_F(StreamCallTest, TimeOutGivesNoResponse) {
    EXPECT_EQ(call(1, 600), 1);
    EXPECT_EQ(call(2), 1);
    auto first = server.take(), second = server.take();
    ASSERT_TRUE(responses.wait());
    EXPECT_EQ(answered[1], "none");
    first.answer("late");
    server.answerLater(second, std::chrono::milliseconds(20), "on time");
    ASSERT_TRUE(responses.wait());
    EXPECT_EQ(answered[2], "on time");
}

TEST_F(StreamCallTest, SynchronousCallsFromManyThreads) {
    server.on(kCommand, [](auto& request) { request.answer(std::to_string(request.seq)); });
    std::vector<std::thread> threads;
    for (uint32_t t = 0; t < 8; ++t)
        threads.emplace_back([&, t] {
            for (uint32_t i = 0; i < 200; ++i) {
                uint32_t seq = t * 1000 + i;
                Packet response;
                EXPECT_EQ(stream.call(makeRequest(seq), &response, 60000), 0);
                EXPECT_EQ(bodyOf(response), std::to_string(seq));
            }
        });
    for (std::thread& thread : threads) thread.join();

    server.on(kCommand, [](auto&) {});
    Packet response = makeRequest(1);  // of an earlier call
    EXPECT_EQ(stream.call(makeRequest(1), &response, 100), -1);
    EXPECT_FALSE(response);
    EXPECT_EQ(stream.call(nullptr, &response, 100), -1);
    EXPECT_EQ(stream.call(makeRequest(1), static_cast<Packet*>(nullptr), 100), -1);
}

TEST_F(StreamCallTest, UnaskedPackets) {
    struct Listener {
        void hear(Packet packet) {
            body = bodyOf(packet);
            heard.happened();
        }
        std::string body;
        Happening heard;
    } listener;
    EXPECT_EQ(stream.attachNotifyProc(kCommand, {&Listener::hear, &listener}), 0);
    EXPECT_EQ(stream.attachNotifyProc(kCommand, {&Listener::hear, &listener}), -1);
    auto link = server.takeLink();
    link->send({0x30, kCommand, 0, "notify"});
    ASSERT_TRUE(listener.heard.wait());
    EXPECT_EQ(listener.body, "notify");

    EXPECT_EQ(stream.detachNotifyProc(kCommand), 0);
    EXPECT_EQ(stream.detachNotifyProc(kCommand), -1);
    link->send({0x30, kCommand, 0, "for the owner"});
    link->send({0x10, kCommand, 0, "request"});
    EXPECT_EQ(next(), StreamPacket);
    EXPECT_EQ(next(), StreamPacket);
    EXPECT_EQ(eventBodies, (std::vector<std::string>{"for the owner", "request"}));
}

TEST_F(StreamCallTest, ABrokenLinkRefusesCalls) {
    EXPECT_EQ(call(1), 1);
    server.take().link->cut();
    EXPECT_EQ(next(), StreamLinkError);
    EXPECT_EQ(call(2), -1);
    EXPECT_EQ(stream.send(makeRequest(3)), -1);
    stream.close();
    EXPECT_EQ(next(), StreamClosed);
    EXPECT_EQ(answered, (std::map<uint32_t, std::string>{{1, "none"}}));
    EXPECT_EQ(call(4), -1);
    events.push_back(StreamClosed);  // for the destructor
    heard.happened();
}
