#include "platform/infra/Timer.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <atomic>
#include <thread>
#include <vector>

#include "platform/infra/Semaphore.h"
#include "platform/infra/Thread.h"
#include "platform/infra/ThreadManager.h"
#include "platform/infra/TimerManager.h"
#include "tests/support/LogCapture.h"

namespace Norvale::Infra {
namespace {

constexpr unsigned kNever = 3600 * 1000;

// A callback that counts its calls and can be held back.
struct Callback {
    void call(unsigned long value) {
        EXPECT_EQ(running++, 0) << "calls of one timer overlap";
        param = value;
        calls++;
        called.post();
        if (hold) release.pend();
        running--;
    }
    CTimer::Proc proc() { return {&Callback::call, this}; }

    std::atomic<int> running{0}, calls{0};
    std::atomic<unsigned long> param{0};
    std::atomic<bool> hold{false};
    CSemaphore called, release;
};

TEST(Timer, CallsOnceAtOnceOrLater) {
    Callback callback;
    CTimer timer("once");
    EXPECT_FALSE(timer.stop());
    ASSERT_TRUE(timer.start(callback.proc(), 0, 0, 7));
    callback.called.pend();
    EXPECT_EQ(callback.param, 7u);
    EXPECT_FALSE(timer.isStarted());
    EXPECT_TRUE(timer.isCalled());
    timer.stopAndWait();  // a call that is due before this one has returned would be skipped

    ASSERT_TRUE(timer.start(callback.proc(), kNever));
    EXPECT_TRUE(timer.isStarted());
    EXPECT_FALSE(timer.isCalled());
    ASSERT_TRUE(timer.start(callback.proc(), 20, 0, 8));  // anew
    callback.called.pend();
    EXPECT_EQ(callback.param, 8u);
    timer.stopAndWait();
    EXPECT_EQ(callback.calls, 2);
}

TEST(Timer, StopMayCallNow) {
    Callback once, periodic;
    CTimer timer("now");
    timer.start(once.proc(), kNever);
    EXPECT_TRUE(timer.stop(true));
    once.called.pend();
    timer.start(periodic.proc(), kNever, kNever);
    EXPECT_TRUE(timer.stop(true));
    EXPECT_FALSE(timer.stop(true));
    timer.stopAndWait();
    EXPECT_EQ(periodic.calls, 0);
}

TEST(Timer, SkipsCallsWhileOneRuns) {
    Callback slow, clock;
    slow.hold = true;
    CTimer slowTimer("slow"), clockTimer("clock");
    slowTimer.start(slow.proc(), 1, 5);
    slow.called.pend();
    clockTimer.start(clock.proc(), 1, 5);
    for (int i = 0; i < 5; i++) clock.called.pend();
    EXPECT_EQ(slow.calls, 1);
    EXPECT_TRUE(slowTimer.isRunning());
    EXPECT_FALSE(slowTimer.start(slow.proc(), 0, 5));

    LogCapture log(logLevelInfo);
    CTimerManager::instance()->dumpTimers();
    const std::string table = log.take();
    EXPECT_THAT(table, testing::ContainsRegex(" slow .* 5 .* Running\n"));
    EXPECT_THAT(table, testing::ContainsRegex(" clock .* 5 "));

    slow.hold = false;
    slow.release.post();
    slow.called.pend();
    slow.called.pend();
}

TEST(Timer, ANewPeriodKeepsThePhase) {
    Callback callback;
    CTimer timer("period");
    // With the old period taken off, the next call lies before the clock's begin.
    timer.start(callback.proc(), kNever, 4000000000);
    timer.setPeriodTime(1000);
    callback.called.pend();
}

TEST(Timer, MayStopItselfAndWaitsForOthers) {
    struct Body {
        void stopSelf(unsigned long) {
            EXPECT_TRUE(timer.stopAndWait());
            entered.post();
            CThread::sleep(30);
            finished = true;
        }
        CTimer timer{"self"};
        CSemaphore entered;
        bool finished = false;
    } body;
    body.timer.start({&Body::stopSelf, &body}, 1, 1);
    body.entered.pend();
    EXPECT_TRUE(body.timer.stopAndWait());
    EXPECT_TRUE(body.finished);
}

int idleThreads() {
    LogCapture log(logLevelInfo);
    CThreadManager::instance()->dumpThreads();
    int count = 0;
    const std::string table = log.take();
    for (size_t at = 0; (at = table.find("[Pooled]", at)) != table.npos; at++) count++;
    return count;
}

TEST(Timer, KeepsNoMoreIdleThreadsThanAllowed) {
    CTimerManager::instance()->limitIdlePooled(2);
    Callback callbacks[4];
    CTimer timers[4]{CTimer("a"), CTimer("b"), CTimer("c"), CTimer("d")};
    for (int i = 0; i < 4; i++) {
        callbacks[i].hold = true;
        timers[i].start(callbacks[i].proc(), 0);
        callbacks[i].called.pend();
    }
    for (auto& callback : callbacks) callback.release.post();
    while (idleThreads() != 2) CThread::sleep(1);
    CTimerManager::instance()->limitIdlePooled(0);
}

TEST(Timer, ManyThreadsStartAndStopTheSameTimers) {
    std::atomic<int> calls{0};
    struct Count {
        void call(unsigned long) { (*calls)++; }
        std::atomic<int>* calls;
    } count{&calls};
    CTimer timers[4]{CTimer("a"), CTimer("b"), CTimer("c"), CTimer("d")};
    std::vector<std::thread> threads;
    for (int t = 0; t < 4; t++)
        threads.emplace_back([&, t] {
            for (int i = 0; i < 200; i++) {
                CTimer& timer = timers[(i + t) % 4];
                timer.start({&Count::call, &count}, i % 3, i % 2);
                timer.setPeriodTime(1);
                if (i % 5 == 0) timer.stopAndWait();
            }
        });
    for (auto& thread : threads) thread.join();
    for (auto& timer : timers) timer.stopAndWait();
    const int after = calls;
    CThread::sleep(30);
    EXPECT_EQ(calls, after);
    EXPECT_GT(after, 0);
}

[[noreturn]] void exitFromACallback() {
    static CTimer late("late"), periodic("periodic"), last("last");
    late.start(
        +[](unsigned long) {}, kNever);
    periodic.start(
        +[](unsigned long) {}, 1, 1);
    last.start(
        +[](unsigned long) { exit(late.isStarted() ? 0 : 1); }, 50);
    CSemaphore().pend();
    abort();
}

// In a process of its own: its first timers must not fire at once, and the timers are destroyed
// after the scheduler has ended.
TEST(TimerDeathTest, ACallbackMayEndTheProcess) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    EXPECT_EXIT(exitFromACallback(), testing::ExitedWithCode(0), "");
}

}  // namespace
}  // namespace Norvale::Infra
