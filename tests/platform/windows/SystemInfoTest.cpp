#include "platform/windows/SystemInfo.h"

#include <gtest/gtest.h>

#include "tests/support/TempFolder.h"

namespace {

using namespace windows;

TEST(SystemInfo, TellsTheSpaceOfADiskThroughAFolderToCome) {
    TempFolder folder;
    auto space = freeDiskSpace(folder.path("none") + "\\deeper");
    ASSERT_TRUE(space);
    EXPECT_GT(*space, 0u);
    EXPECT_LE(*space, std::filesystem::space(folder.path()).capacity);
}

TEST(SystemInfo, StandsForTheWindowsOfTheRegistry) {
    TempFolder folder;
    RegistryStore registry(folder.path());
    EXPECT_FALSE(osVersion(registry).windowsNt);
    constexpr char kKey[] = "SOFTWARE\\Microsoft\\Windows NT\\CurrentVersion";
    registry.write(RegistryRoot::LocalMachine, kKey, "CurrentMajorVersionNumber",
                   RegistryValue::number(6));
    registry.write(RegistryRoot::LocalMachine, kKey, "ProductType", RegistryValue::number(3));
    OsVersion version = osVersion(registry);
    EXPECT_TRUE(version.windowsNt);
    EXPECT_EQ(version.major, 6u);
    EXPECT_EQ(version.productType, 3u);
}

TEST(SystemInfo, LeavesOutTheLoopbackAddress) {
    for (const std::string& address : localIpv4Addresses())
        EXPECT_FALSE(address.starts_with("127."));
}

}  // namespace
