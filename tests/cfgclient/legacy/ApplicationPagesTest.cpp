#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/wizard/settings/ModuleSet.h"
#include "tests/cfgclient/legacy/LegacyPageTest.h"

using namespace zunp_client;

namespace {

// The pages of the applications that send alarms on.
class ApplicationPages : public LegacyPageTest {
  protected:
    void set(const char* edit, const char* text) { find<QLineEdit>(edit)->setText(text); }

    CDataCenter* documents = CDataCenter::Instance();
};

TEST_F(ApplicationPages, ASaveChangesWhatTheUserChanged) {
    const struct {
        void (PageOperations::*init)();
        void (PageOperations::*save)();
        std::vector<std::pair<const char*, const char*>> typed;
        const char* changed;
    } pages[] = {
        {&PageOperations::InitAPPSnapPage,
         &PageOperations::SaveAPPSnapConfig,
         {{"m_lineEditSnapUserName", "other"}, {"m_lineEditSnapPwd", ""}},
         "SNAP.xml: <UserName>other</UserName>\nSNAP.xml: <PassWord></PassWord>\n"},
        {&PageOperations::InitAPPMailPage,
         &PageOperations::SaveAPPMailConfig,
         {{"m_lineEditAPPMailPWD", "abc"}, {"m_lineEditAPPMailSameInter", ""}},
         "Mail.xml: <Password>011401160120</Password>\nMail.xml: <IntervalSame>0</IntervalSame>\n"},
        {&PageOperations::InitAPPSMSPage,
         &PageOperations::SaveAPPSMSConfig,
         {{"m_lineEditAPPSMSLimitHour", "21"}, {"m_lineEditAPPSMSLimitDay", "101"}},
         "SMS.xml: <LimitPerHour>21</LimitPerHour>\nSMS.xml: <LimitPerDay>101</LimitPerDay>\n"},
        {&PageOperations::InitAPPSSMatrixPage,
         &PageOperations::SaveAPPSSMatrixConfig,
         {{"m_lineEditAPPSSID", "7"}},
         "APP.xml: <APP unitID=\"7\">192.168.1.10:11003</APP>\n"},
    };
    for (const auto& page : pages) {
        (m_window.get()->*page.init)();
        (m_window.get()->*page.save)();
        EXPECT_EQ(changes(), "");
        for (auto [edit, text] : page.typed) set(edit, text);
        (m_window.get()->*page.save)();
        EXPECT_EQ(changes(), page.changed);
    }
}

TEST_F(ApplicationPages, AnApplicationGoesOnUntilItsSwitchIsTurned) {
    const struct {
        void (PageOperations::*init)();
        void (PageOperations::*save)();
        const char* box;
        int type;
    } pages[] = {
        {&PageOperations::InitAPPSnapPage, &PageOperations::SaveAPPSnapConfig,
         "m_checkBoxSnapStart", QDataServerConfig::kAppSnap},
        {&PageOperations::InitAPPMailPage, &PageOperations::SaveAPPMailConfig,
         "m_checkBoxAPPMailStart", QDataServerConfig::kAppMail},
        {&PageOperations::InitAPPSMSPage, &PageOperations::SaveAPPSMSConfig,
         "m_checkBoxAPPSMSStart", QDataServerConfig::kAppSms},
        {&PageOperations::InitAPPSSMatrixPage, &PageOperations::SaveAPPSSMatrixConfig,
         "m_checkBoxAPPSSStart", QDataServerConfig::kAppSs},
        {&PageOperations::InitAPPSSMatrixPage, &PageOperations::SaveAPPSSMatrixConfig,
         "m_checkBoxAPPMatrixStart", QDataServerConfig::kAppMatrix},
    };
    for (const auto& page : pages) {
        SetModuleStarted(page.type, true);
        (m_window.get()->*page.init)();
        EXPECT_TRUE(find<QCheckBox>(page.box)->isChecked()) << page.box;
        (m_window.get()->*page.save)();
        EXPECT_TRUE(IsModuleStarted(page.type)) << page.box;
        find<QCheckBox>(page.box)->setChecked(false);
        (m_window.get()->*page.save)();
        EXPECT_FALSE(IsModuleStarted(page.type)) << page.box;
    }
}

}  // namespace
