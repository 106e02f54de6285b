#include <set>

#include "tests/storage/base/net/Reactor.h"
#include "tests/support/LogCapture.h"

using namespace Norvale::NetFramework;

namespace {

struct Receiver : TestHandler {
    using TestHandler::TestHandler;
    int handle_message(long from, unsigned message, long param) override {
        last = {from, message, param};
        entered.happened();
        if (message == 1) {
            EXPECT_TRUE(release.wait());
        }
        return 0;
    }
    struct {
        long from;
        unsigned message;
        long param;
    } last{};
    Happening entered, release;
};

using HandlerTest = ReactorTest;

}  // namespace

TEST_F(HandlerTest, MessagesReachTheNamedOrDefaultReceiver) {
    Receiver sender, receiver;
    sender.Notify(receiver.GetID(), 7, 70);
    ASSERT_TRUE(receiver.entered.wait());
    EXPECT_EQ(receiver.last.from, sender.GetID());
    EXPECT_EQ(receiver.last.message, 7u);
    EXPECT_EQ(receiver.last.param, 70);

    sender.Notify(8, 80);  // no receiver is set
    sender.SetDefaultRcer(receiver.GetID());
    sender.Notify(9, 90);
    ASSERT_TRUE(receiver.entered.wait());
    EXPECT_EQ(receiver.last.message, 9u);

    // The close message's number is only special from the handler itself.
    sender.Notify(12, 0);
    ASSERT_TRUE(receiver.entered.wait());
    receiver.closeAndWait();
    sender.Notify(10, 100);  // dropped
    sender.closeAndWait();
    EXPECT_FALSE(receiver.entered.already());
}

TEST_F(HandlerTest, ClosesOnceAndAfterItsLastCallback) {
    Receiver handler;
    handler.Notify(handler.GetID(), 1, 0);
    ASSERT_TRUE(handler.entered.wait());
    handler.Close();
    handler.Close();

    SockPair pair;
    EXPECT_EQ(handler.RegisterSock(pair.sock, kSockInput, 0), -1);
    EXPECT_EQ(handler.RemoveSock(pair.sock), 0);
    EXPECT_EQ(handler.SetTimer(1000), -1);
    EXPECT_FALSE(handler.closed.already());

    handler.release.happened();
    EXPECT_TRUE(handler.closed.wait());
    // Whatever else the pool had to do for the handler is done when the pool has ended.
    CNetThread::DestroyThreadPool();
    EXPECT_FALSE(handler.closed.already());
    CNetThread::CreateThreadPool(4, false);
}

TEST_F(HandlerTest, WithoutAPoolNothingWorksAndNothingBreaks) {
    for (int pool : {5, 64, -1}) {  // -1 is what a failed CreatePrivatePool gives
        LogCapture log;
        Receiver handler(pool);
        EXPECT_TRUE(log.has("Can't find the thread pool " + std::to_string(pool) +
                            ", create thread pool first!\n"));
        EXPECT_EQ(handler.GetID(), 0);
        SockPair pair;
        EXPECT_EQ(handler.RegisterSock(pair.sock, kSockInput, 0), -1);
        EXPECT_EQ(handler.SetTimer(1000), -1);
        handler.Close();
    }
}

TEST_F(HandlerTest, ReportsSocketsLeftBehind) {
    SockPair pair;
    auto handler = std::make_unique<TestHandler>();
    handler->RegisterSock(pair.sock, kSockInput, 0);
    handler->closeAndWait();
    pair.send('a');
    LogCapture log;
    handler.reset();
    EXPECT_TRUE(log.has("has not been removed, please remove it before close the obj!\n"));

    // Another handler can still take the socket over.
    struct Heir : TestHandler {
        int handle_input(int) override { return called.happened(), RemoveSock(*sock); }
        CSock* sock = nullptr;
        Happening called;
    } heir;
    heir.sock = &pair.sock;
    heir.RegisterSock(pair.sock, kSockInput, 0);
    EXPECT_TRUE(heir.called.wait());
    heir.closeAndWait();
}

TEST(IdPool, UsesOldIdsAgainOnlyWhenManyWait) {
    CIdPool ids(3);
    constexpr long kFirst = -6553600 + 256 * 3;
    EXPECT_EQ(ids.GetId(), kFirst);
    EXPECT_EQ(poolOfId(kFirst), 3);
    for (int i = 1; i < 1025; ++i) EXPECT_EQ(ids.GetId(), kFirst - i * 65536L);
    for (int i = 0; i < 1024; ++i) ids.ReleaseId(kFirst - i * 65536L);
    EXPECT_EQ(ids.GetId(), kFirst - 1025 * 65536L);
    ids.ReleaseId(kFirst - 1024 * 65536L);
    EXPECT_EQ(ids.GetId(), kFirst + 1);

    // The low byte goes round without touching the rest.
    CIdPool other(0);
    for (int i = 0; i < 1025; ++i) other.ReleaseId(-256 + 255);
    EXPECT_EQ(other.GetId(), -256);
}

TEST(ReclaimPool, HandsOutWhatCameLast) {
    CReclaimPool pool;
    SEvent* first = pool.Pop();
    SEvent* second = pool.Pop();
    EXPECT_NE(first, second);
    pool.Push(first);
    pool.Push(second);
    EXPECT_EQ(pool.Pop(), second);
    pool.Push(second);
}
