#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/legacy/MailAddress.h"
#include "cfgclient/legacy/ModulePage.h"
#include "cfgclient/legacy/Pages.h"
#include "cfgclient/mainwindow/MainDialog.h"
#include "cfgclient/mainwindow/PageTools.h"
#include "cfgclient/shell/widgets/MessageBox.h"
#include "cfgclient/wizard/settings/ModuleSet.h"

using namespace zunp_client;

// The pages of the applications that send alarms on.
namespace {

ModuleParts snapshotParts(const Ui_QMainDialog& ui) {
    QDataSnapConfig& snap = *CDataCenter::Instance()->GetSnapConfig();
    return {.introduction = ui.m_labelSnapIntrodu,
            .id = {snap, snap.kServerId, ui.m_lineEditSnapID},
            .document = snap,
            .edits = {{snap.kUserName, ui.m_lineEditSnapUserName},
                      {snap.kPassWord, ui.m_lineEditSnapPwd}},
            .addresses = {},
            .start = ui.m_checkBoxSnapStart,
            .serverType = QDataServerConfig::kAppSnap};
}

class SnapshotPage : public ModulePage {
  public:
    explicit SnapshotPage(const PageContext& context)
        : ModulePage(context, snapshotParts(context.ui)) {}

    void prepare() override {
        ModulePage::prepare();
        limitPassword(*ui.m_lineEditSnapPwd);
        setTexts({{ui.navigation.at(ui.SNAPPage), "  &APPSnap Config"},
                  {ui.m_labelSnapIntrodu, "Introduction:\nThis page will config APPSNAP."},
                  {ui.m_groupBoxSnapID, "SNAP &ID"},
                  {ui.m_labelSnapID, "SANP ID:"},
                  {ui.m_groupBoxSnapInfo, "&SNAP Config"},
                  {ui.m_labelSnapUserName, "UserName:"},
                  {ui.m_labelSnapPwd, "PassWord:"},
                  {ui.m_checkBoxSnapStart, "&Start"}});
        setToolTips({{ui.navigation.at(ui.SNAPPage), "APPSnap Config Button"},
                     {ui.m_checkBoxSnapStart, "Do you want to Start SNAP ?"}});
    }
    void load() override {
        ModulePage::load();
        replaceUnsetSnapshotId(*ui.m_lineEditSnapID);
    }
};

ModuleParts mailParts(const Ui_QMainDialog& ui) {
    QDataAppMailConfig& mail = *CDataCenter::Instance()->GetAppMailConfig();
    return {.introduction = ui.m_labelAPPMailIntrodu,
            .id = {*CDataCenter::Instance()->GetAppMailAppConfig(), QDataAppConfig::kAPPUnitID,
                   ui.m_lineEditAPPMailID},
            .document = mail,
            .edits = {{mail.kSenderAddress, ui.m_lineEditAPPMailSenderAddr},
                      {mail.kSMTPServer, ui.m_lineEditMailSMTP},
                      {mail.kPort, ui.m_lineEditAPPMailPort},
                      {mail.kUserName, ui.m_lineEditAPPMailUserName},
                      {mail.kPassword, ui.m_lineEditAPPMailPWD},
                      {mail.kIntervalSame, ui.m_lineEditAPPMailSameInter}},
            .addresses = {},
            .start = ui.m_checkBoxAPPMailStart,
            .serverType = QDataServerConfig::kAppMail};
}

class MailPage : public ModulePage {
  public:
    explicit MailPage(const PageContext& context) : ModulePage(context, mailParts(context.ui)) {}

    void prepare() override {
        ModulePage::prepare();
        ui.m_lineEditAPPMailPWD->setMaxLength(16);
        ui.m_lineEditAPPMailPWD->setEchoMode(QLineEdit::Password);
        input::limit(ui.m_lineEditAPPMailSenderAddr, kMailAddress);
        input::limit(ui.m_lineEditAPPMailPort, input::kNumber);
        input::limit(ui.m_lineEditAPPMailSameInter, input::kNumber);
    }
    void load() override {
        ModulePage::load();
        ui.m_lineEditAPPMailPWD->setCursorPosition(0);
    }
    bool check() override {
        const char* fault = findMailAddressFault(*ui.m_lineEditAPPMailSenderAddr);
        if (!fault) return true;
        showWarning(QMainDialog::tr("CfgdeskTool"), QMainDialog::tr(fault));
        m_window.showPage(ui.APPMailPage);
        return false;
    }
};

ModuleParts smsParts(const Ui_QMainDialog& ui) {
    QDataAppSmsConfig& sms = *CDataCenter::Instance()->GetAppSmsConfig();
    return {.introduction = ui.m_labelAPPSMSIntrodu,
            .id = {*CDataCenter::Instance()->GetAppSmsAppConfig(), QDataAppConfig::kAPPUnitID,
                   ui.m_lineEditAPPSMSID},
            .document = sms,
            .edits = {{sms.kModemSN, ui.m_lineEditAPPSMSSN},
                      {sms.kModemCommPort, ui.m_lineEditAPPSMSCom},
                      {sms.kModemProtocol, ui.m_lineEditAPPSMSCOMProtocal},
                      {sms.kLimitPerHour, ui.m_lineEditAPPSMSLimitHour},
                      {sms.kLimitPerDay, ui.m_lineEditAPPSMSLimitDay},
                      {sms.kIntervalSame, ui.m_lineEditAPPSMSSameInter}},
            .addresses = {},
            .start = ui.m_checkBoxAPPSMSStart,
            .serverType = QDataServerConfig::kAppSms};
}

class SmsPage : public ModulePage {
  public:
    explicit SmsPage(const PageContext& context) : ModulePage(context, smsParts(context.ui)) {}

    void prepare() override {
        ModulePage::prepare();
        for (QLineEdit* number : {ui.m_lineEditAPPSMSCom, ui.m_lineEditAPPSMSLimitDay,
                                  ui.m_lineEditAPPSMSLimitHour, ui.m_lineEditAPPSMSSameInter})
            input::limit(number, input::kNumber);
        setTexts({{ui.navigation.at(ui.APPSMSPage), "  APP&SMS Config"},
                  {ui.m_labelAPPSMSIntrodu, "Introduction:\nThis page will config SMS."},
                  {ui.m_groupBoxAPPSMSConfig, "&SMS Config"},
                  {ui.m_groupBoxAPPSMSID, "SMS &ID"},
                  {ui.m_labelAPPSMSLimitDay, "Limit Day    :"},
                  {ui.m_labelAPPSMSLimitHour, "Limit Hour   :"},
                  {ui.m_labelAPPSMSSameInter, "Same Interval:"},
                  {ui.m_labelAppSMSSN, "SMS SN       :"},
                  {ui.m_labelAPPSMSCom, "SMS COM      :"},
                  {ui.m_labelAPPSMSCOMProtocal, "SMS Protocal :"},
                  {ui.m_labelAPPSMSID, "SMS ID       :"},
                  {ui.m_checkBoxAPPSMSStart, "&Start"}});
        setToolTips({{ui.m_checkBoxAPPSMSStart, "Do you want to Start SMS ?"}});
    }
};

// Two applications that have nothing but an ID.
class SsMatrixPage : public ServicePage {
  public:
    using ServicePage::ServicePage;

    void prepare() override {
        styleIntroduction(*ui.m_labelAPPSSMatrixIntrodu);
        enable(false, {ui.m_lineEditAPPMatrixID, ui.m_lineEditAPPSSID});
        setTexts({{ui.m_labelAPPSSMatrixIntrodu,
                   "Introduction:\nThis page will config APPSS && APPMatrix."},
                  {ui.navigation.at(ui.APPSS_APPMartrix), "APPSS&Matrix Config"},
                  {ui.m_groupBoxAPPSSID, "APP&SS ID"},
                  {ui.m_groupBoxAPPMatrixID, "APP&Matrix ID"},
                  {ui.m_labelAPPSSID, "APPSS ID:"},
                  {ui.m_labelAPPMatrixID, "APPMatix ID:"},
                  {ui.m_checkBoxAPPSSStart, "&Start"},
                  {ui.m_checkBoxAPPMatrixStart, "&Start"}});
    }
    void load() override {
        loadEdits(m_ss, m_ssId);
        loadEdits(m_matrix, m_matrixId);
        for (auto [type, start] : m_starts) showChecked(*start, IsModuleStarted(type));
    }
    void save() override {
        saveEdits(m_ss, m_ssId);
        saveEdits(m_matrix, m_matrixId);
        for (auto [type, start] : m_starts)
            if (isChanged(start)) SetModuleStarted(type, start->isChecked());
    }

  private:
    QDataAppConfig& m_ss = *CDataCenter::Instance()->GetAppSsAppConfig();
    QDataAppConfig& m_matrix = *CDataCenter::Instance()->GetAppMatrixAppConfig();
    const FieldEdits m_ssId = {{m_ss.kAPPUnitID, ui.m_lineEditAPPSSID}};
    const FieldEdits m_matrixId = {{m_matrix.kAPPUnitID, ui.m_lineEditAPPMatrixID}};
    const std::pair<int, QCheckBox*> m_starts[2] = {
        {QDataServerConfig::kAppSs, ui.m_checkBoxAPPSSStart},
        {QDataServerConfig::kAppMatrix, ui.m_checkBoxAPPMatrixStart}};
};

}  // namespace

std::unique_ptr<ServicePage> createAppSnapPage(const PageContext& context) {
    return std::make_unique<SnapshotPage>(context);
}
std::unique_ptr<ServicePage> createAppMailPage(const PageContext& context) {
    return std::make_unique<MailPage>(context);
}
std::unique_ptr<ServicePage> createAppSmsPage(const PageContext& context) {
    return std::make_unique<SmsPage>(context);
}
std::unique_ptr<ServicePage> createAppSsMatrixPage(const PageContext& context) {
    return std::make_unique<SsMatrixPage>(context);
}
