#include <random>

#include "storage/base/net/SockAddr.h"
#include "storage/protocol/transport/Stream.h"
#include "tests/storage/protocol/transport/Traffic.h"

using namespace Norvale::ZELK;
using Norvale::NetFramework::CSockAddrIPv4;

namespace {

// A client that counts how its calls end.
struct Client {
    explicit Client(uint16_t port) : address(INADDR_LOOPBACK, port) {
        stream.setAutoReconnect(-1, {&Client::makeLogin, this}, {&Client::examineLogin, this});
        EXPECT_EQ(stream.connect({&Client::hear, this}, &address), 0);
    }
    bool makeLogin(int, Packet& request) {
        request = makeRequest(0, "", kLogin);
        return true;
    }
    bool examineLogin(int, Packet&) { return true; }
    void hear(int event, Packet) {
        EXPECT_FALSE(ended.exchange(event == StreamClosed));
        if (event == StreamClosed) closed.happened();
    }
    void respond(Packet request, Packet) {
        EXPECT_FALSE(ended);
        ++answers[request->getSequence()];
    }

    CSockAddrIPv4 address;
    std::atomic<bool> ended{false};
    std::atomic<int> answers[200] = {};
    Happening closed;
    CStream stream;
};

}  // namespace

// Links that break and are reset at any time, and streams that are closed at any time: every call
// that was accepted ends once, and before its stream does.
TEST_F(ReactorTest, NoCallIsLostOrAnsweredTwice) {
    expectPackets();
    StorageServer server;
    server.on(kLogin, [](auto& request) { request.answer(); });
    server.on(kCommand, [](auto& request) {
        if (request.seq % 50 == 49) return request.link->cut();
        if (request.seq % 3 != 0) request.answer(request.body);
    });
    std::vector<std::thread> threads;
    for (unsigned t = 0; t < 32; ++t)
        threads.emplace_back([&, t] {
            std::mt19937 random(t);
            for (int round = 0; round < 3; ++round) {
                Client client(server.port());
                std::string body(random() % 20000, 'x');
                int accepted[200] = {};
                for (uint32_t i = 0, count = random() % 200; i < count; ++i) {
                    accepted[i] = client.stream.call(makeRequest(i, body),
                                                     {&Client::respond, &client}, random() % 1000);
                    if (random() % 100 == 0) client.stream.reset();
                    // So that some outlive a link or two.
                    std::this_thread::sleep_for(std::chrono::milliseconds(random() % 16));
                }
                client.stream.close();
                EXPECT_TRUE(client.closed.wait());
                for (int i = 0; i < 200; ++i) ASSERT_EQ(client.answers[i], accepted[i]) << i;
            }
        });
    for (std::thread& thread : threads) thread.join();
}
