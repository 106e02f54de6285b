#include "platform/infra/Time.h"
#include "storage/base/net/MinHeap.h"
#include "tests/storage/base/net/Reactor.h"
#include "tests/support/LogCapture.h"

using namespace Norvale::NetFramework;

namespace {

struct Ticker : TestHandler {
    long handle_timeout(long) override {
        long result = calls < 3 ? results[calls] : -1;
        times[calls < 3 ? calls : 3] = Norvale::Infra::CTime::getCurrentMicroSecond();
        ++calls;
        called.happened();
        return result;
    }
    int calls = 0;
    long results[3] = {0, 60000, -1};
    uint64_t times[4] = {};
    Happening called;
};

using TimerTest = ReactorTest;

}  // namespace

TEST_F(TimerTest, ResultsSetTheNextInterval) {
    Ticker handler;
    uint64_t start = Norvale::Infra::CTime::getCurrentMicroSecond();
    long id = handler.SetTimer(20000);
    EXPECT_LE(id, kLastTimerId);
    for (int i = 0; i < 3; ++i) ASSERT_TRUE(handler.called.wait());
    // A timer may come 3 ms early.
    EXPECT_GE(handler.times[0] - start, 17000u);
    EXPECT_GE(handler.times[1] - handler.times[0], 17000u);
    EXPECT_GE(handler.times[2] - handler.times[1], 57000u);
    handler.DestroyTimer(id);
    handler.closeAndWait();
    EXPECT_EQ(handler.calls, 3);
}

TEST_F(TimerTest, OddIntervals) {
    Ticker handler;
    handler.results[0] = -1;
    handler.SetTimer(0);
    EXPECT_TRUE(handler.called.wait());
    LogCapture log;
    long id = handler.SetTimer(-1);
    EXPECT_TRUE(log.has("Set timer's value is too big,it will be reduce to 24h.\n"));
    handler.DestroyTimer(id);
    handler.closeAndWait();
}

TEST(MinHeap, GivesTimersInOrder) {
    CMinHeap heap;
    std::vector<SEvent> timers(300);
    for (int i = 0; i < 300; ++i) {
        timers[i].key = -1000 - i * 256 % 512;  // two pools
        timers[i].timer = {static_cast<uint64_t>(1 + i * 7919 % 300), 0};
        heap.Push(&timers[i]);
    }
    EXPECT_EQ(heap.earliest(), 1u);
    EXPECT_EQ(heap.Pop(0), nullptr);
    for (uint64_t expiry = 1; expiry <= 100; ++expiry)
        ASSERT_EQ(heap.Pop(100)->timer.expiry, expiry);
    EXPECT_EQ(heap.Pop(100), nullptr);
    EXPECT_EQ(heap.DeleteById(-5), nullptr);
    EXPECT_NE(heap.DeleteById(-1000), nullptr);
    int dropped = 0;
    int pool = poolOfId(-1256);
    for (SEvent* timer = heap.DeleteByPool(pool); timer; timer = timer->next) ++dropped;
    EXPECT_GT(dropped, 50);
    uint64_t last = 100;
    while (SEvent* timer = heap.Pop(300)) {
        EXPECT_GT(timer->timer.expiry, last);
        EXPECT_NE(poolOfId(timer->key), pool);
        last = timer->timer.expiry;
    }
}
