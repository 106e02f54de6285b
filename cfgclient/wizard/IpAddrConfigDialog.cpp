#include "cfgclient/wizard/IpAddrConfigDialog.h"

#include <algorithm>
#include <set>

#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/shell/FieldEdits.h"
#include "cfgclient/shell/widgets/InputRules.h"
#include "cfgclient/shell/widgets/MessageBox.h"
#include "cfgclient/wizard/settings/CmsAddress.h"
#include "cfgclient/wizard/settings/ModuleAddress.h"
#include "cfgclient/wizard/settings/ModuleSet.h"
#include "ui_IpAddrConfigDialog.h"

using namespace zunp_client;

namespace {

// Whether the server has an inner and an outer network.
constexpr int kTwoNetworks = StreamServerFields::kInternalExternalNetwork;

std::string read(QDATAXmlBase* document, int field) {
    std::string value;
    document->GetValue(field, value);
    return value;
}

std::string text(const QLineEdit* edit) {
    return QCommon::QStringToStdString(edit->text());
}

}  // namespace

QIpAddrConfigDialog::QIpAddrConfigDialog(QWidget* parent)
    : QWizardPage(parent), m_ui(new Ui_QIpAddrConfigDialog) {
    m_ui->setupUi(this);
    CDataCenter* documents = CDataCenter::Instance();
    m_services = {
        {documents->GetDmsConfig(), QDataDmsConfig::kTcpListenInfo, QDataDmsConfig::kTcpDmzAddr1,
         m_ui->m_lineEditComDMSPort},
        {documents->GetMtsConfig(), QDataMtsConfig::kRTSPListenInfo, QDataMtsConfig::kRtspUrlAddr1,
         m_ui->m_lineEditComMTSPort},
        {documents->GetSsConfig(), QDataSsConfig::kRTSPListenInfo, QDataSsConfig::kRtspUrlAddr1,
         m_ui->m_lineEditComSSPort},
        {documents->GetPesConfig(), QDataPesConfig::kPES, QDataPesConfig::kDMZ1,
         m_ui->m_lineEditComPESPort},
        {documents->GetAdsConfig(), QDataAdsConfig::kTcpListenInfo, QDataAdsConfig::kTcpADSAddr,
         m_ui->m_lineEditComADSPort, true},
        {documents->GetAscConfig(), QDataAscConfig::kASC, QDataAscConfig::kDMZ1,
         m_ui->m_lineEditComASCPort, true},
        {documents->GetADPConfig(), QDataADPConfig::kTcpListenInfo, QDataADPConfig::kTcpADPAddr,
         m_ui->m_lineEditComADPPort, true},
    };
    InitDialog();
}

QIpAddrConfigDialog::~QIpAddrConfigDialog() = default;

void QIpAddrConfigDialog::InitDialog() {
    for (QLineEdit* edit : findChildren<QLineEdit*>()) input::limit(edit, input::kPort);
    for (QLineEdit* edit :
         {m_ui->m_lineEditServerIP2, m_ui->m_lineEditServerIP3, m_ui->m_lineEditServerIP4})
        input::limit(edit, input::kIpv4);
    LoadServices();

    const QStringList addresses = QCommon::GetLocalIPAddressList();
    const QString server = QCommon::StdStringToQString(
        read(CDataCenter::Instance()->GetLogin(), QDataLogin::kServerIP));
    m_ui->m_comboBoxServerIP1->addItems(addresses);
    m_ui->m_comboBoxServerIP1->setCurrentIndex(
        std::max(0, static_cast<int>(addresses.lastIndexOf(server))));

    SetPortRowsVisible(isMainServer());
    m_ui->m_checkBoxIExternalNetWork->setChecked(
        read(CDataCenter::Instance()->GetSsConfig(), kTwoNetworks) == "1");
}

void QIpAddrConfigDialog::LoadServices() {
    CDataCenter* documents = CDataCenter::Instance();
    // The first external address is the server's own.
    int field = QDataDmsConfig::kTcpDmzAddr2;
    for (QLineEdit* edit :
         {m_ui->m_lineEditServerIP2, m_ui->m_lineEditServerIP3, m_ui->m_lineEditServerIP4})
        showText(*edit, HostPart(read(documents->GetDmsConfig(), field++)));
    for (Service& service : m_services) {
        const std::string listen =
            readField(*service.document, service.listenField, {service.port});
        service.host = HostPart(listen);
        showText(*service.port, PortPart(listen));
    }
    showText(*m_ui->m_lineEditComMGWPort,
             PortPart(readField(*documents->GetMgwConfig(), QDataMgwConfig::kListenInfo,
                                {m_ui->m_lineEditComMGWPort})));
}

bool QIpAddrConfigDialog::isOffered(const Service& service) const {
    return (m_showMainPorts || !service.onMainServer) && !isLocked(service.port);
}

void QIpAddrConfigDialog::SetPortRowsVisible(bool show) {
    for (QWidget* widget : std::initializer_list<QWidget*>{
             m_ui->m_labelComASCPort, m_ui->m_lineEditComASCPort, m_ui->m_labelComADPPort,
             m_ui->m_lineEditComADPPort, m_ui->m_labelComADSPort, m_ui->m_lineEditComADSPort})
        widget->setVisible(show);
    m_showMainPorts = show;
}

QString QIpAddrConfigDialog::ServerIp1() const {
    return m_ui->m_comboBoxServerIP1->currentText();
}

bool QIpAddrConfigDialog::ValidateConfig() {
    auto refuse = [](const QString& title, const QString& text) {
        showWarning(title, text);
        return false;
    };
    if (ServerIp1().isEmpty()) return refuse(tr("Notice"), tr("Please Input the Ip1 Address"));
    if (ServerIp1() == "0.0.0.0")
        return refuse(tr("Notice"), tr("Please check the IP1 Address,whether it is right."));

    std::vector<QString> ports;
    for (const Service& service : m_services)
        if (isOffered(service)) ports.push_back(service.port->text());
    // Only the first may be empty here; the next check refuses it.
    std::set<QString> used = {""};
    for (size_t i = 0; i < ports.size(); ++i)
        if (!used.insert(ports[i]).second && i > 0)
            return refuse(tr("Notice"), tr("Port is in used."));
    for (const QString& port : ports)
        if (int number = port.toInt(); number < 1024 || number > 65535)
            return refuse(tr("CfgdeskTool"), tr("port must between 1024 and 65535!"));
    return true;
}

void QIpAddrConfigDialog::SaveConfig() {
    const std::string addresses[] = {
        QCommon::QStringToStdString(ServerIp1()), text(m_ui->m_lineEditServerIP2),
        text(m_ui->m_lineEditServerIP3), text(m_ui->m_lineEditServerIP4)};
    for (const Service& service : m_services) {
        if (!isOffered(service)) continue;
        const std::string port = text(service.port);
        int field = service.firstExternalField;
        for (const std::string& address : addresses)
            service.document->SetValue(field++, JoinAddress(address, port));
        service.document->SetValue(service.listenField, JoinAddress(service.host, port));
    }

    CDataCenter* documents = CDataCenter::Instance();
    // Without a port it stays as it is, unless the user took the port away.
    if (const std::string port = text(m_ui->m_lineEditComMGWPort);
        !port.empty() || isEdited(*m_ui->m_lineEditComMGWPort))
        documents->GetMgwConfig()->SetValue(QDataMgwConfig::kListenInfo,
                                            JoinAddress(addresses[0], port));
    if (const std::string port = text(m_ui->m_lineEditComMTSPort); !port.empty())
        documents->GetSsConfig()->SetValue(QDataSsConfig::kMTSRtspListenAddr,
                                           JoinAddress(addresses[0], port));
    for (QDATAXmlBase* document : std::initializer_list<QDATAXmlBase*>{
             documents->GetArsConfig(), documents->GetPCPSConfig()}) {
        int field = QDataArsConfig::kARSIP1;
        for (const std::string& address : addresses)
            document->SetValue(field++, address.empty() ? "0.0.0.0" : address);
    }
    documents->GetPCPSSipConfig()->SetValue(QDataPCPSSipConfig::kServer, addresses[0]);
    for (int controller : {QDataMcdConfig::kAlarm, QDataMcdConfig::kDoor})
        documents->GetMcdConfig()->SetValueAt(QDataMcdConfig::kHost, addresses[0], controller);

    const std::string twoNetworks = m_ui->m_checkBoxIExternalNetWork->isChecked() ? "1" : "0";
    documents->GetSsConfig()->SetValue(kTwoNetworks, twoNetworks);
    documents->GetMtsConfig()->SetValue(kTwoNetworks, twoNetworks);
}

void QIpAddrConfigDialog::ApplyCmsAddress() {
    const CmsAddress cms(QCommon::QStringToStdString(ServerIp1()));
    cms.writeToModules();
    cms.writeToMainModules();
    CDataCenter::Instance()->GetPesConfig()->SetValue(QDataPesConfig::kCMS, cms.text());
    CDataCenter::Instance()->GetMcdConfig()->SetValueAt(QDataMcdConfig::kCMS, cms.text(),
                                                        QDataMcdConfig::kAlarm);
}
