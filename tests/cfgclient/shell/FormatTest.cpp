#include "cfgclient/backend/documents/DataCenter.h"
#include "tests/support/Client.h"

namespace {

TEST_F(ClientTest, FormatsADiskAndFetchesTheNewList) {
    FakeAgent agent({"--all-addresses", "--format-step", "100"});
    ASSERT_EQ(logIn(agent.port()), 1);
    QWaitDialog progress;
    progress.SetFormatDisk("Disk1");
    progress.StartFormatDisk();
    progress.SetFormatDisk("Disk2");  // too late for this one
    EXPECT_EQ(progress.exec(), 1);
    EXPECT_NE(agent.log().find("format Disk1 Disk1 16 q b"), std::string::npos);
    EXPECT_EQ(agent.log().find("format Disk2"), std::string::npos);
    EXPECT_TRUE(zunp_client::CDataCenter::Instance()->GetDiskInfoList()->IsTxvdDisk("Disk1"));
}

}  // namespace
