#include <gtest/gtest.h>
#include <sched.h>
#include <signal.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <thread>

#include "platform/windows/ProgramFile.h"
#include "platform/windows/ShellOpen.h"
#include "tests/support/ProgramFile.h"
#include "tests/support/TempFolder.h"

namespace {

using namespace windows;

class Processes : public testing::Test {
  protected:
    // A program of the test's own that runs until it is ended.
    std::string install(const std::string& name) {
        std::filesystem::create_directories(std::filesystem::path(folder.path(name)).parent_path());
        std::filesystem::copy_file("/bin/sleep", folder.path(name));
        return folder.path(name);
    }
    static bool isListed(int id) {
        auto processes = runningProcesses();
        return std::any_of(processes.begin(), processes.end(), [&](auto& p) { return p.id == id; });
    }
    TempFolder folder;
};

TEST_F(Processes, AreFoundByNameAndEnded) {
    // Processes of other folders are found too, so the name is this run's own.
    const std::string number = std::to_string(getpid());
    std::string program = install("A long program name " + number);
    auto child = shellOpen({"A long PROGRAM name " + number + ".exe", "1000", folder.path(), true});
    ASSERT_TRUE(child);
    // A program replaced on disk is still the same one.
    std::filesystem::remove(program);

    auto found = findProcess("a long program NAME " + number + ".EXE");
    ASSERT_TRUE(found);
    EXPECT_EQ(found->id, child->id());
    EXPECT_EQ(found->parent, getpid());
    EXPECT_EQ(found->path, program);

    Process stranger = *found;
    --stranger.started;
    EXPECT_FALSE(killProcess(stranger));
    stranger = *found;
    stranger.path = "/other";
    EXPECT_FALSE(killProcess(stranger));

    EXPECT_TRUE(killProcess(*found));
    EXPECT_EQ(child->wait(), 128 + SIGKILL);
    EXPECT_FALSE(killProcess(*found));
}

TEST_F(Processes, ThatRunAScriptAreFoundByIt) {
    // It waits for the other end of a pipe that nobody opens.
    const std::string number = std::to_string(getpid());
    std::string script =
        writeProgram(folder, "AgentWithALongName" + number, "#!/bin/sh\nread line < gate\n");
    ASSERT_EQ(mkfifo(folder.path("gate").c_str(), 0600), 0);
    auto child = shellOpen({script, "", folder.path()});
    ASSERT_TRUE(child);
    std::optional<Process> found;
    while (!found) found = findProcess("agentwithalongname" + number + ".exe");
    EXPECT_EQ(found->script, script);
    EXPECT_TRUE(killProcess(*found));
    child->wait();
}

TEST_F(Processes, RunAProgramByItsFileAndName) {
    const std::string program = install("runtime"), other = install("other");
    install("venv/runtime");
    std::filesystem::remove(folder.path("venv/runtime"));
    std::filesystem::create_symlink("../runtime", folder.path("venv/runtime"));
    const std::string link = folder.path("venv/runtime");
    struct {
        const char* command;  // of a shell in the folder
        bool runsProgram, runsLink, runsLinkFoundByName;
    } cases[] = {
        {"exec ./runtime 1000", true, false, false},
        {"PATH=.; exec runtime 1000", true, false, true},
        {"exec ./venv/runtime 1000", true, true, true},
        {"cd venv; exec ./runtime 1000", true, true, true},
        {"exec ./other 1000", false, false, false},
        // As after an update that moved the old program away.
        {"exec -a \"$PWD/runtime\" ./other 1000", true, false, false},
        {"exec -a \"title: $PWD/runtime\" ./other 1000", false, false, false},
        {"exec -a runtime ./other 1000", false, false, false},
        {"exec -a \"title: $PWD/venv/runtime -x\" ./runtime 1000", true, true, true},
        {"exec -a \"title: ./venv/runtime -x\" ./runtime 1000", true, true, true},
    };
    for (const auto& c : cases) {
        auto child = ChildProcess::start({"/bin/bash", {"-c", c.command}, folder.path()});
        ASSERT_TRUE(child);
        Process process;
        while ((process.path != program && process.path != other) || process.startedBy.empty() ||
               process.startedBy == "/bin/bash")
            for (const Process& each : runningProcesses())
                if (each.id == child->id()) process = each;
        EXPECT_EQ(ProgramFile(program).isRunBy(process), c.runsProgram) << c.command;
        EXPECT_EQ(ProgramFile(link).isRunBy(process), c.runsLink) << c.command;
        EXPECT_EQ(ProgramFile(link, true).isRunBy(process), c.runsLinkFoundByName) << c.command;
        EXPECT_TRUE(killProcess(process));
        child->wait();
    }
}

// As of a server that another user started, or that may open any port.
TEST_F(Processes, WhoseFileIsClosedToUsAreToldByTheirTitle) {
    const std::string program = install("server");
    Process process;
    process.path = process.startedBy = "server: listens " + program;
    EXPECT_TRUE(ProgramFile(program).isRunBy(process));
    EXPECT_FALSE(ProgramFile(install("other")).isRunBy(process));
}

TEST_F(Processes, AreListedWhateverTheyCloseOffButNotInContainers) {
    if (geteuid() != 0) GTEST_SKIP() << "only root may change its root";
    constexpr int kRoot = 1, kMounts = 2, kMainThread = 4;
    for (int left : {kRoot, kMounts, kMainThread, kRoot | kMainThread, kRoot | kMounts}) {
        SCOPED_TRACE(left);
        int done[2];
        ASSERT_EQ(pipe(done), 0);
        pid_t child = fork();
        if (child == 0) {
            if (left & kMounts && unshare(CLONE_NEWNS) != 0) _exit(1);
            if (left & kRoot && chroot(folder.path().c_str()) != 0) _exit(1);
            std::thread(pause).detach();
            if (write(done[1], "x", 1) != 1) _exit(1);
            if (left & kMainThread) syscall(SYS_exit, 0);
            pause();
        }
        close(done[1]);
        char ready;
        EXPECT_EQ(read(done[0], &ready, 1), 1);
        close(done[0]);
        const std::string program = "/proc/" + std::to_string(child) + "/exe";
        while (left & kMainThread && readlink(program.c_str(), &ready, 1) == 1)
            std::this_thread::yield();
        EXPECT_EQ(isListed(child), left != (kRoot | kMounts));
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
    }
}

TEST_F(Processes, ThatEndedAreNotListed) {
    install("short");
    std::optional<ChildProcess> child = shellOpen({"short", "0", folder.path()});
    ASSERT_TRUE(child);
    siginfo_t info;
    ASSERT_EQ(waitid(P_PID, child->id(), &info, WEXITED | WNOWAIT), 0);
    EXPECT_FALSE(isListed(child->id()));

    // Nobody waits for it: the next reap takes it away.
    int id = child->id();
    child.reset();
    ChildProcess::reap();
    EXPECT_NE(kill(id, 0), 0);
}

TEST_F(Processes, GetTheirParametersWithoutAShell) {
    struct {
        std::string text;
        std::vector<std::string> arguments;
    } cases[] = {
        {"", {}},
        {"  -x  1 ", {"-x", "1"}},
        {"\"C:\\a b\\\" \"\" d\"e f\"g $HOME;ls", {"C:\\a b\\", "", "de fg", "$HOME;ls"}},
    };
    for (const auto& c : cases) EXPECT_EQ(splitArguments(c.text), c.arguments);
}

TEST_F(Processes, ThatCannotStartAreReported) {
    folder.write("plain.txt", "");
    EXPECT_FALSE(shellOpen({"missing.exe", "", folder.path()}));
    EXPECT_FALSE(shellOpen({"plain.txt", "", folder.path()}));
    EXPECT_FALSE(shellOpen({"/bin/true", "", folder.path("none")}));
}

}  // namespace
