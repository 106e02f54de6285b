#include "cfgclient/wizard/DataBaseConfigDialog.h"

#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/shell/widgets/FieldEdits.h"
#include "cfgclient/shell/widgets/InputRules.h"
#include "cfgclient/wizard/settings/DatabaseLogin.h"
#include "ui_DataBaseConfigDialog.h"

using zunp_client::CDataCenter;

QDataBaseConfigDialog::QDataBaseConfigDialog(QWidget* parent)
    : QWizardPage(parent), m_ui(new Ui_QDataBaseConfigDialog) {
    m_ui->setupUi(this);
    InitPage();
}

QDataBaseConfigDialog::~QDataBaseConfigDialog() = default;

void QDataBaseConfigDialog::InitPage() {
    // In the order of the type codes, which begin with 1.
    m_ui->m_comboBoxDBType->addItems({"Mysql", "Oracle", "Mysql30", "Oracle30"});
    m_ui->m_comboBoxDBType->setEnabled(false);
    m_ui->m_lineEditDBPwd->setMaxLength(16);
    m_ui->m_lineEditDBPwd->setEchoMode(QLineEdit::Password);
    input::limit(m_ui->m_lineEditDBPwd, input::kPassword);
    input::limit(m_ui->m_lineEditDBServerIP, input::kIpv4);
    input::limit(m_ui->m_lineEditDBServerPort, input::kPort);
    LoadConfig();
}

void QDataBaseConfigDialog::LoadConfig() {
    zunp_client::QDATAXmlBase* ads = CDataCenter::Instance()->GetAdsConfig();
    std::string type;
    ads->GetValue(10, type);
    m_ui->m_comboBoxDBType->setCurrentIndex(atoi(type.c_str()) - 1);
    loadEdits(*ads, {{11, m_ui->m_lineEditDBName},
                     {12, m_ui->m_lineEditDBUser},
                     {13, m_ui->m_lineEditDBPwd},
                     {15, m_ui->m_lineEditDBServerPort}});
    m_ui->m_lineEditDBServerIP->setText(QCommon::GetLocalIPAddress());
}

void QDataBaseConfigDialog::SetServerIp(const QString& address) {
    if (!address.isEmpty()) m_ui->m_lineEditDBServerIP->setText(address);
}

QString QDataBaseConfigDialog::GetServerPort() const {
    return m_ui->m_lineEditDBServerPort->text();
}

void QDataBaseConfigDialog::GetPageValues(std::string& type, std::string& name, std::string& user,
                                          std::string& password, std::string& host,
                                          std::string& port) const {
    type = std::to_string(m_ui->m_comboBoxDBType->currentIndex() + 1);
    name = QCommon::QStringToStdString(m_ui->m_lineEditDBName->text());
    user = QCommon::QStringToStdString(m_ui->m_lineEditDBUser->text());
    password = QCommon::QStringToStdString(m_ui->m_lineEditDBPwd->text());
    host = QCommon::QStringToStdString(m_ui->m_lineEditDBServerIP->text());
    port = QCommon::QStringToStdString(m_ui->m_lineEditDBServerPort->text());
}

int QDataBaseConfigDialog::ApplyDatabasePage() {
    DatabaseLogin login;
    GetPageValues(login.type, login.name, login.user, login.password, login.host, login.port);

    CDataCenter* documents = CDataCenter::Instance();
    login.write(*documents->GetCmsConfig(), 10);
    login.write(*documents->GetVmsConfig(), 11);
    login.write(*documents->GetAscConfig(), 8);
    login.write(*documents->GetAdsConfig(), 10);
    login.write(*documents->GetPtsConfig(), 11);
    login.write(*documents->GetPcsConfig(), 2);
    login.write(*documents->GetEasConfig(), 8);
    login.write(*documents->GetMgwConfig(), 3);

    login.writeJdbc(*documents->GetEMapConfig());
    login.writeJdbc(*documents->GetAdminConfig());
    login.writeJdbc(*documents->GetSourceConfig());
    login.writeJdbc(*documents->GetJDBCConfig());
    documents->GetEMapConfig()->SetValue(5, login.hibernateDialect());
    documents->GetAdminConfig()->SetValue(5, login.adminDialect());
    documents->GetJDBCConfig()->SetValue(5, login.hibernateDialect());

    documents->GetBindToolConfig()->SetValue(1, login.user);
    documents->GetBindToolConfig()->SetValue(2, login.password);
    documents->GetBindToolConfig()->SetValue(3, login.connectString());
    return 0;
}
