#include "cfgclient/legacy/MailDialog.h"

#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/legacy/MailAddress.h"
#include "cfgclient/shell/widgets/InputRules.h"
#include "cfgclient/shell/widgets/MessageBox.h"
#include "cfgclient/shell/widgets/MouseAction.h"
#include "cfgclient/wizard/settings/ModuleSet.h"
#include "ui_MailDialog.h"

using namespace zunp_client;

namespace {

std::unique_ptr<Ui_QMailDialog> createForm(QWizardPage& page) {
    auto form = std::make_unique<Ui_QMailDialog>();
    form->setupUi(&page);
    return form;
}

}  // namespace

QMailDialog::QMailDialog(QWidget* parent)
    : QWizardPage(parent),
      m_ui(createForm(*this)),
      m_mail{{QDataAppMailConfig::kSenderAddress, m_ui->m_lineEditSenderAddr},
             {QDataAppMailConfig::kSMTPServer, m_ui->m_lineEditSMTPServer},
             {QDataAppMailConfig::kPort, m_ui->m_lineEditListenPort},
             {QDataAppMailConfig::kUserName, m_ui->m_lineEditUserName},
             {QDataAppMailConfig::kPassword, m_ui->m_lineEditPwd},
             {QDataAppMailConfig::kIntervalSame, m_ui->m_lineEditInterval}},
      m_sms{{QDataAppSmsConfig::kModemSN, m_ui->m_lineEditSN},
            {QDataAppSmsConfig::kModemCommPort, m_ui->m_lineEditCom},
            {QDataAppSmsConfig::kModemProtocol, m_ui->m_lineEditComProtocal},
            {QDataAppSmsConfig::kModemFlowControl, m_ui->m_lineEditControl},
            {QDataAppSmsConfig::kLimitPerHour, m_ui->m_lineEditCountHour},
            {QDataAppSmsConfig::kLimitPerDay, m_ui->m_lineEditCountDay},
            {QDataAppSmsConfig::kIntervalSame, m_ui->m_lineEditSameInter}} {
    m_ui->m_titleGroupMail->installEventFilter(this);
    InitDialog();
    for (QCheckBox* enable : {m_ui->m_checkBoxEmail, m_ui->m_checkBoxSMS})
        connect(enable, &QCheckBox::stateChanged, this, &QMailDialog::On_CheckStaChanged);
}

QMailDialog::~QMailDialog() = default;

void QMailDialog::InitDialog() {
    m_ui->m_labelMailDes->setStyleSheet("QLabel{ color:red}");
    m_ui->m_checkBoxSMS->setToolTip(tr("Enable/Disable ?"));
    m_ui->m_checkBoxEmail->setToolTip(tr("Enable/Disable ?"));
    m_ui->m_lineEditPwd->setMaxLength(16);
    m_ui->m_lineEditPwd->setEchoMode(QLineEdit::Password);
    input::limit(m_ui->m_lineEditSenderAddr, kMailAddress);
    for (QLineEdit* number :
         {m_ui->m_lineEditListenPort, m_ui->m_lineEditInterval, m_ui->m_lineEditCom,
          m_ui->m_lineEditControl, m_ui->m_lineEditCountDay, m_ui->m_lineEditCountHour,
          m_ui->m_lineEditSameInter})
        input::limit(number, input::kPort);

    loadEdits(*CDataCenter::Instance()->GetAppMailConfig(), m_mail);
    loadEdits(*CDataCenter::Instance()->GetAppSmsConfig(), m_sms);
    m_ui->m_lineEditPwd->setCursorPosition(0);
    showChecked(*m_ui->m_checkBoxEmail, IsModuleStarted(QDataServerConfig::kAppMail));
    showChecked(*m_ui->m_checkBoxSMS, IsModuleStarted(QDataServerConfig::kAppSms));
    UpdateCheckState();
}

void QMailDialog::UpdateCheckState() {
    auto update = [this](QWidget* item, const QCheckBox* enable, const FieldEdits& edits) {
        const bool enabled = enable->isChecked();
        m_ui->toolBox->setItemIcon(
            m_ui->toolBox->indexOf(item),
            QIcon(enabled ? ":/images/checked.png" : ":/images/uncheck.png"));
        for (auto [field, edit] : edits) edit->setEnabled(enabled && !isLocked(edit));
    };
    update(m_ui->mail_page, m_ui->m_checkBoxEmail, m_mail);
    update(m_ui->sms_page, m_ui->m_checkBoxSMS, m_sms);
}

bool QMailDialog::SaveConfig() {
    if (const char* fault = findMailAddressFault(*m_ui->m_lineEditSenderAddr)) {
        showWarning(tr("CfgdeskTool"), tr(fault));
        return false;
    }
    saveEdits(*CDataCenter::Instance()->GetAppMailConfig(), m_mail);
    saveEdits(*CDataCenter::Instance()->GetAppSmsConfig(), m_sms);
    for (auto [type, start] : {std::pair{QDataServerConfig::kAppMail, m_ui->m_checkBoxEmail},
                               {QDataServerConfig::kAppSms, m_ui->m_checkBoxSMS}})
        if (isChanged(start)) SetModuleStarted(type, start->isChecked());
    return true;
}

bool QMailDialog::eventFilter(QObject* watched, QEvent* event) {
    return watched == m_ui->m_titleGroupMail && isMouseAction(*event);
}
