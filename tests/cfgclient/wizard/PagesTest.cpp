#include <QLabel>
#include <QRadioButton>

#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/wizard/IpAddrConfigDialog.h"
#include "cfgclient/wizard/settings/CmsAddress.h"
#include "platform/windows/ProfileFile.h"
#include "tests/cfgclient/wizard/WizardTest.h"

using zunp_client::CDataCenter;

namespace {

class Pages : public WizardTest {
  protected:
    void set(const char* section, const char* key, const char* value) {
        windows::ProfileFile(GetModulePath() + "/clientConfig.ini").write(section, key, value);
    }
    QString text(const char* edit) { return find<QLineEdit>(edit)->text(); }
    // Tries to leave the page, and returns what it says.
    QString refusal() {
        const int page = m_wizard->currentId();
        press(QWizard::NextButton);
        const QString message = m_messages.take();
        EXPECT_EQ(m_wizard->currentId() == page, !message.isEmpty());
        return message;
    }

    CDataCenter* documents = CDataCenter::Instance();
};

TEST_F(Pages, TheDatabasePageFollowsTheMode) {
    auto pages = [&] { return m_wizard->pageIds().size(); };
    open();
    EXPECT_EQ(pages(), 6);
    next();
    press("m_radionMainMode");
    EXPECT_EQ(pages(), 6);
    press("m_radionSubMode");
    EXPECT_EQ(pages(), 5);
    press("m_radionMainMode");
    EXPECT_EQ(pages(), 6);

    documents->GetServerConfig()->SetValue(1, "del");
    open();
    EXPECT_EQ(pages(), 5);
    next();
    press("m_radionMainMode");
    EXPECT_EQ(pages(), 6);
}

TEST_F(Pages, TheModePageBeginsWithTheServersOwnCms) {
    documents->GetMtsConfig()->SetValue(2, "10.0.0.5:9000");
    open();
    next();
    press("m_radionSubMode");
    EXPECT_EQ(text("lineEdit_SubIP"), "127.0.0.1");

    set("SetupMode", "bMainMode", "0");
    open();
    next();
    EXPECT_FALSE(find("m_radionMainMode")->isEnabled());
    EXPECT_EQ(text("lineEdit_SubIP"), "10.0.0.5");

    set("SetupMode", "bMainMode", "1");
    set("UpdateDB", "bUpdate", "0");
    documents->GetServerConfig()->SetValue(1, "del");
    open();
    next();
    EXPECT_EQ(text("lineEdit_SubIP"), "127.0.0.1");
    press("m_radionMainMode");
    press("m_radionSubMode");
    EXPECT_EQ(text("lineEdit_SubIP"), "10.0.0.5");
}

TEST_F(Pages, ASubServerNeedsItsCmsAndDifferentIdentifiers) {
    documents->GetVmsConfig()->SetValue(1, "2001");  // as the DMS; but it is not shown
    open();
    next();
    press("m_radionSubMode");
    const struct {
        const char *edit, *value, *message;
    } cases[] = {
        {"lineEdit_SubIP", "0.0.0.0", "Notice: CMSIP can't be 0 or empty."},
        {"lineEdit_SubIP", "", "Notice: CMSIP can't be 0 or empty."},
        {"m_lineEditPCPSID", "0", "Notice: ID can't be 0 or empty."},
        {"m_lineEditMTSID", "", "Notice: ID can't be 0 or empty."},
        {"m_lineEditSNAPID", "2001", "Notice: ID conflicts."},
    };
    for (const auto& wrong : cases) {
        const QString right = text(wrong.edit);
        type(wrong.edit, wrong.value);
        EXPECT_EQ(refusal(), wrong.message);
        type(wrong.edit, right);
    }
    type("m_lineEditSNAPID", "02001");
    EXPECT_EQ(refusal(), "");
}

TEST_F(Pages, PortsAreDifferentAndInTheirRange) {
    constexpr char kUsed[] = "Notice: Port is in used.";
    constexpr char kRange[] = "CfgdeskTool: port must between 1024 and 65535!";
    open();
    next();
    next();
    EXPECT_EQ(refusal(), kRange);  // the sample's MTS port is 554
    type("m_lineEditComMTSPort", "1555");
    const struct {
        const char *edit, *value, *message;
    } cases[] = {{"m_lineEditComDMSPort", "", kRange},
                 {"m_lineEditComMTSPort", "", kUsed},
                 {"m_lineEditComADPPort", "9700", kUsed},
                 {"m_lineEditComSSPort", "70000", kRange},
                 {"m_lineEditComADSPort", "1023", kRange}};
    for (const auto& wrong : cases) {
        const QString right = text(wrong.edit);
        type(wrong.edit, wrong.value);
        EXPECT_EQ(refusal(), wrong.message) << wrong.edit;
        type(wrong.edit, right);
    }
    type("m_lineEditComMGWPort", "80");
    type("m_lineEditComADSPort", "1024");
    EXPECT_EQ(refusal(), "");
}

TEST_F(Pages, TheMediaGatewayListensNoMoreWithoutItsPort) {
    auto* gateway = documents->GetMgwConfig();
    for (const std::string stored : {"10.1.1.1:7000", "10.1.1.1"}) {
        gateway->SetValue(gateway->kListenInfo, stored);
        QIpAddrConfigDialog page;
        page.findChild<QLineEdit*>("m_lineEditComMGWPort")->clear();
        page.SaveConfig();
        std::string listen;
        gateway->GetValue(gateway->kListenInfo, listen);
        EXPECT_EQ(listen, stored.ends_with(":7000") ? "NULL" : stored);  // which had none before
    }
}

TEST_F(Pages, AModuleThatTheServerLacksNeedsNoInput) {
    documents->GetPesConfig()->Forget();
    documents->GetAdsConfig()->Forget();
    open();
    next();
    press("m_radionSubMode");
    EXPECT_EQ(text("m_lineEditPESID"), "");
    next();
    EXPECT_FALSE(find("m_lineEditComPESPort")->isEnabled());
    type("m_lineEditComMTSPort", "1555");
    next();
    press(QWizard::BackButton);
    press(QWizard::BackButton);
    press("m_radionMainMode");
    EXPECT_FALSE(m_wizard->page(5)->findChild<QLineEdit*>("m_lineEditDBServerPort")->isEnabled());
}

TEST_F(Pages, TheNextPortFollowsTheOneOfTheCms) {
    auto* cms = documents->GetCmsConfig();
    for (auto [listen, next] : {std::pair{"0.0.0.0:9100", "9101"},
                                {"9100", "9101"},
                                {"0.0.0.0:65534", "65535"},
                                {"", "9001"},
                                {"0.0.0.0:", "9001"},
                                {"10.1.1.9", "9001"},
                                {"0.0.0.0:0", "9001"},
                                {"0.0.0.0:65535", "9001"},
                                {"0.0.0.0:99999", "9001"},
                                {"0.0.0.0:91x", "9001"}}) {
        cms->SetValue(cms->kListenInfo, listen);
        EXPECT_EQ(NextCmsPort(), next) << listen;
    }
}

TEST_F(Pages, LongPasswordsStayWhole) {
    const std::string password = "longer-than-sixteen!";
    documents->GetAdsConfig()->SetValue(13, password);
    open();
    EXPECT_EQ(m_wizard->page(5)->findChild<QLineEdit*>("m_lineEditDBPwd")->text().toStdString(),
              password);
}

}  // namespace
