#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include "platform/windows/ChildProcess.h"
#include "tests/support/TempFolder.h"

namespace {

namespace fs = std::filesystem;
using windows::ChildProcess;

TEST(Logarch, PacksYesterdaysLogBesideItself) {
    TempFolder folder;
    const std::string program = folder.path("Logarch"), log = folder.write("logs/web.log", "text");
    fs::copy_file(LOGARCH_PROGRAM, program);
    fs::last_write_time(log, fs::last_write_time(log) - std::chrono::hours(24));
    const fs::file_time_type written = fs::last_write_time(log);
    folder.write("Logarch.xml",
                 "<Logarch><Common><CheckInterval>1</CheckInterval><ActionInterval>1"
                 "</ActionInterval><ActionThreshold>5</ActionThreshold></Common><BackupItems><Item>"
                 "<Tag>web</Tag><LogPath>logs</LogPath><BackupPath>old\\logs</BackupPath></Item>"
                 "</BackupItems></Logarch>");

    int nobody[2];  // reads what it prints
    ASSERT_EQ(pipe(nobody), 0);
    windows::Launch launch{program, {}, folder.path()};
    launch.output = launch.errors = nobody[1];
    close(nobody[0]);
    auto archiver = ChildProcess::start(launch);
    ASSERT_TRUE(archiver);
    close(nobody[1]);
    // It begins after a minute.
    siginfo_t end{};
    while (fs::exists(log) && end.si_pid == 0) {
        usleep(100'000);
        ASSERT_EQ(waitid(P_PID, archiver->id(), &end, WEXITED | WNOHANG | WNOWAIT), 0);
    }
    kill(archiver->id(), SIGTERM);
    EXPECT_EQ(archiver->wait(), 128 + SIGTERM);

    EXPECT_FALSE(fs::exists(log));
    const fs::path archive = *fs::directory_iterator(folder.path("old/logs"));
    EXPECT_TRUE(archive.filename().string().starts_with("web_")) << archive;
    ASSERT_EQ(ChildProcess::run({"/usr/bin/7zz", {"x", archive}, folder.path()}), 0);
    EXPECT_EQ(folder.read("web.log"), "text");
    EXPECT_LT(abs(fs::last_write_time(folder.path("web.log")) - written),
              std::chrono::microseconds(1));  // an archive counts in 100 ns
}

}  // namespace
