#include <atomic>
#include <thread>

#include "tests/storage/base/net/Reactor.h"

using namespace Norvale::NetFramework;

namespace {

struct SelfDeleting : CNetHandler {
    int handle_close(CNetHandler*) override { return delete this, 0; }
};

// Counts errors on a socket that has none.
struct Healthy : SelfDeleting {
    explicit Healthy(std::atomic<int>& wrong) : wrong(wrong) {}
    int handle_exception(int) override { return ++wrong, 0; }
    std::atomic<int>& wrong;
};

}  // namespace

// Broken sockets are removed while their errors are under way, and healthy ones take over their
// descriptors at once.
TEST_F(ReactorTest, ErrorsStayWithTheirSocket) {
    std::atomic<int> wrong{0};
    std::vector<std::thread> threads;
    for (int t = 0; t < 4; ++t)
        threads.emplace_back([&] {
            for (int round = 0; round < 3000; ++round) {
                auto* broken = new SelfDeleting;
                {
                    SockPair pair;
                    pair.peer.reset();
                    broken->RegisterSock(pair.sock, kSockInput, 0);
                    broken->RemoveSock(pair.sock);
                }
                auto* healthy = new Healthy(wrong);
                SockPair pair;
                healthy->RegisterSock(pair.sock, kSockInput, 0);
                if (round % 8 == 0) std::this_thread::yield();
                healthy->RemoveSock(pair.sock);
                broken->Close();
                healthy->Close();
            }
        });
    for (std::thread& thread : threads) thread.join();
    EXPECT_EQ(wrong, 0);
}
