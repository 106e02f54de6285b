#include "cfgclient/shell/Common.h"

#include <gtest/gtest.h>
#include <stdlib.h>

#include <filesystem>

#include "cfgclient/shell/BatchArgument.h"
#include "cfgclient/shell/StartScript.h"
#include "cfgclient/shell/SystemUtil.h"
#include "platform/windows/Paths.h"
#include "tests/support/TempFolder.h"

using windows::RegistryRoot;

namespace {

TEST(Settings, AreOnUnlessTheFileSaysZero) {
    std::string file = windows::programFolder() + "/clientConfig.ini";
    std::filesystem::remove(file);
    EXPECT_TRUE(QCommon::IsMainMode());
    EXPECT_TRUE(QCommon::IsUpdateDB());
    windows::writeFileWhole(file, "[SetupMode]\nbMainMode = 0\n[UpdateDB]\nbUpdate=0\n");
    EXPECT_FALSE(QCommon::IsMainMode());
    EXPECT_FALSE(QCommon::IsUpdateDB());
    QCommon::SetUpdateDB();
    EXPECT_TRUE(QCommon::IsUpdateDB());
    windows::writeFileWhole(file, "[SetupMode]\nbMainMode=00\n");
    EXPECT_TRUE(QCommon::IsMainMode());
    std::filesystem::remove(file);
}

TEST(Folders, AreCreatedOnceWithTheirParents) {
    TempFolder folder;
    std::string path = folder.path() + R"(\new\$(touch x) "quoted")";
    EXPECT_TRUE(QCommon::CreateDir(path));
    EXPECT_TRUE(std::filesystem::is_directory(folder.path(R"(new/$(touch x) "quoted")")));
    EXPECT_FALSE(QCommon::CreateDir(path));
    folder.write("file", "");
    EXPECT_FALSE(QCommon::CreateDir(folder.path() + R"(\file\below)"));
}

TEST(Registry, ValuesGoIntoExistingKeysOnly) {
    TempFolder folder;
    setenv("REGISTRY_FOLDER", folder.path().c_str(), 1);
    auto root = RegistryRoot::CurrentUser;
    EXPECT_FALSE(RegWriteDword(root, "Software\\New", "Number", 7));
    EXPECT_FALSE(windows::RegistryStore().read(root, "Software\\New", "Number"));
    EXPECT_TRUE(RegWriteDword(root, "Software\\New", "Number", 7));
    EXPECT_EQ(windows::RegistryStore().read(root, "Software\\New", "Number")->asNumber(), 7u);
    EXPECT_TRUE(RegDeleteValueByName(root, "Software\\New", "Number"));
    EXPECT_FALSE(RegDeleteValueByName(root, "Software\\New", "Number"));
    unsetenv("REGISTRY_FOLDER");
}

TEST(SystemUtil, FindsThisProcessAndItsDisk) {
    uint32_t id = 0;
    EXPECT_TRUE(FindProcessByName(L"SHELL_COMMON_TEST.exe", id));
    EXPECT_EQ(id, static_cast<uint32_t>(getpid()));
    EXPECT_FALSE(FindProcessByName(L"no such program", id));

    EXPECT_EQ(GetDiskFreeSpaceMB("D:"), 0u);
    EXPECT_GT(GetDiskFreeSpaceMB("D:\\not\\there\\yet"), 0u);
}

TEST(Texts, AreTrimmedAtBothEnds) {
    for (auto [text, trimmed] : {std::pair{" \t a b\r\n", "a b"}, {"", ""}, {" \v\f ", ""}}) {
        std::string changed = text;
        QCommon::TrimSpaces(changed);
        EXPECT_EQ(changed, trimmed);
    }
}

TEST(BatchArgument, IsOneArgumentOfTheCommand) {
    const std::pair<const char*, std::optional<std::string>> cases[] = {
        {"D:\\pictures", "D:\\pictures"},
        {"D:\\my pictures", "\"D:\\my pictures\""},
        {"plx/a&del *@//db", "\"plx/a&del *@//db\""},
        {"100%PATH%", "\"100%%PATH%%\""},
        {"a\"b", std::nullopt},
        {"a\r\nb", std::nullopt},
    };
    for (const auto& [text, argument] : cases) EXPECT_EQ(batchArgument(text), argument) << text;
}

TEST(StartScript, StartsTheWatchdogInThePlatformsFolder) {
    EXPECT_EQ(platformFolder("D:/Platform/Client"), "D:\\Platform");
    EXPECT_EQ(startScript("D:\\Platform\\one"),
              "D:\r\ncd\\Platform\\one\r\n"
              R"(start "Zezuza" /d".\Zezuza" ".\zezuza\Zezuza.exe" -d)");
    EXPECT_FALSE(startScript(platformFolder("C:/Client")));
}

}  // namespace
