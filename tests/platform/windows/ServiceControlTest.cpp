#include "platform/windows/ServiceControl.h"

#include <gtest/gtest.h>

#include "tests/support/ProgramFile.h"
#include "tests/support/TempFolder.h"

namespace {

using windows::ServiceControl;
using windows::ServiceState;

TEST(ServiceControl, AsksTheServiceManager) {
    TempFolder folder;
    ServiceControl services(writeProgram(
        folder, "systemctl",
        recorderScript(folder.path("calls")) + "cat '" + folder.path("answer") + "'\n"));
    struct {
        const char* answer;
        ServiceState state;
    } cases[] = {
        {"LoadState=loaded\nActiveState=active\nJob=0\n", ServiceState::Running},
        {"LoadState=loaded\nActiveState=active\nJob=12\n", ServiceState::Stopping},
        {"LoadState=loaded\nActiveState=deactivating\nJob=12\n", ServiceState::Stopping},
        {"LoadState=loaded\nActiveState=inactive\nJob=12\n", ServiceState::Starting},
        {"LoadState=loaded\nActiveState=activating\n", ServiceState::Starting},
        {"LoadState=loaded\nActiveState=failed\n", ServiceState::Stopped},
        {"LoadState=not-found\nActiveState=inactive\n", ServiceState::Missing},
        {"nonsense", ServiceState::Unknown},
    };
    for (const auto& c : cases) {
        folder.write("answer", c.answer);
        EXPECT_EQ(services.state("W32Time"), c.state) << c.answer;
    }
    std::filesystem::remove(folder.path("calls"));
    EXPECT_TRUE(services.start("W32Time"));
    EXPECT_TRUE(services.stop("-my/service"));
    std::string name = std::filesystem::current_path().filename();
    EXPECT_EQ(folder.read("calls"),
              name + " <--no-block> <start> <--> <systemd-timesyncd.service>\n" + name +
                  " <--no-block> <stop> <--> <-my\\x2fservice.service>\n");
}

TEST(ServiceControl, ReportsWhyItFailed) {
    TempFolder folder;
    ServiceControl refusing(
        writeProgram(folder, "systemctl", "echo 'Access denied' >&2; exit 4\n"));
    std::string error;
    EXPECT_FALSE(refusing.start("W32Time", &error));
    EXPECT_EQ(error, "Access denied");
    EXPECT_EQ(refusing.state("W32Time"), ServiceState::Unknown);

    ServiceControl missing(folder.path("none"));
    EXPECT_FALSE(missing.stop("W32Time", &error));
    EXPECT_NE(error.find("No such file"), std::string::npos);
}

TEST(ServiceControl, PassesOverAManagerInTheWorkingFolder) {
    TempFolder folder;
    writeProgram(folder, "systemctl", "echo > called\n");
    const std::filesystem::path before = std::filesystem::current_path();
    std::filesystem::current_path(folder.path());
    ServiceControl("systemctl").state("none");
    std::filesystem::current_path(before);
    EXPECT_FALSE(std::filesystem::exists(folder.path("called")));
}

}  // namespace
