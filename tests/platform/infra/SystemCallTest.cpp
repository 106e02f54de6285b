#include "platform/infra/SystemCall.h"

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/stat.h>
#include <sys/time.h>
#include <unistd.h>

#include "tests/support/LogCapture.h"
#include "tests/support/ProgramFile.h"

namespace {

TEST(SystemCall, GivesTheShellsStatus) {
    LogCapture log;
    EXPECT_EQ(systemCall(nullptr), 1);
    EXPECT_EQ(log.take(), "");
    EXPECT_EQ(systemCall("exit 3"), 3 << 8);
    EXPECT_TRUE(log.has("linux_system /usr/bin/NorvaleExec don't exsit, use standard exec"));
    EXPECT_EQ(systemCall("kill -9 $$"), SIGKILL);
}

// The working folder may be anybody's.
TEST(SystemCall, UsesOnlyAHelperThatNobodyElseCanChange) {
    if (access("/usr/bin/NorvaleExec", F_OK) == 0) GTEST_SKIP() << "the installed one goes before";
    constexpr uid_t kStranger = 64001;
    const uid_t own = geteuid();
    struct {
        mode_t folderMode, fileMode;
        uid_t folderOwner, fileOwner;
        bool used;
    } cases[] = {
        {0755, 0755, own, own, true},        {0777, 0755, own, own, false},
        {01777, 0755, own, own, false},      {0755, 0775, own, own, false},
        {0755, 0757, own, own, false},       {0755, 0755, kStranger, own, false},
        {0755, 0755, own, kStranger, false},
    };
    LogCapture log;
    for (const auto& c : cases) {
        if (own != 0 && (c.folderOwner != own || c.fileOwner != own)) continue;
        SCOPED_TRACE(&c - cases);
        TempFolder folder;
        const std::string helper =
            writeProgram(folder, "NorvaleExec", "#!/bin/sh\necho \"$@\" > used\nexit 5\n");
        ASSERT_EQ(chown(helper.c_str(), c.fileOwner, -1), 0);
        ASSERT_EQ(chown(folder.path().c_str(), c.folderOwner, -1), 0);
        ASSERT_EQ(chmod(helper.c_str(), c.fileMode), 0);
        ASSERT_EQ(chmod(folder.path().c_str(), c.folderMode), 0);
        std::filesystem::current_path(folder.path());
        EXPECT_EQ(systemCall("exit 3"), (c.used ? 5 : 3) << 8);
        EXPECT_EQ(folder.read("used"), c.used ? "sh -c exit 3\n" : "");
        // A link can lead to a folder where others write.
        std::filesystem::rename(helper, folder.path("other"));
        std::filesystem::create_symlink("other", helper);
        EXPECT_EQ(systemCall("exit 3"), 3 << 8);
        std::filesystem::current_path("/");
    }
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
