#include <fcntl.h>

#include <functional>
#include <latch>

#include "platform/infra/Time.h"
#include "storage/base/net/SystemInfo.h"
#include "tests/storage/base/net/Reactor.h"
#include "tests/support/LogCapture.h"

using namespace Norvale::NetFramework;

namespace {

// Writes down its calls; a test can hang its own steps into them.
struct Watcher : TestHandler {
    int handle_input(int fd) override { return call("input", fd, onInput); }
    int handle_output(int fd) override { return call("output", fd, onOutput); }
    int handle_exception(int fd) override { return call("exception", fd, onException); }
    int handle_input_timeout(int fd) override { return call("input timeout", fd, onTimeout); }
    int handle_output_timeout(int fd) override { return call("output timeout", fd, onTimeout); }

    using Step = std::function<int()>;
    int call(const char* name, int fd, const Step& step) {
        {
            Norvale::Infra::CGuard guard(lock);
            calls.push_back(name);
            lastFd = fd;
        }
        int result = step ? step() : 0;
        called.happened();
        return result;
    }
    std::vector<std::string> take() {
        Norvale::Infra::CGuard guard(lock);
        return std::move(calls);
    }

    Norvale::Infra::CMutex lock;
    std::vector<std::string> calls;
    int lastFd = -1;
    Step onInput, onOutput, onException, onTimeout;
    Happening called;
};

int readByte(CSockStream& sock) {
    char byte;
    return sock.Recv(&byte, 1) == 1 ? byte : -1;
}

using Calls = std::vector<std::string>;
using SocketEventTest = ReactorTest;

}  // namespace

TEST_F(SocketEventTest, InterestAddsUpAndIsTakenAway) {
    Watcher handler;
    SockPair pair;
    handler.onInput = [&] { return readByte(pair.sock), 0; };
    handler.onOutput = [&] { return handler.UnregisterSock(pair.sock, kSockOutput); };
    handler.onException = [&] { return handler.RemoveSock(pair.sock); };
    pair.send('a');
    handler.RegisterSock(pair.sock, kSockInput, 0);
    ASSERT_TRUE(handler.called.wait());
    EXPECT_EQ(handler.lastFd, pair.sock.GetHandle());
    handler.RegisterSock(pair.sock, kSockOutput, 0);
    ASSERT_TRUE(handler.called.wait());
    EXPECT_EQ(handler.take(), (Calls{"input", "output"}));

    pair.send('b');
    ASSERT_TRUE(handler.called.wait());
    EXPECT_EQ(handler.take(), Calls{"input"});
    pair.peer.reset();
    ASSERT_TRUE(handler.called.wait());
    EXPECT_EQ(handler.take(), Calls{"exception"});
    handler.closeAndWait();
}

TEST_F(SocketEventTest, ReadableAndWritableGivesInputThenOutput) {
    Watcher handler;
    SockPair pair;
    handler.onInput = [&] { return readByte(pair.sock), 0; };
    handler.onOutput = [&] { return handler.RemoveSock(pair.sock); };
    pair.send('a');
    handler.RegisterSock(pair.sock, kSockInput | kSockOutput, 0);
    ASSERT_TRUE(handler.called.wait());
    ASSERT_TRUE(handler.called.wait());
    EXPECT_EQ(handler.take(), (Calls{"input", "output"}));
    handler.closeAndWait();
}

TEST_F(SocketEventTest, RefusesBadDescriptors) {
    LogCapture log;
    TestHandler handler;
    CSockStream none;
    EXPECT_EQ(handler.RegisterSock(none, kSockInput, 0), -1);
    EXPECT_TRUE(log.has("RegisterSock sock fd error, fd: -1\n"));
    handler.closeAndWait();
}

TEST_F(SocketEventTest, TimeOutsFollowTheResults) {
    Watcher handler;
    SockPair pair;
    handler.onInput = [&] { return readByte(pair.sock), 150; };
    auto now = Norvale::Infra::CTime::getCurrentMilliSecond;
    uint64_t start = now();
    handler.RegisterSock(pair.sock, kSockInput, 100'999);
    ASSERT_TRUE(handler.called.wait());
    EXPECT_GT(now() - start, 100u);
    EXPECT_EQ(handler.take(), Calls{"input timeout"});

    // It is not armed again, the socket stays: a result arms it anew.
    pair.send('a');
    ASSERT_TRUE(handler.called.wait());
    ASSERT_TRUE(handler.called.wait());
    EXPECT_EQ(handler.take(), (Calls{"input", "input timeout"}));

    // Output interest alone gives the other call.
    handler.UnregisterSock(pair.sock, kSockInput);
    handler.RemoveSock(pair.sock);
    std::vector<char> much(1 << 20);
    while (pair.sock.Send(much.data(), much.size()) > 0) {
    }
    handler.RegisterSock(pair.sock, kSockOutput, 1000);
    ASSERT_TRUE(handler.called.wait());
    EXPECT_EQ(handler.take(), Calls{"output timeout"});
    handler.RemoveSock(pair.sock);
    handler.closeAndWait();
}

// A callback that is still running when its socket goes and the same descriptor comes back with
// a new one, of the same handler or another: what the old socket had left is not delivered.
TEST_F(SocketEventTest, NothingOldOnADescriptorUsedAgain) {
    for (bool sameHandler : {true, false}) {
        Watcher first, other;
        Watcher& second = sameHandler ? first : other;
        SockPair old, fresh;
        Happening inside, release;
        first.onInput = [&, blocks = true]() mutable {
            if (!std::exchange(blocks, false)) return readByte(fresh.sock);
            inside.happened();
            EXPECT_TRUE(release.wait());
            return 0;
        };
        other.onInput = [&] { return readByte(fresh.sock); };
        old.send('a');
        // Writable as well: handle_output waits behind handle_input.
        first.RegisterSock(old.sock, kSockInput | kSockOutput, 0);
        ASSERT_TRUE(inside.wait());
        first.RemoveSock(old.sock);
        int fd = old.sock.GetHandle();
        ASSERT_EQ(::dup2(fresh.sock.GetHandle(), fd), fd);  // closes the old socket
        fresh.sock.Close();
        fresh.sock.Attach(old.sock.Detach());
        second.RegisterSock(fresh.sock, kSockInput, 1000);
        release.happened();
        ASSERT_TRUE(first.called.wait());

        // The new registration's own time-out counts, not the old callback's result.
        ASSERT_TRUE(second.called.wait());
        EXPECT_EQ(second.take(),
                  sameHandler ? (Calls{"input", "input timeout"}) : Calls{"input timeout"});
        fresh.send('b');
        ASSERT_TRUE(second.called.wait());
        EXPECT_EQ(second.take(), Calls{"input"});
        second.RemoveSock(fresh.sock);
        first.closeAndWait();
        other.closeAndWait();
    }
}

// Callbacks that block hold up no other socket as long as there is a worker left.
TEST_F(SocketEventTest, AllWorkersCanBeInCallbacks) {
    struct Blocking : TestHandler {
        int handle_input(int) override {
            all->arrive_and_wait();
            return RemoveSock(pair.sock);
        }
        std::latch* all;
        SockPair pair;
    };
    int workers = CSystemInfo::GetCpuNum();
    for (int round = 0; round < 20; ++round) {
        std::latch all(workers);
        std::vector<Blocking> handlers(workers);
        for (Blocking& handler : handlers) {
            handler.all = &all;
            handler.RegisterSock(handler.pair.sock, kSockInput, 0);
        }
        for (Blocking& handler : handlers) handler.pair.send('a');
        all.wait();
        for (Blocking& handler : handlers) handler.closeAndWait();
    }
}
