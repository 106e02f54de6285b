#include <gtest/gtest.h>
#include <signal.h>
#include <sys/stat.h>

#include <regex>

#include "platform/windows/ChildProcess.h"
#include "tests/support/TempFolder.h"

namespace {

using testing::Test;
using windows::ChildProcess;

class CrashDumper : public Test {
  protected:
    // Lets the program fail in the folder, and returns its exit code.
    int fail(const std::string& way) {
        return ChildProcess::run({CRASHING_PROGRAM, {way}, folder.path()}, &output).value_or(-1);
    }

    std::vector<std::string> dumps() {
        std::vector<std::string> found;
        for (const auto& entry : std::filesystem::directory_iterator(folder.path()))
            if (entry.is_regular_file()) found.push_back(entry.path());
        return found;
    }

    // What the debugger says about the one dump.
    std::string debug(const std::string& command, const std::string& second = "echo") {
        EXPECT_EQ(dumps().size(), 1u);
        std::string text;
        ChildProcess::run({"/usr/bin/gdb",
                           {"-nx", "-batch", "-iex", "set debuginfod enabled off", "-ex", command,
                            "-ex", second, CRASHING_PROGRAM, dumps().at(0)}},
                          &text);
        return text;
    }

    TempFolder folder;
    std::string output;
};

TEST_F(CrashDumper, ShowsTheFailingFrameOfEveryThread) {
    EXPECT_EQ(fail("thread"), 128 + SIGSEGV);
    EXPECT_EQ(output, "installed\nenter my_exception_handle handle\nDoMiniDump OK...\n");
    std::string name = std::filesystem::path(dumps().at(0)).filename();
    EXPECT_TRUE(std::regex_match(name, std::regex(R"(test\.dmp-\d{8}-\d{6}-\d+\.dmp)"))) << name;
    struct stat status {};
    stat(dumps()[0].c_str(), &status);
    EXPECT_EQ(status.st_mode & 0777, 0600u);

    std::string trace = debug("print heapValues[999]", "thread apply all backtrace");
    EXPECT_NE(trace.find("SIGSEGV"), trace.npos) << trace;
    EXPECT_TRUE(
        std::regex_search(trace, std::regex(R"(failingFunction \(text=0x\w+ "argument"\))")))
        << trace;
    EXPECT_NE(trace.find("otherThreadWaits (marker=815)"), trace.npos) << trace;
    EXPECT_NE(trace.find("$1 = 4711"), trace.npos) << trace;
}

TEST_F(CrashDumper, CoversEveryWayToFail) {
    struct {
        std::string way;
        int exitCode;
        std::string line, frame;
    } cases[] = {
        {"purecall", 128 + SIGABRT, "enter purecall_handler handle\n", "Base::call"},
        {"abort", 128 + SIGABRT, "enter my_exception_handle handle\n", "abort"},
        {"overflow", 128 + SIGSEGV, "enter my_exception_handle handle\n", "overflowStack"},
        {"invalid", 0, "enter invalidparameter_handle handle\n", "main (arguments"},
        {"guarded", 128 + SIGSEGV,
         "enter SetUnhandledExceptionFilter2\nenter SetUnhandledExceptionFilter2\n"
         "enter my_exception_handle handle\n",
         "failingFunction"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.way);
        EXPECT_EQ(fail(c.way), c.exitCode);
        EXPECT_EQ(output, "installed\n" + c.line + "DoMiniDump OK...\n");
        std::string trace = debug("backtrace 12");
        EXPECT_NE(trace.find(c.frame), trace.npos) << trace;
        std::filesystem::remove(dumps().at(0));
    }
}

TEST_F(CrashDumper, DeletesOlderDumpsOnlyWhenAsked) {
    folder.write("x.dmp.txt", "");
    folder.write("old.dmp/keep.dmp", "");
    fail("plain");
    EXPECT_EQ(dumps().size(), 2u);
    fail("deleting");
    EXPECT_EQ(dumps().size(), 1u);
    EXPECT_NE(output.find("Delete exist dmp file x.dmp.txt\n"), std::string::npos);
    EXPECT_TRUE(std::filesystem::exists(folder.path("old.dmp/keep.dmp")));
}

TEST_F(CrashDumper, ReportsAFolderThatTakesNoDump) {
    std::filesystem::current_path(folder.path());
    std::string text;
    auto code = ChildProcess::run({CRASHING_PROGRAM, {"plain"}, "/proc"}, &text);
    EXPECT_EQ(code, 128 + SIGSEGV);
    EXPECT_NE(text.find("CreateMiniDumpFile failed, error: "), text.npos) << text;
}

}  // namespace
