#include <gtest/gtest.h>
#include <signal.h>

#include "platform/windows/ChildProcess.h"
#include "tests/support/TempFolder.h"

namespace {

TEST(CrashMode, EndsWithADumpAndACodeOfItsOwn) {
    struct {
        std::string mode, failure, output;
        int exitCode;
        bool dump;
    } cases[] = {
        {"structured", "memory",
         "SEH Enabled\nSEH Exception Caught,Code=c0000005\ncreateMiniDump\n", 1, true},
        {"structured", "abort", "SEH Enabled\nSEH Exception Caught,Code=e06d7363\ncreateMiniDump\n",
         1, true},
        {"vectored", "memory", "VEH Enabled\nVEH Exception Caught,Code=c0000005\ncreateMiniDump\n",
         2, true},
        {"vectored", "abort", "VEH Enabled\nVEH Exception Caught,Code=e06d7363\n", 128 + SIGABRT,
         false},
        {"vectored", "", "VEH Enabled\n", 5, false},
        {"none", "", "VEH Enabled\nrunVEH,MainProc is NULL\n", 1, false},
    };
    TempFolder folder;
    std::string program = folder.path("archiver");
    std::filesystem::copy_file(FAILING_ARCHIVER, program);
    for (const auto& c : cases) {
        SCOPED_TRACE(c.mode + " " + c.failure);
        std::string output;
        EXPECT_EQ(windows::ChildProcess::run({program, {c.mode, c.failure}}, &output), c.exitCode);
        EXPECT_EQ(output, c.output);
        EXPECT_EQ(folder.read("archiver.dmp").substr(0, 4), c.dump ? "\x7f"
                                                                     "ELF"
                                                                   : "");
        std::filesystem::remove(program + ".dmp");
    }
}

}  // namespace
