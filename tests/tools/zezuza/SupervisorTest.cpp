#include "tools/zezuza/Supervisor.h"

#include <gtest/gtest.h>
#include <sys/stat.h>
#include <sys/wait.h>

#include <fstream>

#include "platform/windows/Paths.h"
#include "platform/windows/ShellOpen.h"
#include "tests/support/ProgramFile.h"
#include "tests/support/WatchedPrograms.h"
#include "tools/zezuza/SingleInstance.h"

namespace {

using windows::Process;

TEST(ProgramList, TakesCompleteEntries) {
    struct {
        const char* entry;
        std::optional<ProgramInfo> program;
    } cases[] = {
        {"srv\\a.exe::-x:1", ProgramInfo{"srv\\a.exe", "srv\\a.exe", "-x", 1}},
        {" a.exe :b.exe:  -p :0", ProgramInfo{"a.exe", "b.exe", "  -p ", 0}},
        {"a:b:c: 12:3", ProgramInfo{"a", "b", "c", 12}},
        {"a.exe:b.exe:c", std::nullopt},
        {":b.exe::1", std::nullopt},
        {"", std::nullopt},
    };
    for (const auto& c : cases) EXPECT_EQ(parseProgram(c.entry), c.program) << c.entry;

    windows::ProfileText config(
        "[ProcessList]\nProcessNum=3\nProcess_0=a:::1\nProcess_1=bad\nProcess_2=b:::1\n"
        "Process_3=c:::1\n");
    std::vector<ProgramInfo> programs = LoadProgramList(config);
    ASSERT_EQ(programs.size(), 2u);
    EXPECT_EQ(programs[1].watch, "b");
}

class SupervisorTest : public testing::Test {
  protected:
    void configure(const std::string& setup, const std::vector<std::string>& entries) {
        std::string text = "[Setup]\n" + setup +
                           "\n[ProcessList]\nProcessNum=" + std::to_string(entries.size()) + "\n";
        for (size_t i = 0; i < entries.size(); ++i)
            text += "Process_" + std::to_string(i) + "=" + entries[i] + "\n";
        folder.write("config.ini", text);
    }
    static void end(const Process& process) {
        ASSERT_TRUE(windows::killProcess(process));
        while (windows::killProcess(process)) std::this_thread::yield();
    }
    WatchedPrograms folder;
};

TEST_F(SupervisorTest, StartsWhatIsMissingAndKeepsOneCopy) {
    std::string program = folder.install("/bin/sleep", "srv/server");
    folder.install("/bin/sleep", "srv/nginx");
    folder.install("/bin/sleep", "srv/off");
    configure("", {"srv\\Server.exe::1000:1", "srv\\nginx.exe::1000:1", "srv\\off::1000:0"});
    Supervisor supervisor(folder.path());
    supervisor.check();
    std::vector<Process> first = folder.running("srv/server");
    ASSERT_EQ(first.size(), 1u);
    EXPECT_EQ(std::filesystem::read_symlink("/proc/" + std::to_string(first[0].id) + "/cwd"),
              folder.path("srv"));
    EXPECT_EQ(folder.running("srv/off").size(), 0u);

    // A killed program is back; its replacement on disk changes nothing.
    end(first[0]);
    supervisor.check();
    std::vector<Process> second = folder.running("srv/server");
    ASSERT_EQ(second.size(), 1u);
    std::filesystem::rename(program, program + ".old");
    std::filesystem::copy_file("/bin/sleep", program);
    std::filesystem::remove(program + ".old");

    // Later copies are ended, but for the one program that is made of several.
    std::vector<windows::ChildProcess> children;
    for (std::string name : {"srv/server", "srv/server", "srv/nginx"}) {
        auto child = windows::shellOpen({folder.path(name), "1000"});
        ASSERT_TRUE(child);
        children.push_back(std::move(*child));
    }
    supervisor.check();
    EXPECT_EQ(children[0].wait() + children[1].wait(), 2 * (128 + SIGKILL));
    EXPECT_EQ(folder.running("srv/nginx").size(), 2u);
}

TEST_F(SupervisorTest, StartsAProgramOfTwoEntriesOnceUnlessItMayRunTwice) {
    folder.install("/bin/sleep", "server");
    folder.install("/bin/sleep", "nginx");
    configure("", {"server::1000:1", "server::1001:1", "nginx::1000:1", "nginx::1001:1"});
    Supervisor supervisor(folder.path());
    for (int check : {1, 2}) {
        SCOPED_TRACE(check);
        supervisor.check();
        EXPECT_EQ(folder.running("server").size(), 1u);
        EXPECT_EQ(folder.running("nginx").size(), 2u);
    }
}

TEST_F(SupervisorTest, LeavesTheWorkersOfAProgramAlone) {
    // A shell whose second process waits for a pipe that nobody opens.
    folder.install("/bin/sh", "host");
    folder.write("worker.sh", "( read line < gate )\n:\n");
    ASSERT_EQ(mkfifo(folder.path("gate").c_str(), 0600), 0);
    configure("", {"host::worker.sh:1"});
    Supervisor supervisor(folder.path());
    supervisor.check();
    std::vector<Process> processes = folder.waitFor("host", 2);
    supervisor.check();
    supervisor.check();
    std::vector<Process> later = folder.running("host");
    ASSERT_EQ(later.size(), 2u);
    for (int i : {0, 1}) EXPECT_EQ(later[i].id, processes[i].id);
}

TEST_F(SupervisorTest, TakesOverAChangedListWhenAsked) {
    folder.install("/bin/sleep", "a");
    configure("TakeEffectAtOnce=0", {"a::1000:1"});
    Supervisor supervisor(folder.path());
    supervisor.check();
    // The second program's file comes later than its entry.
    configure("TakeEffectAtOnce=0", {"b.exe::1000:1"});
    supervisor.reload();
    supervisor.check();
    EXPECT_EQ(folder.running("b").size(), 0u);
    configure("TakeEffectAtOnce=1", {"b.exe::1000:1"});
    supervisor.reload();
    supervisor.check();
    folder.install("/bin/sleep", "b");
    supervisor.check();
    supervisor.check();
    EXPECT_EQ(folder.running("b").size(), 1u);
    EXPECT_EQ(folder.running("a").size(), 1u);
}

TEST_F(SupervisorTest, EndsTheProgramsOnCloseWhenAsked) {
    folder.install("/bin/sleep", "a");
    configure("", {"a::1000:1"});
    Supervisor supervisor(folder.path());
    supervisor.check();
    supervisor.close();
    EXPECT_EQ(folder.running("a").size(), 1u);
    configure("ExitProcOnClose=1", {});
    supervisor.close();
    folder.waitFor("a", 0);
}

TEST_F(SupervisorTest, KnowsWhatItStartedHoweverThatRuns) {
    ASSERT_EQ(mkfifo(folder.path("gate").c_str(), 0600), 0);
    writeProgram(folder, "script", "#!/bin/sh -e\nread line < gate\n");
    writeProgram(folder, "found", "#!/usr/bin/env bash\nread line < gate\n");
    writeProgram(folder, "plain", "read line < gate\n");
    folder.install("/bin/sleep", "server-1.2");
    std::filesystem::create_symlink("server-1.2", folder.path("server"));
    std::filesystem::create_symlink("script", folder.path("linked"));
    std::filesystem::create_directory(folder.path("srv"));
    for (std::string name : {"script", "found", "plain", "server", "linked"}) {
        SCOPED_TRACE(name);
        configure("ExitProcOnClose=1", {"srv\\..\\" + name + "::1000:1"});
        Supervisor supervisor(folder.path());
        supervisor.check();
        folder.waitFor(name, 1);
        supervisor.check();
        EXPECT_EQ(folder.running(name).size(), 1u);
        supervisor.close();
        folder.waitFor(name, 0);
    }
}

// A process keeps its age when it becomes another program, so a second copy can be the older one;
// also by its id, as these begin anew.
TEST_F(SupervisorTest, KeepsTheServerItKnowsThoughACopyIsOlder) {
    folder.install("/bin/sleep", "server");
    ASSERT_EQ(mkfifo(folder.path("gate").c_str(), 0600), 0);
    auto copy = windows::ChildProcess::start(
        {"/bin/sh", {"-c", "read line < gate; exec ./server 1000"}, folder.path()});
    ASSERT_TRUE(copy);
    configure("", {"server::1000:1"});
    Supervisor supervisor(folder.path());
    supervisor.check();
    const int server = folder.waitFor("server", 1)[0].id;
    folder.write("gate", "\n");
    folder.waitFor("server", 2);
    while (folder.running("server").size() == 2) supervisor.check();
    ASSERT_EQ(folder.running("server")[0].id, server);
    EXPECT_EQ(copy->wait(), 128 + SIGKILL);
}

TEST_F(SupervisorTest, KnowsItsServerWhateverBecomesOfItsFileAndName) {
    for (const char* name : {"srv/server", "new/server", "other"})
        folder.install("/bin/sleep", name);
    writeProgram(folder, "wrapper", "#!/bin/sh\nexec ./other 1000\n");
    configure("ExitProcOnClose=1", {"srv\\server::1000:1", "wrapper:::1"});
    Supervisor supervisor(folder.path());
    supervisor.check();
    folder.waitFor("srv/server", 1);
    folder.waitFor("other", 1);
    std::filesystem::rename(folder.path("srv"), folder.path("old"));
    std::filesystem::rename(folder.path("new"), folder.path("srv"));
    supervisor.check();
    EXPECT_EQ(folder.running("srv/server").size(), 1u);
    EXPECT_EQ(folder.running("wrapper").size(), 0u);
    EXPECT_EQ(folder.running("other").size(), 1u);
    supervisor.close();
    folder.waitFor("srv/server", 0);
    folder.waitFor("other", 0);
}

// A watchdog that ran before the update knows the server; one that begins later has to find it.
TEST_F(SupervisorTest, StartsNoServerBesideThatOfAMovedFolder) {
    for (const char* name : {"srv/server", "new/server"}) folder.install("/bin/sleep", name);
    writeProgram(folder, "new/launcher", "#!/bin/sh\ntouch started\n");
    configure("ExitProcOnClose=1", {"srv\\server:srv\\launcher::1"});
    auto moved = windows::ChildProcess::start(
        {"/bin/sh", {"-c", "cd srv && exec ./server 1000"}, folder.path()});
    ASSERT_TRUE(moved);
    // A process has its new program a moment before its command and environment.
    while (!folder.waitFor("srv/server", 1)[0].startedBy.ends_with("/server")) continue;
    std::filesystem::rename(folder.path("srv"), folder.path("old"));
    std::filesystem::rename(folder.path("new"), folder.path("srv"));
    auto isStarted = [&] {
        while (waitpid(-1, nullptr, 0) > 0) {  // the launcher, and what other tests left
        }
        return std::filesystem::exists(folder.path("srv/started"));
    };
    Supervisor supervisor(folder.path());
    supervisor.check();

    // None is ended for the other, as somebody may have started the new one on purpose.
    auto current = windows::shellOpen({folder.path("srv/server"), "1000"});
    ASSERT_TRUE(current);
    folder.waitFor("srv/server", 1);
    supervisor.check();
    supervisor.close();
    EXPECT_EQ(current->wait(), 128 + SIGKILL);
    supervisor.check();
    EXPECT_EQ(kill(moved->id(), SIGTERM), 0);
    EXPECT_EQ(moved->wait(), 128 + SIGTERM);
    EXPECT_FALSE(isStarted());
    supervisor.check();
    EXPECT_TRUE(isStarted());
}

// The launcher called it by a relative path, which its worker keeps.
TEST_F(SupervisorTest, StartsACrashedServerAgainWhoseWorkerLivesOnInAnotherFolder) {
    for (const char* pipe : {"gate", "ready"})
        ASSERT_EQ(mkfifo(folder.path(pipe).c_str(), 0600), 0);
    folder.install("/bin/sh", "interpreter");
    std::filesystem::create_symlink("interpreter", folder.path("server"));
    const std::string wait = "read line < " + folder.path("gate");
    writeProgram(folder, "launcher",
                 "#!/bin/sh\ncd " + folder.path() + "\nexec ./server -c '(cd / && : > " +
                     folder.path("ready") + " && " + wait + ") & " + wait + "'\n");
    configure("", {"server:launcher::1"});
    auto started = [&] {
        std::ifstream(folder.path("ready")).get();
        return folder.waitFor("server", 1)[0];
    };
    Supervisor first(folder.path());
    first.check();
    Process server = started();
    Supervisor second(folder.path());
    for (Supervisor* supervisor : {&first, &second}) {
        end(server);
        supervisor->check();
        server = started();
    }
}

// Its starter lay in the other server's folder, and left it the name of that.
TEST_F(SupervisorTest, StartsAServerBesideItsNamesakeOfAnotherFolder) {
    for (const char* name : {"srv/server", "other/server"}) folder.install("/bin/sleep", name);
    configure("", {"srv\\server::1000:1", "other\\server::1000:1"});
    auto namesake = windows::ChildProcess::start(
        {"/usr/bin/env",
         {"-C", folder.path("other"), "PWD=" + folder.path("srv"), "./server", "1000"}});
    ASSERT_TRUE(namesake);
    folder.waitFor("other/server", 1);
    Supervisor(folder.path()).check();
    EXPECT_EQ(folder.running("srv/server").size(), 1u);
    EXPECT_EQ(folder.running("other/server").size(), 1u);
}

TEST_F(SupervisorTest, StartsAServerAgainThatItsLauncherOutlives) {
    folder.install("/bin/sleep", "server");
    ASSERT_EQ(mkfifo(folder.path("gate").c_str(), 0600), 0);
    writeProgram(folder, "launcher", "#!/bin/sh\n./server 1000\nread line < gate\n");
    configure("", {"server:launcher::1"});
    Supervisor supervisor(folder.path());
    for (int start : {1, 2}) {
        SCOPED_TRACE(start);
        supervisor.check();
        end(folder.waitFor("server", 1)[0]);
    }
}

// As "java" is one on many systems, which others run as well.
TEST_F(SupervisorTest, CountsProgramsFoundAlongThePathAndEndsNone) {
    folder.install("/bin/sleep", "runtime-1.2");
    std::filesystem::create_directory(folder.path("bin"));
    std::filesystem::create_symlink("../runtime-1.2", folder.path("bin/runtime"));
    writeProgram(folder, "launcher", "#!/bin/sh\nexec runtime 1000\n");
    const std::string path = getenv("PATH");
    setenv("PATH", (folder.path("bin") + ":" + path).c_str(), 1);
    configure("", {"runtime:launcher::1"});
    auto waitFor = [&](int count) {
        while (std::ranges::count(folder.running("runtime-1.2"), "runtime", &Process::startedBy) !=
               count)
            std::this_thread::yield();
    };
    Supervisor supervisor(folder.path());
    supervisor.check();
    waitFor(1);
    auto other = windows::shellOpen({"launcher", "", folder.path()});
    waitFor(2);
    auto third = windows::shellOpen({folder.path("bin/runtime"), "1000"});
    supervisor.check();
    Supervisor(folder.path()).check();
    setenv("PATH", path.c_str(), 1);
    EXPECT_EQ(folder.running("runtime-1.2").size(), 3u);
}

// As with a virtual environment of an interpreter that half the machine runs.
TEST_F(SupervisorTest, LeavesProgramsAloneThatRunTheTargetOfAWatchedLink) {
    folder.install("/bin/sleep", "bin/interpreter");
    std::filesystem::create_directory(folder.path("env"));
    std::filesystem::create_symlink("../bin/interpreter", folder.path("env/interpreter"));
    configure("ExitProcOnClose=1", {"env\\interpreter::1000:1"});
    auto stranger = windows::shellOpen({folder.path("bin/interpreter"), "1000"});
    ASSERT_TRUE(stranger);
    Supervisor supervisor(folder.path());
    supervisor.check();
    folder.waitFor("env/interpreter", 1);
    supervisor.check();
    supervisor.close();
    folder.waitFor("env/interpreter", 0);
    EXPECT_EQ(kill(stranger->id(), SIGTERM), 0);
    EXPECT_EQ(stranger->wait(), 128 + SIGTERM);
}

TEST_F(SupervisorTest, LeavesProgramsAloneThatOnlyReadAWatchedScript) {
    ASSERT_EQ(mkfifo(folder.path("gate").c_str(), 0600), 0);
    std::string script = writeProgram(folder, "agent", "#!/bin/sh\nread line < gate\n");
    configure("ExitProcOnClose=1", {"agent:::1"});
    auto reader = windows::shellOpen({"/usr/bin/tail", "-f " + script});
    ASSERT_TRUE(reader);
    Supervisor supervisor(folder.path());
    supervisor.check();
    folder.waitFor("agent", 1);
    supervisor.close();
    folder.waitFor("agent", 0);
    EXPECT_EQ(kill(reader->id(), SIGTERM), 0);
    EXPECT_EQ(reader->wait(), 128 + SIGTERM);
}

// Everybody may run a server's program, or a command that looks like its script.
TEST_F(SupervisorTest, EndsNoServerForAStrangersCopy) {
    if (geteuid() != 0) GTEST_SKIP() << "needs two users";
    ASSERT_EQ(mkfifo(folder.path("gate").c_str(), 0600), 0);
    writeProgram(folder, "agent", "#!/bin/sh\nread line < gate\n");
    folder.install("/bin/sleep", "server");
    folder.install("/usr/bin/tail", "tail");
    folder.install("/bin/sleep", "pinger");
    for (const char* name : {"", "agent", "server"})
        ASSERT_EQ(chmod(folder.path(name).c_str(), 0755), 0);
    for (const char* name : {"tail", "pinger"})
        ASSERT_EQ(chmod(folder.path(name).c_str(), 04755), 0);  // as "su" and "sudo" are
    struct {
        const char *name, *copy;
    } cases[] = {{"server", "exec ./server 1000"},
                 {"pinger", "exec ./pinger 1000"},
                 {"agent", "exec -a sh tail -f $PWD/agent"},
                 {"agent", "exec -a sh ./tail -f $PWD/agent"}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.copy);
        auto stranger = windows::ChildProcess::start(
            {"/usr/bin/setpriv",
             {"--reuid=64001", "--clear-groups", "/bin/bash", "-c", c.copy},
             folder.path(),
             true});
        ASSERT_TRUE(stranger);
        folder.waitFor(c.name, 1);
        auto server = windows::shellOpen({folder.path(c.name), "1000", folder.path()});
        ASSERT_TRUE(server);
        folder.waitFor(c.name, 2);
        configure("", {std::string(c.name) + "::1000:1"});
        Supervisor(folder.path()).check();
        for (auto* child : {&*server, &*stranger}) {
            EXPECT_EQ(kill(child->id(), SIGTERM), 0);
            EXPECT_EQ(child->wait(), 128 + SIGTERM);
        }
    }
}

TEST_F(SupervisorTest, SaysWhereItMissesPrograms) {
    testing::internal::CaptureStderr();
    Supervisor nothing(folder.path());
    EXPECT_EQ(testing::internal::GetCapturedStderr(),
              "There is no program to watch: " + folder.path("config.ini") +
                  " lists none. See config.ini.sample.\n");

    std::string sample;
    ASSERT_TRUE(windows::readFileWhole(SAMPLE_CONFIG, sample));
    std::vector<ProgramInfo> programs = LoadProgramList(windows::ProfileText(sample));
    ASSERT_EQ(programs.size(), 3u);
    EXPECT_EQ(programs[1].launch, "..\\tomcat\\bin\\startup.sh");
}

TEST(SingleInstance, HoldsOneFolder) {
    using namespace std::chrono_literals;
    TempFolder folder, other;
    SingleInstance elsewhere, late;
    {
        SingleInstance first, second;
        EXPECT_TRUE(first.acquire(folder.path()));
        testing::internal::CaptureStderr();
        EXPECT_FALSE(second.acquire(folder.path(), 2, 1ms));
        EXPECT_EQ(testing::internal::GetCapturedStderr(),
                  "The watchdog can't lock " + folder.path() +
                      ": another process holds it, which lslocks shows\n");
        EXPECT_TRUE(elsewhere.acquire(other.path(), 1));
    }
    EXPECT_TRUE(late.acquire(folder.path(), 1));
}

}  // namespace
