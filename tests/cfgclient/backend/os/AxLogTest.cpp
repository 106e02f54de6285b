#include "cfgclient/backend/os/AxLog.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <string>

#include "tests/support/TempFolder.h"

namespace {

std::string onlyFile(const TempFolder& folder) {
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder.path()))
        if (entry.is_regular_file()) return entry.path();
    return {};
}

TEST(AxLog, WritesWholeLinesOfTheChosenLevelsIntoADailyFile) {
    TempFolder folder;
    AxLog log;
    EXPECT_EQ(log.SetPath(""), -1);
    ASSERT_EQ(log.SetPath(folder.path("logs\\client").c_str()), 0);

    AX_LogTo(log, "src/a.cpp", 7, 1, "too detailed");
    EXPECT_EQ(onlyFile(folder), "") << "a line below the level opens nothing";

    AX_LogTo(log, "src\\a.cpp", 7, 3, "%s", std::string(5000, 'x').c_str());
    std::string file = onlyFile(folder);
    EXPECT_THAT(std::filesystem::path(file).filename().string(),
                testing::ContainsRegex("^client-[0-9]+-[0-9][0-9]-[0-9][0-9]\\.log$"));
    std::string text = folder.read("logs/" + std::filesystem::path(file).filename().string());
    EXPECT_EQ(text.size(), 4095u);
    EXPECT_TRUE(text.ends_with("x\r\n"));
    EXPECT_NE(text.find("][a.cpp:7] TID "), std::string::npos);
    EXPECT_NE(text.find(" [ERR]x"), std::string::npos);
}

}  // namespace
