#include "platform/windows/ProfileFile.h"

#include <gtest/gtest.h>

#include "tests/support/TempFolder.h"

namespace {

using windows::ProfileFile;

constexpr char kFile[] =
    "\xEF\xBB\xBF; programs\r\n"
    "[Setup]\r\n"
    "TakeEffectAtOnce = 1 \r\n"
    "\r\n"
    "[ ProcessList ]\r\n"
    "ProcessNum=2x\r\n"
    ";Process_0=old\r\n"
    "Process_0= a.exe:b.exe: -x=1 :1 \r\n"
    "name = \" two words \"\r\n"
    "Empty=\r\n"
    "\r\n"
    "[processlist]\r\n"
    "Process_1=late";

TEST(ProfileFile, ReadsKeysWhateverTheirLetterCase) {
    TempFolder folder;
    ProfileFile file(folder.write("config.ini", kFile));
    struct {
        const char *section, *key, *value;
    } cases[] = {
        {"PROCESSLIST", "process_0", "a.exe:b.exe: -x=1 :1"},
        {"ProcessList", "Name", " two words "},
        {"ProcessList", "Process_1", "late"},
        {"ProcessList", "Empty", ""},
        {"ProcessList", "TakeEffectAtOnce", "none"},
        {"Missing", "Name", "none"},
    };
    for (const auto& c : cases) EXPECT_EQ(file.read(c.section, c.key, "none"), c.value) << c.key;
    EXPECT_EQ(file.readInt("Setup", "TakeEffectAtOnce", 0), 1);
    EXPECT_EQ(file.readInt("ProcessList", "ProcessNum", 0), 2);
    EXPECT_EQ(file.readInt("ProcessList", "Name", 7), 0);
    EXPECT_EQ(file.readInt("ProcessList", "Missing", 7), 7);
    EXPECT_EQ(ProfileFile(folder.path("missing.ini")).read("a", "b", "none"), "none");
}

TEST(ProfileFile, ChangesOneLineOnly) {
    TempFolder folder;
    ProfileFile file(folder.write("config.ini", kFile));
    ASSERT_TRUE(file.write("processlist", "PROCESS_0", "c"));
    ASSERT_TRUE(file.write("processlist", "Empty", "full"));
    ASSERT_TRUE(file.write("ProcessList", "Process_2", "new"));
    ASSERT_TRUE(file.write("Config", "AutoStart", "1"));

    std::string expected = kFile;
    auto replace = [&](const std::string& from, const std::string& to) {
        expected.replace(expected.find(from), from.size(), to);
    };
    replace("a.exe:b.exe: -x=1 :1 ", "c");
    replace("Empty=\r\n", "Empty=full\r\nProcess_2=new\r\n");
    expected += "\r\n[Config]\r\nAutoStart=1\r\n";
    EXPECT_EQ(folder.read("config.ini"), expected);
}

TEST(ProfileFile, CreatesWhatIsMissingAndReportsFailure) {
    TempFolder folder;
    ASSERT_TRUE(ProfileFile(folder.path("new.ini")).write("A", "b", "c"));
    EXPECT_EQ(folder.read("new.ini"), "[A]\r\nb=c\r\n");

    ProfileFile unix(folder.write("unix.ini", "[A]\nb=c"));
    ASSERT_TRUE(unix.write("A", "d", "e"));
    EXPECT_EQ(folder.read("unix.ini"), "[A]\nb=c\nd=e\n");

    // Such a value would become lines of its own.
    EXPECT_FALSE(unix.write("A", "b", "1\n[Setup]"));
    EXPECT_FALSE(ProfileFile(folder.path("none/new.ini")).write("A", "b", "c"));
    EXPECT_FALSE(ProfileFile(folder.path()).write("A", "b", "c"));
}

}  // namespace
