#include "cfgclient/backend/documents/DataCenter.h"
#include "tests/cfgclient/legacy/LegacyPageTest.h"

using namespace zunp_client;

namespace {

class IdPage : public LegacyPageTest {
  protected:
    IdPage() { m_window->InitIDPage(); }
    QString text(const char* edit) { return find<QLineEdit>(edit)->text(); }
    void set(const char* edit, const char* text) { find<QLineEdit>(edit)->setText(text); }

    CDataCenter* documents = CDataCenter::Instance();
};

TEST_F(IdPage, ASaveChangesWhatTheUserChanged) {
    m_window->SaveIDConfig();
    EXPECT_EQ(changes(), "");

    set("m_lineEditSNAP_ID", "5");
    set("m_lineEditMCD_ID_DOOR", "6");
    set("m_lineEditPTS_ID", "7");
    m_window->SaveIDConfig();
    EXPECT_EQ(changes(),
              "APP.xml: <APP unitID=\"5\" />\nSNAP.xml: <ServerId>5</ServerId>\n"
              "MCD.xml: <ServerId>6</ServerId>\nPTS.xml: <ServerId>7</ServerId>\n");
}

TEST_F(IdPage, EveryModuleLearnsTheAddressOfTheCms) {
    documents->GetCmsConfig()->SetValue(QDataCmsConfig::kListenInfo, "10.1.1.9:9100");
    set("m_lineEditCMS_IP", "10.1.1.5");
    m_window->SaveIDConfig();
    const std::string changed = changes();
    const std::string address = "10.1.1.5:9100<";
    int told = 0;
    for (size_t at = 0; (at = changed.find(address, at)) != changed.npos; ++at) ++told;
    EXPECT_EQ(told, 19) << changed;  // 14 modules, 5 applications and controllers
    EXPECT_NE(changed.find("<CMSIp>10.1.1.5<"), changed.npos);
    EXPECT_NE(changed.find("<CMSPort>9100<"), changed.npos);
}

TEST_F(IdPage, ShowsTheCmsOfTheServersMode) {
    auto* dms = documents->GetDmsConfig();
    auto* mts = documents->GetMtsConfig();
    auto shown = [&] {
        m_window->InitIDPage();
        return text("m_lineEditCMS_IP");
    };
    dms->SetValue(dms->kBLS, "10.0.0.1:9000");
    mts->SetValue(mts->kBLS, "10.0.0.2:9000");
    EXPECT_EQ(shown(), "10.0.0.1");
    documents->GetServerConfig()->SetValue(QDataServerConfig::kCms, "del");
    EXPECT_EQ(shown(), "10.0.0.2");
    mts->SetValue(mts->kBLS, "");
    EXPECT_EQ(shown(), "127.0.0.1");

    auto* snap = documents->GetSnapConfig();
    snap->SetValue(snap->kServerId, "0");
    m_window->LoadIDConfig();
    EXPECT_EQ(text("m_lineEditSNAP_ID"), "22001");
    m_window->ShowIDRows(true);
    EXPECT_FALSE(find("m_lineEditVMS_ID")->isHidden());
    EXPECT_TRUE(find("m_lineEditPTS_ID")->isHidden());
}

TEST_F(IdPage, RefusesEqualIdsOfItsShownModules) {
    ShownMessages messages;
    EXPECT_TRUE(m_window->CheckID());
    set("m_lineEditVMS_ID", "0");
    EXPECT_TRUE(m_window->CheckID());
    set("m_lineEditPES_ID", "2001");  // the DMS's
    EXPECT_FALSE(m_window->CheckID());
    EXPECT_EQ(messages.take(), "Notice: ID conflicts.");
}

}  // namespace
