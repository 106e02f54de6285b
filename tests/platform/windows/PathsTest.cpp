#include "platform/windows/Paths.h"

#include <gtest/gtest.h>
#include <locale.h>
#include <sys/stat.h>

#include "platform/windows/FileReplacement.h"
#include "tests/support/Shell.h"
#include "tests/support/TempFolder.h"

namespace {

TEST(Paths, FindsEntriesWhateverTheirLetterCase) {
    TempFolder folder;
    folder.write("Zezuza/zezuza", "");
    folder.write("opt/PLX/a.xml", "");
    folder.write("opt/plx2/a.xml", "");
    const std::string root = folder.path();

    struct {
        std::string written, local;
    } cases[] = {
        {root + "\\opt\\plx\\A.xml", root + "/opt/PLX/a.xml"},
        {"C:" + root + "\\opt\\PLX\\a.xml", root + "/opt/PLX/a.xml"},
        {root + "\\opt\\missing\\New.xml", root + "/opt/missing/New.xml"},
        {root + "\\OPT\\", root + "/opt/"},
    };
    for (const auto& c : cases) EXPECT_EQ(windows::localPath(c.written), c.local);
    EXPECT_EQ(windows::localProgram(root + "\\zezuza\\Zezuza.exe"), root + "/Zezuza/zezuza");
}

TEST(Paths, FindsEntriesAlsoInTurkish) {
    TempFolder folder;
    // Few systems have this language ready.
    const std::string make = "localedef -i tr_TR -f UTF-8 " + quoted(folder.path("tr_TR.UTF-8"));
    if (system(make.c_str()) != 0) GTEST_SKIP() << "no Turkish here";
    const std::string file = folder.write("Config.INI", "");
    setenv("LOCPATH", folder.path("").c_str(), 1);
    EXPECT_TRUE(setlocale(LC_CTYPE, "tr_TR.UTF-8"));
    EXPECT_EQ(windows::localPath(folder.path("config.ini")), file);
    setlocale(LC_CTYPE, "C");
    unsetenv("LOCPATH");
}

TEST(Paths, ReplacesAFileWithoutTouchingItsRights) {
    TempFolder folder;
    std::string file = folder.write("a.xml", "old");
    chmod(file.c_str(), 0640);
    ASSERT_TRUE(windows::writeFileWhole(file, "new"));
    struct stat status {};
    stat(file.c_str(), &status);
    EXPECT_EQ(status.st_mode & 0777, 0640u);
    EXPECT_EQ(folder.read("a.xml"), "new");
    EXPECT_FALSE(windows::writeFileWhole(folder.path("none/a.xml"), "new"));
}

TEST(Paths, ReplacesAFileThatOthersCannotReadMeanwhile) {
    TempFolder folder;
    const std::string file = folder.write("a.xml", "old");
    for (mode_t rights : {0600, 0644}) {
        chmod(file.c_str(), rights);
        windows::FileReplacement replacement(file);
        ASSERT_TRUE(replacement.write("secret"));
        struct stat status {};
        int files = 0;
        for (const auto& entry : std::filesystem::directory_iterator(folder.path())) {
            stat(entry.path().c_str(), &status);
            ++files;
            EXPECT_EQ(status.st_mode & 0777, entry.path() == file ? rights : 0600u);
        }
        EXPECT_EQ(files, 2);
        ASSERT_TRUE(replacement.commit());
        stat(file.c_str(), &status);
        EXPECT_EQ(status.st_mode & 0777, rights);
    }
}

}  // namespace
