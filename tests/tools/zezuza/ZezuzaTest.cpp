#include <fcntl.h>
#include <gtest/gtest.h>
#include <stdlib.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

#include "platform/windows/ChildProcess.h"
#include "platform/windows/RegistryStore.h"
#include "tests/support/ProgramFile.h"
#include "tests/support/WatchedPrograms.h"

namespace {

using windows::ChildProcess;

// The real program in a folder of its own, with one program to watch.
class Zezuza : public testing::Test {
  protected:
    void SetUp() override {
        program = folder.install(ZEZUZA_PROGRAM, "zezuza");
        folder.install("/bin/sleep", "srv/server");
        folder.write("config.ini",
                     "[Setup]\r\nExitProcOnClose=1\r\n"
                     "[ProcessList]\r\nProcessNum=1\r\nProcess_0=srv\\server::1000:1\r\n"
                     "[ServiceInfo]\r\nServiceName=Test 100%\r\n");
        setenv("REGISTRY_FOLDER", folder.path("registry").c_str(), 1);
        unsetenv("DISPLAY");
    }
    void TearDown() override {
        for (const char* name : {"NOTIFY_SOCKET", "SYSTEMCTL", "SYSTEMD_UNIT_FOLDER"})
            unsetenv(name);
    }
    ChildProcess start(std::vector<std::string> arguments) {
        return std::move(ChildProcess::start({program, std::move(arguments), "/"}).value());
    }
    int run(std::vector<std::string> arguments) {
        return ChildProcess::run({program, std::move(arguments), "/"}, &output).value_or(-1);
    }

    // Until the process has opened the programs' folder, which it does to claim it.
    void waitForFolder(int id) {
        std::string files = "/proc/" + std::to_string(id) + "/fd/";
        std::error_code error;
        for (int file = 3;; file = file == 9 ? 3 : file + 1)
            if (std::filesystem::read_symlink(files + std::to_string(file), error) == folder.path())
                return;
    }

    WatchedPrograms folder;
    std::string program;
    std::string output;
};

TEST_F(Zezuza, WatchesFromTheConsoleUntilItIsStopped) {
    ChildProcess first = start({"-d"});
    int watched = folder.waitFor("srv/server", 1)[0].id;
    // The second waits for its turn, and then takes over.
    ChildProcess second = start({"-f"});
    waitForFolder(second.id());
    EXPECT_EQ(folder.running("srv/server").size(), 1u);
    kill(first.id(), SIGINT);
    EXPECT_EQ(first.wait(), 0);
    while (kill(watched, 0) == 0 && folder.running("srv/server").size() == 1 &&
           folder.running("srv/server")[0].id == watched)
        usleep(1000);
    folder.waitFor("srv/server", 1);
    // A user who logs off doesn't end it, nor does a signal that it has no use for.
    kill(second.id(), SIGHUP);
    kill(second.id(), SIGUSR2);
    kill(second.id(), SIGTERM);
    EXPECT_EQ(second.wait(), 0);
    folder.waitFor("srv/server", 0);
}

TEST_F(Zezuza, EndsItsProgramsWithoutAReaderOrADisplay) {
    setenv("DISPLAY", ":nowhere", 1);
    int output[2];
    ASSERT_EQ(pipe2(output, O_CLOEXEC), 0);
    windows::Launch launch{program, {"-d"}, "/"};
    launch.output = launch.errors = output[1];
    auto watchdog = ChildProcess::start(launch);
    ASSERT_TRUE(watchdog);
    for (int end : output) close(end);
    folder.waitFor("srv/server", 1);
    kill(watchdog->id(), SIGINT);
    EXPECT_EQ(watchdog->wait(), 0);
    folder.waitFor("srv/server", 0);
}

TEST_F(Zezuza, ReportsItsPhasesToTheServiceManager) {
    int manager = socket(AF_UNIX, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    sockaddr_un address{AF_UNIX, ""};
    std::string path = folder.path("notify");
    path.copy(address.sun_path, sizeof address.sun_path - 1);
    ASSERT_EQ(bind(manager, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
    auto next = [&] {
        char text[512];
        ssize_t size = recv(manager, text, sizeof text, 0);
        return std::string(text, size > 0 ? size : 0);
    };
    setenv("NOTIFY_SOCKET", path.c_str(), 1);
    ChildProcess service = start({});
    EXPECT_EQ(next(), "STATUS=Starting, step 1\nEXTEND_TIMEOUT_USEC=3000000");
    EXPECT_EQ(next(), "READY=1\nSTATUS=Running");
    std::string environment =
        "/proc/" + std::to_string(folder.waitFor("srv/server", 1)[0].id) + "/environ";
    std::string variables;
    while (variables.empty()) {  // which a program is while the system still starts it
        std::ifstream file(environment);
        variables.assign(std::istreambuf_iterator<char>(file), {});
    }
    EXPECT_NE(variables.find("REGISTRY_FOLDER"), variables.npos);
    EXPECT_EQ(variables.find("NOTIFY_SOCKET"), variables.npos);

    kill(service.id(), SIGTERM);
    EXPECT_EQ(next(), "STOPPING=1\nSTATUS=Stopping, step 1\nEXTEND_TIMEOUT_USEC=5000000");
    EXPECT_EQ(next(), "STATUS=Stopped");
    EXPECT_EQ(service.wait(), 0);
    close(manager);
}

// A service manager that knows the units of a folder and needs a moment to stop them.
constexpr char kManager[] = R"(#!/bin/sh
cd "${0%/*}"
echo "$*" >> calls
for unit; do :; done
case "$*" in
show*)
    test -e "units/$unit" && echo LoadState=loaded || echo LoadState=not-found
    echo ActiveState=$(cat state)
    grep -q deactivating state && echo inactive > state ;;
*start*) echo active > state ;;
*stop*) echo deactivating > state ;;
esac
exit 0
)";

TEST_F(Zezuza, InstallsStartsStopsAndRemovesItself) {
    setenv("SYSTEMCTL", writeProgram(folder, "systemctl", kManager).c_str(), 1);
    setenv("SYSTEMD_UNIT_FOLDER", folder.path("units").c_str(), 1);
    std::filesystem::create_directory(folder.path("units"));
    folder.write("state", "inactive\n");
    const std::string greeting = "Start Exception Handling...\n";
    const std::string unit = "units/Test\\x20100\\x25.service";
    auto sources = [] {
        auto value = windows::RegistryStore().read(
            windows::RegistryRoot::LocalMachine,
            "SYSTEM\\CurrentControlSet\\Services\\EventLog\\Application", "Sources");
        return value ? value->data : "none";
    };

    EXPECT_EQ(run({"-s"}), 1);
    EXPECT_EQ(output, greeting + "OpenService failed - There is no such service\n");

    EXPECT_EQ(run({"-u", "-i", "-l", "operator", "-p", "secret"}), 0);
    EXPECT_EQ(output, greeting + "Test 100% installed.\n");
    std::string text = folder.read(unit);
    EXPECT_NE(text.find("\nExecStart=\"" + program + "\"\n"), text.npos) << text;
    EXPECT_NE(text.find("\nDescription=Test 100%%\n"), text.npos) << text;
    EXPECT_NE(text.find("\nUser=operator\n"), text.npos) << text;
    EXPECT_NE(text.find("\nOOMPolicy=continue\nRestart=on-failure\n"), text.npos) << text;
    EXPECT_EQ((folder.read("calls") + text).find("secret"), text.npos);
    EXPECT_NE(folder.read("calls").find("enable -- Test\\x20100\\x25.service\n"), text.npos);
    EXPECT_EQ(sources(), std::string("Test 100%\0\0", 11));

    EXPECT_EQ(run({"-i"}), 1);
    EXPECT_EQ(output, greeting + "CreateService failed - There is such a service already\n");

    EXPECT_EQ(run({"/s"}), 0);
    EXPECT_EQ(output, greeting + "Starting up Test 100%.\nTest 100% started.\n");
    EXPECT_EQ(run({"-e"}), 0);
    EXPECT_EQ(output, greeting + "Stopping Test 100%..\nTest 100% stopped.\n");
    EXPECT_EQ(run({"-e"}), 1);
    EXPECT_EQ(output, greeting);

    EXPECT_EQ(run({"-u"}), 0);
    EXPECT_EQ(output, greeting + "Test 100% removed.\n");
    EXPECT_FALSE(std::filesystem::exists(folder.path(unit)));
    EXPECT_EQ(sources(), std::string("\0", 1));

    // The service manager knows only "%" in a program's path.
    program = folder.install(ZEZUZA_PROGRAM, "5% $tools/zezuza");
    EXPECT_EQ(run({"-i"}), 0);
    EXPECT_NE(folder.read("units/Stayup.service").find("/5%% $tools/zezuza\"\n"), text.npos);
    program = folder.install(ZEZUZA_PROGRAM, "it's/zezuza");
    EXPECT_EQ(run({"-i"}), 1);
}

TEST_F(Zezuza, NamesItselfWhenConfigurationDoesNot) {
    folder.write("config.ini", "[ServiceInfo]\nServiceName= \n");
    EXPECT_EQ(run({}), 1);
    EXPECT_EQ(folder.read("config.ini"), "[ServiceInfo]\nServiceName=Stayup\n");
}

TEST_F(Zezuza, PrintsItsSwitchesWithoutAKnownOne) {
    ChildProcess first = start({"-d"});  // which it doesn't wait for
    folder.waitFor("srv/server", 1);
    for (const std::vector<std::string>& arguments :
         std::vector<std::vector<std::string>>{{}, {"--help"}, {"start"}}) {
        EXPECT_EQ(run(arguments), 1);
        EXPECT_NE(output.find("\n  -d  run in the terminal\n"), output.npos) << output;
    }
    kill(first.id(), SIGINT);
    EXPECT_EQ(first.wait(), 0);
}

TEST_F(Zezuza, SaysWhyItCannotStart) {
    if (geteuid() != 0) GTEST_SKIP() << "needs two users";
    for (const char* name : {"", "zezuza", "config.ini"})
        ASSERT_EQ(chmod(folder.path(name).c_str(), *name ? 0755 : 0711), 0);
    EXPECT_EQ(
        ChildProcess::run({"/usr/bin/setpriv", {"--reuid=64001", "--clear-groups", program, "-d"}},
                          &output),
        1);
    EXPECT_NE(output.find("can't lock " + folder.path() + ": Permission denied\n"), output.npos)
        << output;
}

}  // namespace
