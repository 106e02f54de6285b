#include "cfgclient/shell/WorkerQueue.h"

#include <gtest/gtest.h>

#include <thread>

using namespace std::chrono_literals;

namespace {

constexpr int kFormat = EM_POLL_THREAD_RUN_STAT_FORMAT_DISK;
constexpr int kStop = EM_POLL_THREAD_RUN_STAT_THREAD_STOP;
constexpr int kExit = EM_POLL_THREAD_RUN_STAT_THREAD_EXIT;

TEST(WorkerQueue, AnExitWithMoreBehindItKeepsTheLoop) {
    WorkerQueue queue;
    queue.push({.code = kExit});
    int run = queue.push({.code = kFormat, .disk = "Disk1"});
    EXPECT_TRUE(queue.reopen());
    auto command = queue.take();
    ASSERT_TRUE(command);
    EXPECT_EQ(command->disk, "Disk1");
    EXPECT_EQ(command->run, run);
    EXPECT_FALSE(queue.reopen());

    queue.push({.code = kExit});
    EXPECT_FALSE(queue.take());
    EXPECT_TRUE(queue.reopen());
}

TEST(WorkerQueue, AStopCountsAtTheFrontOnly) {
    WorkerQueue queue;
    queue.push({.code = kFormat});
    queue.take();
    queue.push({.code = kExit});
    queue.push({.code = kStop});
    EXPECT_TRUE(queue.pause(0ms));
    queue.pushFront({.code = kStop});
    EXPECT_FALSE(queue.pause(1h));
}

TEST(WorkerQueue, ARequestedExitEndsTheRunningOperationAndAllOfItsCommands) {
    WorkerQueue queue;
    queue.reopen();
    int run = queue.push({.code = EM_POLL_THREAD_RUN_STAT_LOGIN});
    queue.take();
    std::thread other([&] {
        queue.push({.code = kFormat});
        queue.requestExit();
    });
    while (queue.pause(1h)) {
    }
    other.join();
    queue.pushFront({.code = EM_POLL_THREAD_RUN_STAT_GET_ALL_CONFIG, .run = run});
    queue.take();
    EXPECT_FALSE(queue.pause(0ms));
    EXPECT_FALSE(queue.take());

    // Nobody would take the exit now: it would end the next thread.
    queue.push({.code = kFormat});
    queue.requestExit();
    EXPECT_EQ(queue.peek(), EM_POLL_THREAD_RUN_STAT_NONE);
}

}  // namespace
