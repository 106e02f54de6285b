#include "platform/infra/Thread.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/resource.h>

#include <atomic>
#include <chrono>
#include <thread>

#include "platform/infra/Semaphore.h"
#include "platform/infra/ThreadLite.h"
#include "platform/infra/ThreadManager.h"
#include "platform/infra/Time.h"
#include "tests/support/LogCapture.h"

namespace Norvale::Infra {
namespace {

using testing::HasSubstr;

// A thread that says when its body has begun and loops until it is stopped.
class Looper : public CThread {
  public:
    explicit Looper(const char* name) : CThread(name) {}
    ~Looper() override { stopAndWait(); }

    bool startAndWait() { return createThread() && began.pend() == 0; }

    void threadProc() override {
        began.post();
        while (looping()) sleep(1);
        ended++;
    }

    CSemaphore began;
    std::atomic<int> ended{0};
};

TEST(Thread, StartsStopsAndStartsAgain) {
    LogCapture log;
    CThreadManager& manager = *CThreadManager::instance();
    Looper thread("forty characters are more than what fits");
    EXPECT_EQ(thread.getThreadID(), -1);
    for (int round = 1; round <= 3; round++) {
        ASSERT_TRUE(thread.startAndWait());
        EXPECT_FALSE(thread.createThread());
        const int tid = thread.getThreadID();
        CString name;
        EXPECT_TRUE(manager.getThreadNameByID(tid, name));
        EXPECT_EQ(name, "forty characters are more than ");
        EXPECT_TRUE(thread.destroyThread());
        EXPECT_EQ(thread.ended, round);
        EXPECT_TRUE(thread.isThreadOver());
        EXPECT_FALSE(manager.hasThread(tid));
    }
    EXPECT_FALSE(thread.destroyThread());
    EXPECT_FALSE(thread.cancelThread());
    const std::string text = log.take();
    EXPECT_THAT(text, HasSubstr("' is still running!\n"));
    EXPECT_THAT(text, HasSubstr("' has been destroyed!\n"));
    EXPECT_THAT(text, HasSubstr("' not exist!\n"));
}

TEST(Thread, WaitsForACancelledBody) {
    Looper thread("cancelled");
    for (int round = 1; round <= 50; round++) {
        ASSERT_TRUE(thread.startAndWait());
        EXPECT_TRUE(thread.cancelThread());
        if (round % 2) {
            EXPECT_TRUE(thread.destroyThread());
            EXPECT_EQ(thread.ended, round);
        }
    }
}

// The delegate's object and the thread end as soon as the destructor has returned.
TEST(Thread, ALiteOneMayStopItselfAndBeDestroyedMeanwhile) {
    struct Body {
        void run(CThreadLite& thread) {
            EXPECT_TRUE(thread.destroyThread());
            EXPECT_FALSE(thread.looping());
            stopped.post();
            CThread::sleep(5);
            finished = true;
        }
        CSemaphore stopped;
        bool finished = false;
    };
    for (int i = 0; i < 20; i++) {
        Body body;
        {
            CThreadLite thread({&Body::run, &body}, "lite");
            ASSERT_TRUE(thread.createThread());
            body.stopped.pend();
        }
        EXPECT_TRUE(body.finished);
    }
}

TEST(Thread, ReportsWhatTheSystemRefuses) {
    LogCapture log;
    CThreadLite thread({}, "tiny", CThread::kPriorityNormal, CThread::policyNormal, 1);
    EXPECT_FALSE(thread.createThread());
    EXPECT_TRUE(thread.isThreadOver());
    EXPECT_TRUE(log.has("errno=" + std::to_string(EINVAL)));
    EXPECT_TRUE(thread.destroyThread());
}

TEST(Thread, TableShowsWhoIsLate) {
    Looper late("Worker"), punctual("Other");
    ASSERT_TRUE(late.startAndWait());
    ASSERT_TRUE(punctual.startAndWait());
    punctual.setTimeout(1);
    punctual.setTimeout(0);
    late.setTimeout(1, CTime::getCurrentMilliSecond() - 10);
    EXPECT_TRUE(late.isTimeout());
    EXPECT_FALSE(punctual.isTimeout());

    const std::string id = std::to_string(late.getThreadID());
    std::string names;
    EXPECT_TRUE(CThreadManager::instance()->getTimeOutThreads(names));
    EXPECT_EQ(names, "Worker(" + id + ")");

    LogCapture log(logLevelInfo);
    CThreadManager::instance()->registerMainThread();
    CThreadManager::instance()->dumpThreads();
    const std::string table = log.take();
    EXPECT_THAT(table, testing::ContainsRegex("Main +[0-9]+   64  Normal\n"));
    EXPECT_THAT(table, testing::ContainsRegex("Worker +" + id + "   64  Timeout\n"));
    EXPECT_THAT(table, testing::ContainsRegex("Other +[0-9]+   64  Normal\n"));
}

TEST(Thread, SleepsItsTimeWhenSignalsInterrupt) {
    struct sigaction action {
    }, old{};
    action.sa_handler = [](int) {};
    sigaction(SIGUSR1, &action, &old);
    std::atomic<bool> done{false};
    std::thread sleeper([&] {
        auto start = std::chrono::steady_clock::now();
        CThread::sleep(50);
        EXPECT_GE(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(50));
        done = true;
    });
    while (!done) {
        pthread_kill(sleeper.native_handle(), SIGUSR1);
        std::this_thread::yield();
    }
    sleeper.join();
    sigaction(SIGUSR1, &old, nullptr);
}

TEST(Thread, LoadTakesAThreadOffTheProcessor) {
    EXPECT_DEATH(CThread::load(0), "percent >= 1 && percent <= 100");
    bool controlled = false;
    std::thread([&] {
        auto pauses = [] {
            rusage usage{};
            getrusage(RUSAGE_THREAD, &usage);
            return usage.ru_nvcsw;
        };
        CThread::load(100);  // no thread is limited yet
        LogCapture log;
        CThread::load(20);
        controlled = !log.has("pthread create failed");
        for (const long before = pauses(); controlled && pauses() < before + 50;)
            CTime::getCurrentMilliSecond();  // work; the sanitizer delivers signals in C calls
        CThread::load(100);
        CThread::load(50);  // and ends without taking it back
    }).join();
    if (!controlled) GTEST_SKIP() << "this system allows no real-time threads";
}

}  // namespace
}  // namespace Norvale::Infra
