#include "platform/windows/RegistryStore.h"

#include <gtest/gtest.h>

#include <thread>

#include "tests/support/TempFolder.h"

namespace {

using namespace windows;

constexpr auto kMachine = RegistryRoot::LocalMachine;
constexpr char kRun[] = "SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\Run";

TEST(RegistryStore, KeepsTypedValues) {
    TempFolder folder;
    RegistryStore store(folder.path());
    const RegistryValue values[] = {
        RegistryValue::text("\"D:\\a b\\runAX.bat\" 100%\n[\"x\"]"),
        RegistryValue::number(0xFF00000A),
        {RegistryType::MultiString, std::string("one\0two\0\0", 9)},
        {RegistryType::ExpandString, ""},
    };
    for (const RegistryValue& value : values) {
        ASSERT_TRUE(store.write(kMachine, kRun, "odd \"name\"=", value));
        RegistryStore other(folder.path());
        EXPECT_EQ(other.read(kMachine, "software\\MICROSOFT\\windows\\currentversion\\run\\",
                             "ODD \"name\"="),
                  value);
    }
    EXPECT_EQ(RegistryValue::number(77).asNumber(), 77u);
    EXPECT_FALSE(RegistryValue::text("77").asNumber());
    EXPECT_TRUE(store.deleteValue(kMachine, kRun, "Odd \"name\"="));
    EXPECT_FALSE(store.deleteValue(kMachine, kRun, "Odd \"name\"="));
}

TEST(RegistryStore, WritesOnlyIntoKeysThatExist) {
    TempFolder folder;
    RegistryStore store(folder.path("new/place"));
    EXPECT_TRUE(store.hasKey(kMachine, "SYSTEM\\CurrentControlSet\\Services\\W32Time\\Config"));
    EXPECT_FALSE(store.hasKey(kMachine, "SOFTWARE\\Own\\Part"));
    EXPECT_FALSE(store.write(kMachine, "SOFTWARE\\Own\\Part", "a", RegistryValue::text("b")));
    EXPECT_TRUE(store.createKey(kMachine, "SOFTWARE\\Own\\Part"));
    EXPECT_TRUE(store.hasKey(kMachine, "SOFTWARE\\Own"));
    EXPECT_TRUE(store.write(kMachine, "SOFTWARE\\Own\\Part", "a", RegistryValue::text("b")));
    EXPECT_FALSE(store.hasKey(RegistryRoot::CurrentUser, "SOFTWARE\\Own"));
    EXPECT_TRUE(store.deleteKey(kMachine, "SOFTWARE\\Own\\Part"));
    EXPECT_FALSE(store.read(kMachine, "SOFTWARE\\Own\\Part", "a"));
}

TEST(RegistryStore, LeavesADamagedFileAlone) {
    TempFolder folder;
    folder.write("LocalMachine", "[\"SOFTWARE\"]\n\"half");
    RegistryStore store(folder.path());
    EXPECT_FALSE(store.write(kMachine, kRun, "a", RegistryValue::text("b")));
    EXPECT_EQ(folder.read("LocalMachine"), "[\"SOFTWARE\"]\n\"half");
}

TEST(RegistryStore, LosesNoChangeOfAnotherProgram) {
    TempFolder folder;
    auto write = [&](const std::string& prefix) {
        RegistryStore store(folder.path());
        for (int i = 0; i < 20; ++i)
            ASSERT_TRUE(store.write(kMachine, kRun, prefix + std::to_string(i), {}));
    };
    std::thread other(write, "a");
    write("b");
    other.join();
    for (int i = 0; i < 20; ++i)
        for (std::string prefix : {"a", "b"})
            EXPECT_TRUE(
                RegistryStore(folder.path()).read(kMachine, kRun, prefix + std::to_string(i)));
}

}  // namespace
