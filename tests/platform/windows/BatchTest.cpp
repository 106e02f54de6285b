#include <gtest/gtest.h>
#include <sys/stat.h>

#include <algorithm>
#include <fstream>

#include "platform/windows/ShellOpen.h"
#include "tests/support/ProgramFile.h"
#include "tests/support/TempFolder.h"

namespace {

// The programs' folder beside that of the disk tool, which writes down how it was called.
class Batch : public testing::Test {
  protected:
    void SetUp() override {
        folder.write("CfgdeskClient/keep", "");
        writeProgram(folder, "SS/TXVDTools",
                     recorderScript(folder.path("calls")) + "echo listing\n");
    }

    // Opens the script as the client does, waits and returns its exit code.
    int run(const std::string& script, const std::string& name = "CfgdeskClient/script.bat") {
        std::string file = folder.write(name, script);
        auto child = windows::shellOpen({file, "", file.substr(0, file.rfind('/'))});
        return child ? child->wait() : -1;
    }

    std::string calls() const { return folder.read("calls"); }

    TempFolder folder;
};

TEST_F(Batch, CreatesVirtualDisks) {
    EXPECT_EQ(run("@echo off\r\n"
                  "echo Prepare to create virtual disk\r\n"
                  "..\\SS\\TXVDTools.exe createDisk \"D:\\my disks & more\\100%%\" \"20\"\r\n"
                  "cd ..\\SS\r\n"
                  "TXVDTools.exe format \"E:\\a\\\" \"E:\\a\\\" 16 q b\r\n"
                  "echo Format the virtual disk finished, Please check the status.\r\n"
                  "pause"),
              0);
    EXPECT_EQ(calls(),
              "CfgdeskClient <createDisk> <D:\\my disks & more\\100%> <20>\n"
              "SS <format> <E:\\a\\> <E:\\a\\> <16> <q> <b>\n");
}

TEST_F(Batch, ListsDisksIntoAFile) {
    std::string listing = folder.path("CfgdeskClient") + "\\Txvd_File";
    EXPECT_EQ(run("@echo off\r\n"
                  "cd ..\\SS\r\n"
                  "echo Wscript.Sleep(1) > sleep.vbs\r\n"
                  "start /w wscript.exe sleep.vbs\r\n"
                  "del /Q sleep.vbs\r\n"
                  "TXVDTools.exe addPortal \"\" \"3260\" \"user\" \"\\secret\"\r\n"
                  "TXVDTools.exe list >\"" +
                  listing + "\"\r\n"),
              0);
    EXPECT_EQ(calls(), "SS <addPortal> <> <3260> <user> <\\secret>\nSS <list>\n");
    EXPECT_EQ(folder.read("CfgdeskClient/Txvd_File"), "listing\n");
    EXPECT_FALSE(std::filesystem::exists(folder.path("SS/sleep.vbs")));
}

TEST_F(Batch, StartsTheWatchdog) {
    // The stand-in waits for the test, and so shows that the script does not wait for it.
    std::string gate = folder.path("gate");
    ASSERT_EQ(mkfifo(gate.c_str(), 0600), 0);
    writeProgram(folder, "Zezuza/zezuza",
                 recorderScript(folder.path("calls")) + "cat " + gate + "\n");
    std::string platform = folder.path();
    std::replace(platform.begin(), platform.end(), '/', '\\');
    EXPECT_EQ(run("\r\ncd" + platform +
                      "\r\nstart \"Zezuza\" /d\".\\Zezuza\" \".\\zezuza\\Zezuza.exe\" -d",
                  "CfgdeskClient/runAX.bat"),
              0);
    std::ofstream(gate) << "go";
    EXPECT_EQ(calls(), "Zezuza <-d>\n");
}

TEST_F(Batch, PassesLocalPathsAndVariables) {
    writeProgram(folder, "CfgdeskClient/zip",
                 recorderScript(folder.path("calls")) + "echo $NLS_LANG >> ../calls\n");
    std::string root = folder.path();
    EXPECT_EQ(run("set nls_lang=SIMPLIFIED CHINESE_CHINA.ZHS16GBK\r\n"
                  "md " +
                  root +
                  "\\Pic\\E\r\n"
                  "zip.exe -u -j \"C:" +
                  root + "\\pic\\IETool.zip\" \"" + root + "\\SS\\txvdtools\"\r\n"),
              0);
    EXPECT_EQ(calls(), "CfgdeskClient <-u> <-j> <" + root + "/Pic/IETool.zip> <" + root +
                           "/SS/TXVDTools>\nSIMPLIFIED CHINESE_CHINA.ZHS16GBK\n");
}

TEST_F(Batch, RunsAnotherScriptAsOneOfItsKind) {
    writeProgram(folder, "CfgdeskClient/inner.bat", "echo %%\r\n..\\SS\\TXVDTools.exe list\r\n");
    EXPECT_EQ(run("inner.bat -x > inner.txt"), 0);
    EXPECT_EQ(folder.read("CfgdeskClient/inner.txt"), "%\nlisting\n");
    EXPECT_EQ(calls(), "CfgdeskClient <list>\n");
}

TEST_F(Batch, RunsNothingOfAScriptItDoesNotKnow) {
    const std::string known = "..\\SS\\TXVDTools.exe list\r\n";
    for (std::string line : {"if exist x echo y", "TXVDTools.exe a & b", "echo %PATH%", "a | b",
                             ":end", "echo a >> b", "list >", "> a", "echo a > b c"})
        EXPECT_EQ(run(known + line), 1) << line;
    EXPECT_EQ(calls(), "");
}

TEST_F(Batch, ReportsWhatFailedAndGoesOn) {
    writeProgram(folder, "CfgdeskClient/failing", "exit 7\n");
    EXPECT_EQ(run("missing.exe a\r\n"
                  "..\\SS\\TXVDTools.exe list"),
              1);
    EXPECT_EQ(run("failing\r\n"
                  "cd ..\\none\r\ndel none\r\nstart\r\nfailing"),
              7);
    EXPECT_EQ(calls(), "CfgdeskClient <list>\n");
}

}  // namespace
