#include "cfgclient/backend/documents/DataCenter.h"
#include "tests/cfgclient/legacy/LegacyPageTest.h"

using namespace zunp_client;

namespace {

class InputCheck : public LegacyPageTest {
  protected:
    // A server whose settings are in order.
    InputCheck() {
        documents->GetSsConfig()->SetDiskLists(QDataSsConfig::kVirtualDisks, {}, {});
        m_window->OnUpdateMainWindow();
        m_window->InitIDPage();
        for (auto [edit, text] : std::map<const char*, const char*>{
                 {"m_lineEditARSListenPort", "1024"},
                 {"m_lineEditPCPSListenPort", "65535"},
                 {"m_lineEditSSRcdTimeLen", "60"},
                 {"m_lineEditMTSRTPPacketSize", "128"},
                 {"m_lineEditMTSRTPPortFrom", "20000"},
                 {"m_lineEditMTSRTPPortTo", "20000"},
                 {"m_lineEditSSPortFrom", "20000"},
                 {"m_lineEditSSPortTo", "20000x"},
                 {"m_lineEditAPPMailSenderAddr", "a.b@c"},
                 {"m_lineEditDBServerPort", "3306"},
                 {"m_lineEditPlatName", "a name of thirty-two characters."},
                 {"m_lineEditMinLevel", "3"},
                 {"m_lineEditMaxLevel", "3"}})
            find<QLineEdit>(edit)->setText(text);
    }

    CDataCenter* documents = CDataCenter::Instance();
    ShownMessages m_messages;
};

TEST_F(InputCheck, TellsTheFirstFaultAndShowsItsPage) {
    EXPECT_TRUE(m_window->CheckInput());
    EXPECT_EQ(m_messages.take(), "");
    const struct {
        const char *edit, *text, *message, *page;
    } faults[] = {
        {"m_lineEditCMS_IP", "0.0.0.0", "Notice: CMSIP can't be 0 or empty.", "IDPage"},
        {"m_lineEditMinLevel", "4", "CfgdeskTool: Emap MaxLevel must larger then MinLevel!",
         "EMapPage"},
        {"m_lineEditPlatName", "a name of thirty-three characters",
         "CfgdeskTool: The length of plat name must less than 32!", "WebPage"},
        {"m_lineEditDBServerPort", "1023",
         "CfgdeskTool: DB Server port must between 1024 and 65535!", "DataBasePage"},
        {"m_lineEditAPPMailSenderAddr", "a@b.", "CfgdeskTool: The format of Email addr is error!",
         "APPMailPage"},
        {"m_lineEditAPPMailSenderAddr", "a@b", "CfgdeskTool: The Email addr must have .!",
         "APPMailPage"},
        {"m_lineEditAPPMailSenderAddr", "", "CfgdeskTool: The Email addr must have @!",
         "APPMailPage"},
        {"m_lineEditMTSRTPPortTo", "20001",
         "CfgdeskTool: RTP start port of SS must great than end RTP port of MTS!", "SSPage"},
        {"m_lineEditSSPortTo", "19999",
         "CfgdeskTool: Start port of SS should be smaller than end port!", "SSPage"},
        {"m_lineEditSSPortFrom", "", "CfgdeskTool: SS port must between 1024 and 65535!", "SSPage"},
        {"m_lineEditMTSRTPPortFrom", "20002",
         "CfgdeskTool: Start port of MTS should be smaller than end port!", "MTSPage"},
        {"m_lineEditMTSRTPPortFrom", "65536", "CfgdeskTool: MTS port must between 1024 and 65535!",
         "MTSPage"},
        {"m_lineEditMTSRTPPacketSize", "4097",
         "CfgdeskTool: Length of MTS RTP packet must between 128 and 4096.", "MTSPage"},
        {"m_lineEditSSRcdTimeLen", "9",
         "CfgdeskTool: Length of SS record time must between 10 and 60 mins.", "SSPage"},
        {"m_lineEditPCPSListenPort", "2000x", "CfgdeskTool: PCPS port must between 1024 and 65535!",
         "PCPS"},
        {"m_lineEditARSListenPort", "", "CfgdeskTool: ARS port must between 1024 and 65535!",
         "ARSPage"},
    };
    for (const auto& fault : faults) {  // each comes before the last one
        find<QLineEdit>(fault.edit)->setText(fault.text);
        EXPECT_FALSE(m_window->CheckInput()) << fault.message;
        EXPECT_EQ(m_messages.take(), fault.message);
        EXPECT_TRUE(find(fault.page)->isVisible()) << fault.message;
    }
}

TEST_F(InputCheck, OnlyAMainServerNeedsMailAndDatabase) {
    find<QLineEdit>("m_lineEditAPPMailSenderAddr")->clear();
    find<QLineEdit>("m_lineEditDBServerPort")->clear();
    EXPECT_FALSE(m_window->CheckInput());
    documents->GetServerConfig()->SetValue(QDataServerConfig::kCms, "del");
    EXPECT_TRUE(m_window->CheckInput());
}

TEST_F(InputCheck, VirtualDisksNeedTheirFiles) {
    documents->GetSsConfig()->SetDiskLists(QDataSsConfig::kVirtualDisks, {},
                                           {m_folder.path("none.tvd")});
    m_window->OnUpdateMainWindow();
    m_messages.take();
    EXPECT_FALSE(m_window->CheckInput());
    EXPECT_EQ(m_messages.take(), "Notice: The tvd file is not exist,please create it!");
    EXPECT_TRUE(find("DiskPage")->isVisible());
}

}  // namespace
