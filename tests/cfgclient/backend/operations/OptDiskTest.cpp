#include "cfgclient/backend/operations/OptDisk.h"

#include <unistd.h>

#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/backend/operations/OptExecBat.h"
#include "tests/cfgclient/backend/operations/LoggedInClient.h"

using namespace opt_net;

namespace {

class OptDisk : public LoggedInClient {
  protected:
    void SetUp() override {
        ASSERT_EQ(chdir(windows::programFolder().c_str()), 0);
        login(m_agent);
        m_client->Bind(ZUNP_CMD_GET_FILE, &m_disk);
    }

    // The tool gets on with each look.
    int awaitProgressAfter(int last) {
        while (m_disk.GetFormatProgress() == last) AX_Sleep(1);
        return m_disk.GetFormatProgress();
    }

    FakeAgent m_agent;
    COptDisk m_disk;
};

TEST_F(OptDisk, ListsAndFormatsTheDisks) {
    auto* disks = zunp_client::CDataCenter::Instance()->GetDiskInfoList();
    EXPECT_EQ(m_disk.IsDiskListReady(), -1);
    m_disk.RequestDiskList();
    while (m_disk.IsDiskListReady() != 1) AX_Sleep(1);
    EXPECT_TRUE(disks->IsTxvdDisk("Disk0"));
    EXPECT_FALSE(disks->IsTxvdDisk("Disk1"));

    for (const char* disk : {"Disk1", "Disk0"}) {  // the tool refuses the wrong command line
        ASSERT_EQ(m_disk.FormatDisk(disk), 0);
        int progress = awaitProgressAfter(0);
        while (progress < 100) {
            m_disk.RequestFormatProgress();
            progress = awaitProgressAfter(progress);
        }
    }
    EXPECT_EQ(m_disk.IsDiskListReady(), 1) << "progress does not touch the list";
    m_disk.RequestDiskList();
    while (m_disk.IsDiskListReady() != 1) AX_Sleep(1);
    EXPECT_TRUE(disks->IsTxvdDisk("Disk1"));
}

TEST_F(OptDisk, SendsNoNameThatCouldChangeTheCommand) {
    for (std::string name : {std::string(), std::string("D: & del C:"), std::string("a|b"),
                             std::string("$(x)"), std::string("a\nb"), std::string(600, 'x')}) {
        EXPECT_EQ(m_disk.FormatDisk(name.c_str()), -1) << name;
    }
    EXPECT_EQ(m_disk.CreateDisk("a;b"), -1);
    EXPECT_EQ(m_disk.CreateDisk("D:\\v-disk\\1.vd"), 0);
    EXPECT_EQ(COptExecBat().ExecBat("C:\\run me.bat"), 0);
    EXPECT_TRUE(
        m_agent.awaitLog("login accepted\n"
                         "run *\\SS\\TXVDTools.exe createDisk D:\\v-disk\\1.vd 1\n"
                         "run /opt/PLX/SS/CMD.exe C:\\run me.bat\n"));
}

}  // namespace
