#include "cfgclient/legacy/MailDialog.h"

#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/wizard/settings/ModuleSet.h"
#include "tests/cfgclient/legacy/LegacyPageTest.h"

namespace {

class MailDialog : public LegacyPageTest {
  protected:
    template <typename W = QLineEdit>
    W* part(const char* name) {
        W* widget = m_dialog.findChild<W*>(name);
        EXPECT_TRUE(widget) << name;
        return widget;
    }

    QMailDialog m_dialog;
};

TEST_F(MailDialog, ASaveChangesWhatTheUserChanged) {
    EXPECT_TRUE(m_dialog.SaveConfig());
    EXPECT_EQ(changes(), "");
    EXPECT_FALSE(part("m_lineEditControl")->isEnabled());
    part<QCheckBox>("m_checkBoxSMS")->setChecked(true);
    EXPECT_TRUE(part("m_lineEditControl")->isEnabled());
    EXPECT_FALSE(part("m_lineEditPwd")->isEnabled());
    EXPECT_TRUE(m_dialog.SaveConfig());
    EXPECT_TRUE(IsModuleStarted(zunp_client::QDataServerConfig::kAppSms));
    EXPECT_NE(changes().find("APP_SMS.exe:::1"), std::string::npos);  // the watchdog's

    part("m_lineEditControl")->setText("");
    part("m_lineEditUserName")->setText("other");
    EXPECT_TRUE(m_dialog.SaveConfig());
    EXPECT_EQ(changes(),
              "Mail.xml: <UserName>other</UserName>\n"
              "SMS.xml: <ModemFlowControl>0</ModemFlowControl>\n");
}

TEST_F(MailDialog, AnApplicationThatTheServerLacksStaysLocked) {
    zunp_client::CDataCenter::Instance()->GetAppMailConfig()->Forget();
    QMailDialog dialog;
    dialog.findChild<QCheckBox*>("m_checkBoxEmail")->setChecked(true);
    EXPECT_FALSE(dialog.findChild<QLineEdit*>("m_lineEditUserName")->isEnabled());
    EXPECT_TRUE(dialog.SaveConfig());
}

TEST_F(MailDialog, AWrongAddressIsNotSaved) {
    ShownMessages messages;
    part("m_lineEditUserName")->setText("other");
    part("m_lineEditSenderAddr")->setText("alarm");
    EXPECT_FALSE(m_dialog.SaveConfig());
    EXPECT_EQ(messages.take(), "CfgdeskTool: The Email addr must have @!");
    EXPECT_EQ(changes(), "");
}

}  // namespace
