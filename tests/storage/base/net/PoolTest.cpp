#include <atomic>

#include "storage/base/net/SystemInfo.h"
#include "tests/storage/base/net/Reactor.h"
#include "tests/support/LogCapture.h"

using namespace Norvale::NetFramework;

namespace {

struct Counter : TestHandler {
    using TestHandler::TestHandler;
    int handle_message(long, unsigned, long) override {
        arrived.happened();
        EXPECT_TRUE(release.wait());
        return 0;
    }
    Happening arrived, release;
};

}  // namespace

TEST(Pools, ThePublicPoolIsCounted) {
    LogCapture log;
    EXPECT_EQ(CNetThread::CreateThreadPool(4, false), 0);
    EXPECT_EQ(CNetThread::CreateThreadPool(4, false), 0);
    EXPECT_EQ(CNetThread::DestroyThreadPool(), 0);
    EXPECT_NE(TestHandler().GetID(), 0);
    EXPECT_EQ(CNetThread::DestroyThreadPool(), 0);
    EXPECT_EQ(TestHandler().GetID(), 0);
    EXPECT_EQ(CNetThread::DestroyThreadPool(), -1);
    EXPECT_TRUE(log.has("The private pool 0 not exist! Can't close it!\n"));
}

TEST(Pools, PrivatePools) {
    LogCapture log;
    int first = CNetThread::CreatePrivatePool(1, false);
    EXPECT_EQ(first, 1);
    {
        Counter handler(first);
        EXPECT_EQ(poolOfId(handler.GetID()), first);
        // There is a worker for each processor, whatever was asked for.
        int others = std::max(CSystemInfo::GetCpuNum(), 1);
        for (int i = 0; i < others; ++i) handler.Notify(handler.GetID(), 2, 0);
        for (int i = 0; i < others; ++i) EXPECT_TRUE(handler.arrived.wait());
        for (int i = 0; i < others; ++i) handler.release.happened();
        handler.closeAndWait();
    }
    EXPECT_EQ(CNetThread::CreatePrivatePool(1, false), 2);
    EXPECT_EQ(CNetThread::DestroyPrivatePool(1), 0);
    EXPECT_EQ(CNetThread::CreatePrivatePool(1, false), 1);
    EXPECT_EQ(CNetThread::DestroyPrivatePool(1), 0);
    EXPECT_EQ(CNetThread::DestroyPrivatePool(2), 0);
    log.take();

    EXPECT_EQ(CNetThread::DestroyPrivatePool(0), -1);
    EXPECT_EQ(CNetThread::DestroyPrivatePool(64), -1);
    EXPECT_EQ(log.take(), "");
    EXPECT_EQ(CNetThread::DestroyPrivatePool(1), -1);
    EXPECT_TRUE(log.has("The private pool 1 not exist! Can't close it!\n"));
    EXPECT_EQ(CNetThread::DestroyThreadPool(), -1);  // the last pool has ended the reactor
}

TEST(Pools, ThreadSettings) {
    EXPECT_EQ(CNetThread::SetThreadPriority(50, 0, 0), -1);
    EXPECT_EQ(CNetThread::SetThreadPriority(127, 2, 0), -1);
    EXPECT_EQ(CNetThread::SetRecvThreadPriority(50, 0, 0), 0);
    EXPECT_EQ(CNetThread::SetRecvThreadPriority(64, 2, 0), -1);
}

TEST(Pools, AFailedStartIsUndone) {
    LogCapture log(0);
    CNetThread::SetThreadPriority(64, 0, 1);  // no thread runs on a stack of one byte
    EXPECT_EQ(CNetThread::CreateThreadPool(4, false), -1);
    EXPECT_EQ(TestHandler().GetID(), 0);
    EXPECT_EQ(CNetThread::DestroyThreadPool(), -1);
    CNetThread::SetThreadPriority(64, 0, 0);
    EXPECT_EQ(CNetThread::CreateThreadPool(4, false), 0);
    EXPECT_EQ(CNetThread::DestroyThreadPool(), 0);
}

// A pool may go while its sockets, time-outs and timers are in full swing.
TEST(Pools, EndWithWorkLeft) {
    struct Busy : TestHandler {
        using TestHandler::TestHandler;
        int handle_output(int) override { return events.happened(), 1; }
        long handle_timeout(long) override { return events.happened(), 0; }
        Happening events;
    };
    LogCapture log(0);
    ASSERT_EQ(CNetThread::CreateThreadPool(1, false), 0);
    for (int round = 0; round < 8; ++round) {
        int index = CNetThread::CreatePrivatePool(1, false);
        Busy handler(index);
        SockPair pairs[20];
        for (SockPair& pair : pairs) {
            handler.RegisterSock(pair.sock, kSockOutput, 1000);
            handler.SetTimer(3000);
        }
        for (int i = 0; i < 50; ++i) EXPECT_TRUE(handler.events.wait());
        CNetThread::DestroyPrivatePool(index);
        for (SockPair& pair : pairs) EXPECT_EQ(handler.RemoveSock(pair.sock), 0);
        while (handler.events.already()) {
        }
        // The next pool takes the slot; nothing old may reach it.
        ASSERT_EQ(CNetThread::CreatePrivatePool(1, false), index);
        Busy next(index);
        EXPECT_NE(next.GetID(), handler.GetID());
        next.closeAndWait();
        EXPECT_FALSE(next.events.already());
        CNetThread::DestroyPrivatePool(index);
    }
    CNetThread::DestroyThreadPool();
}

// What was asked to close is closed, even when the pool goes at once.
TEST(Pools, CarryOutClosesBeforeTheyEnd) {
    for (int round = 0; round < 8; ++round) {
        int index = CNetThread::CreatePrivatePool(1, false);
        std::vector<std::unique_ptr<TestHandler>> handlers;
        for (int i = 0; i < 100; ++i) handlers.push_back(std::make_unique<TestHandler>(index));
        TestHandler late(index);
        for (auto& handler : handlers) EXPECT_TRUE(handler->Close());
        CNetThread::DestroyPrivatePool(index);
        for (auto& handler : handlers) EXPECT_TRUE(handler->closed.already());
        EXPECT_FALSE(late.Close());
        EXPECT_FALSE(late.Close());
    }
}
