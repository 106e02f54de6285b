#include <gtest/gtest.h>

#include "platform/windows/ChildProcess.h"
#include "tests/support/FakeAgent.h"
#include "tests/support/ProgramFile.h"

namespace {

// The program as it is installed, used from its login window to the end.
TEST(CfgdeskClient, LogsInAndEnds) {
    TempFolder platform;
    std::filesystem::copy(CLIENT_FOLDER, platform.path("CfgdeskClient"),
                          std::filesystem::copy_options::recursive);
    writeProgram(platform, "CfgdeskServer/CfgdeskServer", "#!/bin/sh\n");
    FakeAgent agent({"--all-addresses"});
    setenv("QT_PLUGIN_PATH", PLUGIN_FOLDER, 1);
    setenv("QT_QPA_GENERIC_PLUGINS", ("client_user:" + std::to_string(agent.port())).c_str(), 1);
    setenv("REGISTRY_FOLDER", platform.path("registry").c_str(), 1);

    std::string output;
    EXPECT_EQ(windows::ChildProcess::run({platform.path("CfgdeskClient/CfgdeskClient")}, &output),
              0)
        << output;
    EXPECT_NE(agent.log().find("get *\\Util\\servers.cfg"), std::string::npos) << output;
}

}  // namespace
