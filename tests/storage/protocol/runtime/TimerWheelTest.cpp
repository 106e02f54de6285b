#include "storage/protocol/runtime/TimerWheel.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <map>
#include <mutex>
#include <thread>
#include <vector>

#include "platform/infra/Semaphore.h"
#include "platform/infra/Thread.h"
#include "tests/support/LogCapture.h"

using namespace Norvale;
using ZELK::CTimer;

namespace {

long threadOf(long id) {
    return id >> 56;
}

// Tells of each of its calls; may do something in the first.
struct Proc {
    void call(long id) {
        if (running.exchange(true)) overlapped = true;
        lastId = id;
        if (calls++ == 0 && inFirstCall) inFirstCall(id);
        running = false;
        called.post();
    }
    CTimer::Proc bound() { return {&Proc::call, this}; }

    std::function<void(long)> inFirstCall;
    std::atomic<int> calls{0};
    std::atomic<long> lastId{0};
    std::atomic<bool> running{false}, overlapped{false};
    Infra::CSemaphore called;
};

}  // namespace

TEST(TimerWheelTest, idsSpreadOverThreadsAndNameTheirBucket) {
    const long threads = std::clamp(sysconf(_SC_NPROCESSORS_ONLN), 1L, 8L);
    Proc proc;
    std::vector<long> ids;
    std::map<long, int> perThread;
    for (long i = 0; i < 2 * threads; i++) {
        ids.push_back(CTimer::instance()->attach(proc.bound()));
        perThread[threadOf(ids.back())]++;
        EXPECT_LT(threadOf(ids.back()), threads);
        EXPECT_LT(ids.back() >> 48 & 0xff, 10);
        EXPECT_GE(ids.back() & 0xffffffffffff, 1);
    }
    if ((threads & (threads - 1)) == 0) {
        for (auto [thread, count] : perThread) EXPECT_EQ(count, 2) << thread;
    }
    for (long id : ids) CTimer::instance()->detach(id, true);
}

TEST(TimerWheelTest, callsUntilDetachedAndWaitsForARunningCall) {
    Proc proc;
    Infra::CSemaphore entered, leave;
    proc.inFirstCall = [&](long) {
        entered.post();
        leave.pend();
    };
    long id = CTimer::internalInstance()->attach(proc.bound());
    entered.pend();
    std::atomic<bool> detached{false};
    std::thread detacher([&] {
        CTimer::internalInstance()->detach(id, true);
        EXPECT_FALSE(proc.running);
        detached = true;
    });
    Infra::CThread::sleep(20);  // time for a detach that does not wait
    EXPECT_FALSE(detached);
    leave.post();
    detacher.join();
    EXPECT_EQ(proc.calls, 1);
    EXPECT_EQ(proc.lastId, id);

    Proc periodic;
    id = CTimer::internalInstance()->attach(periodic.bound());
    for (int i = 0; i < 3; i++) periodic.called.pend();
    CTimer::internalInstance()->detach(id, true);
    EXPECT_FALSE(periodic.overlapped);

    LogCapture log;
    CTimer::internalInstance()->detach(id, true);
    CTimer::internalInstance()->detach(0, true);
    EXPECT_TRUE(log.has("timer id:" + std::to_string(id) + " is no exist!"));
}

TEST(TimerWheelTest, procDetachesItselfAndAttachesIntoTheRunningPass) {
    // One of eight attached procs lands on the calling thread, in the bucket that runs.
    CTimer& timer = *CTimer::instance();
    Proc first, added[8];
    long ids[8];
    first.inFirstCall = [&](long id) {
        for (int i = 0; i < 8; i++) ids[i] = timer.attach(added[i].bound());
        timer.detach(id, true);
    };
    long id = timer.attach(first.bound());
    for (Proc& proc : added) proc.called.pend();
    EXPECT_TRUE(std::any_of(ids, ids + 8, [&](long other) { return other >> 48 == id >> 48; }));
    for (Proc& proc : added) proc.called.pend();  // a whole pass later
    EXPECT_EQ(first.calls, 1);
    for (long other : ids) timer.detach(other, true);
}

TEST(TimerWheelTest, manyThreadsAttachAndDetach) {
    std::vector<std::thread> users;
    for (int u = 0; u < 8; u++)
        users.emplace_back([] {
            for (int i = 0; i < 200; i++) {
                Proc proc;  // destroyed right after the detach
                long id = CTimer::instance()->attach(proc.bound());
                if (i == 100) proc.called.pend();
                CTimer::instance()->detach(id, true);
            }
        });
    for (std::thread& user : users) user.join();
}

// Objects that are destroyed after the services, and procs that are still attached then.
TEST(TimerWheelTest, servicesEndTogetherAtExit) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    auto leave = [] {
        static Proc proc;
        static long id = 0;
        std::atexit([] {
            long again = CTimer::internalInstance()->attach(proc.bound());
            CTimer::internalInstance()->detach(id, true);
            fprintf(stderr, "attach gave %ld\n", again);
        });
        CTimer::instance();
        id = CTimer::internalInstance()->attach(proc.bound());
        proc.called.pend();
        exit(0);
    };
    EXPECT_EXIT(leave(), testing::ExitedWithCode(0), "attach gave 0");
}
