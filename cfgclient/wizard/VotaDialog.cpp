#include "cfgclient/wizard/VotaDialog.h"

#include <QDir>

#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/shell/Common.h"
#include "cfgclient/shell/widgets/InputRules.h"
#include "cfgclient/shell/widgets/MessageBox.h"
#include "cfgclient/wizard/WebServerFiles.h"
#include "ui_VotaDialog.h"

namespace {

// Below the platform's folder, which holds the program's.
constexpr char kServerFile[] = "..//tomcat//conf//server.xml";
constexpr char kPushFile[] =
    "..//tomcat//webapps1//publish//WEB-INF//classes//configurations.properties";

std::string absolutePath(const char* path) {
    return QCommon::QStringToStdString(QDir::current().absoluteFilePath(path));
}

void setReportAddress(const std::string& address, const std::string& port) {
    auto* documents = zunp_client::CDataCenter::Instance();
    documents->GetQrtDmsConfig()->SetReportIp(address);
    documents->GetQrtFtsConfig()->SetReportIp(address);
    documents->GetQrtWebConfig()->SetAllAddresses(address);
    using Web = zunp_client::QDataQrtWebConfig;
    for (int field : {Web::kPlxTAddress, Web::kPlxTOutAddress, Web::kServerIp})
        documents->GetQrtWebConfig()->SetAddress(field, port);
    documents->GetSGSConfig()->SetReportIp(address);
}

}  // namespace

QConfigWizardVotaDlg::QConfigWizardVotaDlg(QWidget* parent)
    : Draggable(parent), m_ui(new Ui_QConfigWizardVotaDlg) {
    m_ui->setupUi(this);
    hide();
    setWindowFlags(Qt::Dialog | Qt::FramelessWindowHint);
    applyStyleSheet(*this, "skin/theme/style.qss");
    // The form itself accepts and rejects the dialog first.
    connect(m_ui->m_btnVotaOk, &QPushButton::clicked, this, &QConfigWizardVotaDlg::OnBtnOK);
    connect(m_ui->m_btnVotaCancle, &QPushButton::clicked, this, &QConfigWizardVotaDlg::OnBtnCancle);
    connect(m_ui->m_pushButtonMin, &QPushButton::clicked, this,
            &QConfigWizardVotaDlg::ON_PushButtonMin_Clicked);
    connect(m_ui->m_pushButtonClose, &QPushButton::clicked, this,
            &QConfigWizardVotaDlg::ON_PushButtonClose_Clicked);
    input::limit(m_ui->m_editVotaIP, input::kLooseIpv4);
}

QConfigWizardVotaDlg::~QConfigWizardVotaDlg() = default;

void QConfigWizardVotaDlg::LoadConfig() {
    // An entered port comes into the file only by SaveTomcatConfig.
    if (!m_isEntered || m_port.empty()) ReadCatalinaPort(absolutePath(kServerFile), m_port);
    m_ui->m_editVotaPort->setText(QString::fromStdString(m_port));
    m_ui->m_editVotaIP->setText(QString::fromStdString(m_address));
}

void QConfigWizardVotaDlg::SaveTomcatConfig() {
    if (!m_isEntered || m_port.empty()) return;
    WriteCatalinaPort(absolutePath(kServerFile), m_port);
    WritePushUrl(absolutePath(kPushFile), "pushUrl", m_port);
}

void QConfigWizardVotaDlg::OnBtnOK() {
    m_address = m_ui->m_editVotaIP->text().toStdString();
    m_port = m_ui->m_editVotaPort->text().toStdString();
    m_isEntered = true;
    if (!m_address.empty() && !m_port.empty()) {
        setReportAddress(m_address, m_port);
        emit sgnUpdateIp();
    } else if (!askQuestion(tr("Notice"),
                            tr("Ip or Port is empty, continue saving param to loacl!"))) {
        close();
    }
}

void QConfigWizardVotaDlg::OnBtnCancle() {
    close();
}
void QConfigWizardVotaDlg::ON_PushButtonMin_Clicked() {
    showMinimized();
}
void QConfigWizardVotaDlg::ON_PushButtonClose_Clicked() {
    close();
}
