#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <exception>
#include <functional>
#include <string>
#include <thread>

#include "platform/infra/Semaphore.h"
#include "platform/infra/Thread.h"
#include "storage/protocol/runtime/Backtrace.h"
#include "storage/protocol/runtime/Log.h"
#include "storage/protocol/runtime/LogWriter.h"
#include "storage/protocol/runtime/ProcessState.h"
#include "tests/support/TempFolder.h"

using namespace Norvale;
using namespace Norvale::ZELK;
using testing::HasSubstr;
using testing::Not;

namespace {

// Tells of its calls.
struct Trigger {
    void run(int) { called.post(); }
    SignalTrigger bound() { return {&Trigger::run, this}; }
    Infra::CSemaphore called;
};

class SignalsTest : public testing::Test {
  protected:
    void openLog(int maxFileMiB = 10) {
        CLog::instance()->init(folder.path(), "SDK", 4, false, true, maxFileMiB, 2, 0, false);
    }
    // Runs the body in a process of its own, which ends with 0 unless something else ends it.
    static int runChild(const std::function<void()>& body) {
        const pid_t child = fork();
        if (child == 0) {
            alarm(60);
            body();
            _exit(testing::Test::HasFailure());
        }
        int status = 0;
        waitpid(child, &status, 0);
        return status;
    }
    std::string log() const { return folder.read("SDK_log_current.log"); }

    TempFolder folder;
};

// Uses up the stack.
int overflow(int depth) {
    volatile char frame[65536];
    frame[0] = static_cast<char>(depth);
    return depth ? overflow(depth + 1) + frame[0] : 0;
}

bool endedBy(int signal, int status) {
    return WIFSIGNALED(status) && WTERMSIG(status) == signal;
}

}  // namespace

TEST_F(SignalsTest, fatalSignalWritesAReportAndEndsTheProcess) {
    const struct {
        int signal;
        const char* line;
        std::function<void()> cause;
    } cases[] = {
        {SIGTERM, "#0,oops! Interrupt sign: 15   SIGTERM\n", [] { kill(getpid(), SIGTERM); }},
        {SIGSEGV, "#0,oops! Interrupt sign: 11   SIGSEGV\n",
         [] {
             volatile int* volatile nowhere = nullptr;
             *nowhere = 1;
         }},
        {SIGSEGV, "SIGSEGV\n", [] { overflow(1); }},
        {SIGSEGV, "SIGSEGV\n",
         [] {
             struct Thread : Infra::CThread {
                 Thread() : CThread("overflow") {}
                 void threadProc() override { overflow(1); }
             };
             (new Thread)->createThread();
         }},
        {SIGABRT, "#0,oops! Interrupt sign: 6   SIGABRT\n", [] { abort(); }},
    };
    for (const auto& test : cases) {
        const int status = runChild([&] {
            openLog();
            norvaleBacktraceInit();
            zelkLogInfo("last words\n");
            test.cause();
            for (;;) pause();
        });
        EXPECT_TRUE(endedBy(test.signal, status)) << status;
        const std::string text = log();
        EXPECT_THAT(text, HasSubstr("last words\n"));
        EXPECT_THAT(text, HasSubstr(test.line));
        EXPECT_THAT(text, HasSubstr("#0,Stack Trace:\n"));
        EXPECT_THAT(text, HasSubstr("storage_signals_test "));
        EXPECT_THAT(text, HasSubstr("#0,Memory Map:\n"));
        EXPECT_THAT(text, HasSubstr("[stack]\n"));
        std::filesystem::remove(folder.path("SDK_log_current.log"));
    }
}

TEST_F(SignalsTest, stackNamesFunctionsOfEveryModule) {
    runChild([&] {
        openLog();
        void* const frame = reinterpret_cast<void*>(&std::terminate);
        printStackTrace({&frame, 1});
        CLog::instance()->syncLog();
    });
    EXPECT_THAT(log(), testing::ContainsRegex("libstdc\\+\\+[^ ]* std::terminate\\(\\) \\["));
}

TEST_F(SignalsTest, userSignalsRunTheirTriggers) {
    const int status = runChild([&] {
        openLog();
        openLog();  // one more flush on SIGUSR1
        norvaleBacktraceInit();
        norvaleBacktraceInit();
        zelkLogInfo("cached\n");
        kill(getpid(), SIGUSR2);
        kill(getpid(), SIGUSR1);
        auto& last = *new Trigger;  // runs after those before it; maybe twice
        registerSigUSR1Trigger(last.bound());
        kill(getpid(), SIGUSR1);
        last.called.pend();
    });
    EXPECT_EQ(status, 0);
    const std::string text = log();
    EXPECT_THAT(text, HasSubstr("cached\n"));
    EXPECT_THAT(text, HasSubstr("#0,Not registe SIGUSR2 Trigger\n"));
    const size_t first = text.find("get USR1 sync log\n");
    EXPECT_NE(first, text.npos);
    EXPECT_NE(text.find("get USR1 sync log\n", first + 1), text.npos);
}

TEST_F(SignalsTest, exitTriggerRunsOnce) {
    const int status = runChild([&] {
        openLog();
        norvaleBacktraceInit();
        Trigger trigger;
        registerExitSigTrigger(trigger.bound());
        kill(getpid(), SIGTERM);
        trigger.called.pend();
        CLog::instance()->syncLog();
        kill(getpid(), SIGTERM);
        for (;;) pause();
    });
    EXPECT_TRUE(endedBy(SIGTERM, status)) << status;
    EXPECT_THAT(log(), Not(HasSubstr("oops!")));
}

// Signals arrive while their threads hold the log's lock, or wait for it.
TEST_F(SignalsTest, busyLogDoesNotHang) {
    const int status = runChild([&] {
        openLog(1024);  // the report stays in this file
        CLog::instance()->setNoCache(true);
        norvaleBacktraceInit();
        pthread_t threads[4];
        for (pthread_t& thread : threads)
            pthread_create(
                &thread, nullptr,
                [](void*) -> void* {
                    for (;;) CLog::instance()->logMessage("busy\n");
                },
                nullptr);
        for (int i = 0; i < 100; i++)
            for (pthread_t thread : threads) pthread_kill(thread, SIGUSR1);
        pthread_kill(threads[0], SIGTERM);
        for (;;) pause();
    });
    EXPECT_TRUE(endedBy(SIGTERM, status)) << status;
    EXPECT_THAT(log(), HasSubstr("#0,oops! Interrupt sign: 15   SIGTERM\n"));
}

TEST_F(SignalsTest, forkedChildEndsAlone) {
#ifdef __SANITIZE_THREAD__
    GTEST_SKIP() << "the sanitizer does not deliver signals after a fork with threads";
#endif
    const int status = runChild([&] {
        openLog();
        norvaleBacktraceInit();
        EXPECT_TRUE(endedBy(SIGTERM, runChild([] {
                                kill(getpid(), SIGTERM);
                                for (;;) pause();
                            })));
        zelkLogInfo("still here\n");
        CLog::instance()->syncLog();
    });
    EXPECT_EQ(status, 0);
    EXPECT_THAT(log(), HasSubstr("still here\n"));
}

TEST_F(SignalsTest, javaProcessKeepsItsSignals) {
    const int status = runChild([&] {
        prctl(PR_SET_NAME, "javaw");
        norvaleBacktraceInit();
        kill(getpid(), SIGUSR1);
        for (;;) pause();
    });
    EXPECT_TRUE(endedBy(SIGUSR1, status)) << status;
}
