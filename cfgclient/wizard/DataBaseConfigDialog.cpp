#include "cfgclient/wizard/DataBaseConfigDialog.h"

#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/shell/FieldEdits.h"
#include "cfgclient/shell/widgets/InputRules.h"
#include "cfgclient/wizard/settings/DatabaseLogin.h"
#include "ui_DataBaseConfigDialog.h"

using namespace zunp_client;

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
    QDataAdsConfig* ads = CDataCenter::Instance()->GetAdsConfig();
    std::string type;
    ads->GetValue(QDataAdsConfig::kDatabaseType, type);
    m_ui->m_comboBoxDBType->setCurrentIndex(atoi(type.c_str()) - 1);
    loadEdits(*ads, {{QDataAdsConfig::kDatabaseName, m_ui->m_lineEditDBName},
                     {QDataAdsConfig::kDatabaseUser, m_ui->m_lineEditDBUser},
                     {QDataAdsConfig::kDatabasePassword, m_ui->m_lineEditDBPwd},
                     {QDataAdsConfig::kDatabasePort, m_ui->m_lineEditDBServerPort}});
    m_ui->m_lineEditDBServerIP->setText(QCommon::GetLocalIPAddress());
    // The other documents take every connection whose type is known.
    setLocked(m_ui->m_comboBoxDBType->currentIndex() < 0,
              {m_ui->m_lineEditDBName, m_ui->m_lineEditDBUser, m_ui->m_lineEditDBPwd,
               m_ui->m_lineEditDBServerIP, m_ui->m_lineEditDBServerPort});
}

void QDataBaseConfigDialog::SetServerIp(const QString& address) {
    if (!address.isEmpty()) m_ui->m_lineEditDBServerIP->setText(address);
}

bool QDataBaseConfigDialog::IsServerPortValid() const {
    const int port = m_ui->m_lineEditDBServerPort->text().toInt();
    return isLocked(m_ui->m_lineEditDBServerPort) || (port >= 1024 && port <= 65535);
}

void QDataBaseConfigDialog::GetPageValues(std::string& type, std::string& name, std::string& user,
                                          std::string& password, std::string& host,
                                          std::string& port) const {
    type = std::to_string(m_ui->m_comboBoxDBType->currentIndex() + 1);
    name = storedText(*m_ui->m_lineEditDBName);
    user = storedText(*m_ui->m_lineEditDBUser);
    password = storedText(*m_ui->m_lineEditDBPwd);
    host = storedText(*m_ui->m_lineEditDBServerIP);
    port = storedText(*m_ui->m_lineEditDBServerPort);
}

int QDataBaseConfigDialog::ApplyDatabasePage() {
    DatabaseLogin login;
    GetPageValues(login.type, login.name, login.user, login.password, login.host, login.port);
    if (!login.isComplete()) return 0;

    CDataCenter* documents = CDataCenter::Instance();
    login.write(*documents->GetCmsConfig(), QDataCmsConfig::kDatabaseType);
    login.write(*documents->GetVmsConfig(), QDataVmsConfig::kDatabaseType);
    login.write(*documents->GetAscConfig(), QDataAscConfig::kDatabaseType);
    login.write(*documents->GetAdsConfig(), QDataAdsConfig::kDatabaseType);
    login.write(*documents->GetPtsConfig(), QDataPtsConfig::kDatabaseType);
    login.write(*documents->GetPcsConfig(), QDataPcsConfig::kDatabaseType);
    login.write(*documents->GetEasConfig(), QDataEasConfig::kDatabaseType);
    login.write(*documents->GetMgwConfig(), QDataMgwConfig::kDatabaseType);

    login.writeJdbc(*documents->GetEMapConfig());
    login.writeJdbc(*documents->GetAdminConfig());
    login.writeJdbc(*documents->GetSourceConfig());
    login.writeJdbc(*documents->GetJDBCConfig());
    documents->GetEMapConfig()->SetValue(QDataEMapConfig::kHibernateDialect,
                                         login.hibernateDialect());
    documents->GetAdminConfig()->SetValue(QDataAdminConfig::kHibernateDialect,
                                          login.adminDialect());
    documents->GetJDBCConfig()->SetValue(QDataJDBCConfig::kHibernateDialect,
                                         login.hibernateDialect());

    documents->GetBindToolConfig()->SetValue(QDataBindToolConfig::kUserName, login.user);
    documents->GetBindToolConfig()->SetValue(QDataBindToolConfig::kPassword, login.password);
    documents->GetBindToolConfig()->SetValue(QDataBindToolConfig::kServerName,
                                             login.connectString());
    return 0;
}
