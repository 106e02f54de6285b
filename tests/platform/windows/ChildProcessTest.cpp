#include "platform/windows/ChildProcess.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include "platform/windows/ProgramStart.h"
#include "tests/support/TempFolder.h"

namespace {

using namespace windows;

// Runs a piece of code in a process of its own that began without standard streams.
template <typename Code>
int exitCodeWithoutStreams(Code code) {
    pid_t child = fork();
    if (child == 0) {
        for (int descriptor : {0, 1, 2}) close(descriptor);
        _exit(code());
    }
    int status = 0;
    waitpid(child, &status, 0);
    return WEXITSTATUS(status);
}

TEST(ChildProcess, GetsFilesOfAnyNumber) {
    TempFolder folder;
    folder.write("in", "text");
    struct {
        int input, output, errors;
    } cases[] = {{0, 1, 2}, {1, 0, 2}, {2, 0, 1}, {1, 2, 0}};
    for (const auto& c : cases) {
        for (const char* name : {"out", "err"}) folder.write(name, "");
        EXPECT_EQ(
            exitCodeWithoutStreams([&] {
                for (int number : {0, 1, 2})
                    open(folder.path(number == c.input    ? "in"
                                     : number == c.output ? "out"
                                                          : "err")
                             .c_str(),
                         O_RDWR | O_CLOEXEC);
                Launch launch{"/bin/sh", {"-c", "cat; echo fault >&2"}};
                launch.silent = true;
                launch.input = c.input;
                launch.output = c.output;
                launch.errors = c.errors;
                return ChildProcess::run(launch).value_or(-1);
            }),
            0);
        EXPECT_EQ(folder.read("in"), "text") << c.input;
        EXPECT_EQ(folder.read("out"), "text") << c.input;
        EXPECT_EQ(folder.read("err"), "fault\n") << c.input;
    }
}

TEST(ProgramStart, FillsTheStreamsAndSeesHowChildrenEnd) {
    EXPECT_EQ(exitCodeWithoutStreams([] {
                  signal(SIGCHLD, SIG_IGN);
                  prepareProgram();
                  return open("/", O_RDONLY | O_CLOEXEC) > STDERR_FILENO
                             ? ChildProcess::run({"/bin/sh", {"-c", "exit 7"}}).value_or(-1)
                             : -1;
              }),
              7);
}

}  // namespace
