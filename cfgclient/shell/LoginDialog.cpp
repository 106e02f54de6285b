#include "cfgclient/shell/LoginDialog.h"

#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/shell/Common.h"
#include "cfgclient/shell/GetFileThread.h"
#include "cfgclient/shell/MirrorFolders.h"
#include "cfgclient/shell/widgets/InputRules.h"
#include "cfgclient/shell/widgets/MessageBox.h"
#include "platform/kbl/Log.h"
#include "ui_LoginDialog.h"

using zunp_client::CDataCenter;

namespace {

constexpr char kAgentPort[] = "9092";
constexpr int kLost = -2;  // result of the dialog

using zunp_client::QDataLogin;
constexpr std::pair<int, std::string LoginRecord::*> kHistoryFields[] = {
    {QDataLogin::kUserName, &LoginRecord::user},
    {QDataLogin::kPassword, &LoginRecord::password},
    {QDataLogin::kServerIP, &LoginRecord::address},
    {QDataLogin::kPort, &LoginRecord::port}};

LoginRecord readHistory() {
    LoginRecord record;
    for (auto [id, field] : kHistoryFields)
        CDataCenter::Instance()->GetLogin()->GetValue(id, record.*field);
    return record;
}

void writeHistory(const LoginRecord& record) {
    for (auto [id, field] : kHistoryFields)
        CDataCenter::Instance()->GetLogin()->SetValue(id, record.*field);
}

// These services report to the address at which the server was reached.
void setReportAddresses(const std::string& address) {
    CDataCenter* documents = CDataCenter::Instance();
    documents->GetQrtDmsConfig()->SetReportIp(address);
    documents->GetQrtFtsConfig()->SetReportIp(address);
    documents->GetQrtWebConfig()->SetAllAddresses(address);
    documents->GetSGSConfig()->SetReportIp(address);
}

}  // namespace

QLoginDialog::QLoginDialog(QWidget* parent)
    : Draggable(parent), m_ui(new Ui_QLoginDialog), m_progress(new QWaitDialog(this)) {
    m_ui->setupUi(this);
    InitCacheFolders();
    applyStyleSheet(*this, "skin/theme/login.qss");
    InitDialog();
    connect(m_ui->pushButton_Login, &QPushButton::clicked, this,
            &QLoginDialog::On_Button_Login_Clicked);
    setWindowFlags(Qt::FramelessWindowHint);
}

QLoginDialog::~QLoginDialog() = default;

void QLoginDialog::InitDialog() {
    setWindowTitle(tr("Login"));
    QStringList addresses = QCommon::GetLocalIPAddressList();
    if (addresses.isEmpty()) addresses << "127.0.0.1";
    const QString last = QCommon::StdStringToQString(readHistory().address);
    for (const QString& address : addresses) {
        KBL_LOG(4, "ip: %s", address.toLocal8Bit().constData());
        m_ui->m_comboBoxIP->addItem(address);
    }
    m_ui->m_comboBoxIP->setCurrentIndex(std::max(0, static_cast<int>(addresses.lastIndexOf(last))));
    m_ui->m_lineEditPort->setText(kAgentPort);
    m_ui->pushButton_Exit->setToolTip(tr("Exit this system"));

    input::limit(m_ui->m_lineEditIP, input::kIpv4);
    m_ui->m_lineEditIP->hide();
    input::limit(m_ui->m_lineEditPort, input::kPort);
}

QLoginDialog::Input QLoginDialog::ValidateInput() const {
    const QString address = m_ui->m_comboBoxIP->currentText();
    const QString port = m_ui->m_lineEditPort->text();
    if (address.isEmpty()) return kNoAddress;
    if (port.isEmpty()) return kNoPort;
    if (!input::matches(input::kIpv4, address)) return kBadAddress;
    return input::matches(input::kPort, port) ? kValid : kBadPort;
}

LoginRecord QLoginDialog::CollectLoginRecord() const {
    return {.user = {},
            .password = {},
            .address = QCommon::QStringToStdString(m_ui->m_comboBoxIP->currentText()),
            .port = QCommon::QStringToStdString(m_ui->m_lineEditPort->text())};
}

void QLoginDialog::On_Button_Login_Clicked() {
    auto refuse = [this](const QString& text) { showWarning(tr("CfgdeskTool"), text); };
    switch (ValidateInput()) {
        case kNoAddress:
            return refuse(tr("IP Can not be Null!"));
        case kNoPort:
            return refuse(tr("Port Can not be Null!"));
        case kBadAddress:
            return refuse(tr("IP is Error!"));
        case kBadPort:
            return refuse(tr("Port is Error!"));
        case kValid:
            break;
    }
    const LoginRecord record = CollectLoginRecord();
    hide();
    m_ui->pushButton_Login->setEnabled(false);
    m_progress->StartLogin(record.address, atoi(record.port.c_str()));
    // The connection may also have been lost, and this dialog left, just behind the success.
    if (m_progress->exec() == Rejected || result() == kLost) {
        // The reason may have come while the progress dialog showed the failure.
        QCoreApplication::sendPostedEvents(this, QEvent::MetaCall);
        show();
        m_ui->pushButton_Login->setEnabled(true);
        done(-1);
        return;
    }
    writeHistory(record);
    setReportAddresses(record.address);
    accept();
}

void QLoginDialog::OnNotifyErr() {
    giveUpLogin(tr("PLX net cut down"));
}

void QLoginDialog::OnNotifyHeartErr() {
    giveUpLogin(tr("It has another client,now it is exiting,please try it again later!"));
}

void QLoginDialog::giveUpLogin(const QString& reason) {
    showWarning(tr("Cfgdesk Tool"), reason);
    done(kLost);
    m_progress->hide();  // which ends a login that is waiting there
    QGetFileThread::PushCommand(EM_POLL_THREAD_RUN_STAT_THREAD_STOP);
}
