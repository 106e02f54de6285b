#include "platform/infra/SystemCall.h"

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/time.h>

#include "tests/support/LogCapture.h"

namespace {

TEST(SystemCall, GivesTheShellsStatus) {
    LogCapture log;
    EXPECT_EQ(systemCall(nullptr), 1);
    EXPECT_EQ(log.take(), "");
    EXPECT_EQ(systemCall("exit 3"), 3 << 8);
    EXPECT_TRUE(log.has("linux_system /usr/bin/NorvaleExec don't exsit, use standard exec"));
    EXPECT_EQ(systemCall("kill -9 $$"), SIGKILL);
}

TEST(SystemCall, WaitsOnWhenASignalArrives) {
    struct sigaction action {
    }, old{};
    action.sa_handler = [](int) {};
    sigaction(SIGALRM, &action, &old);
    const itimerval every10Ms{{0, 10000}, {0, 10000}}, never{};
    setitimer(ITIMER_REAL, &every10Ms, nullptr);
    EXPECT_EQ(Norvale::Infra::systemCall("sleep 0.1; exit 3"), 3 << 8);
    setitimer(ITIMER_REAL, &never, nullptr);
    sigaction(SIGALRM, &old, nullptr);
}

}  // namespace
