#include "cfgclient/wizard/ModeConfigDialog.h"

#include <algorithm>
#include <array>

#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/shell/FieldEdits.h"
#include "cfgclient/shell/StartScript.h"
#include "cfgclient/shell/SystemUtil.h"
#include "cfgclient/shell/widgets/InputRules.h"
#include "cfgclient/shell/widgets/MessageBox.h"
#include "cfgclient/wizard/ConfigWizardDialog.h"
#include "cfgclient/wizard/settings/CmsAddress.h"
#include "cfgclient/wizard/settings/IdCheck.h"
#include "cfgclient/wizard/settings/ModuleAddress.h"
#include "cfgclient/wizard/settings/ModuleSet.h"
#include "ui_ModeConfigDialog.h"

using namespace zunp_client;

namespace {

constexpr char kRunKey[] = R"(SOFTWARE\Microsoft\Windows\CurrentVersion\Run)";
constexpr char kRunValue[] = "PLXFAutoRun";

struct Identifier {
    QDATAXmlBase* document;
    int field;
    QLineEdit* edit;
};

// All but those of the controllers, which share a document.
std::vector<Identifier> identifiers(const Ui_QModeConfigDialog& ui) {
    CDataCenter* documents = CDataCenter::Instance();
    return {
        {documents->GetDmsConfig(), QDataDmsConfig::kServerId, ui.m_lineEditDMSID},
        {documents->GetMtsConfig(), QDataMtsConfig::kServerId, ui.m_lineEditMTSID},
        {documents->GetSsConfig(), QDataSsConfig::kServerId, ui.m_lineEditSSID},
        {documents->GetVmsConfig(), QDataVmsConfig::kServerId, ui.m_lineEditVMSID},
        {documents->GetArsConfig(), QDataArsConfig::kServerId, ui.m_lineEditARSID},
        {documents->GetAdsConfig(), QDataAdsConfig::kServerId, ui.m_lineEditADSID},
        {documents->GetAppMailAppConfig(), QDataAppConfig::kAPPUnitID, ui.m_lineEditAPPMAILID},
        {documents->GetAppSsAppConfig(), QDataAppConfig::kAPPUnitID, ui.m_lineEditAPPSSID},
        {documents->GetAppMatrixAppConfig(), QDataAppConfig::kAPPUnitID, ui.m_lineEditAPPMATRIXID},
        {documents->GetAppSmsAppConfig(), QDataAppConfig::kAPPUnitID, ui.m_lineEditAPPSMSID},
        {documents->GetPesConfig(), QDataPesConfig::kPESUnitID, ui.m_lineEditPESID},
        {documents->GetSnapConfig(), QDataSnapConfig::kServerId, ui.m_lineEditSNAPID},
        {documents->GetPCPSConfig(), QDataPCPSConfig::kServerId, ui.m_lineEditPCPSID},
    };
}

std::array<QLineEdit*, 3> controllerEdits(const Ui_QModeConfigDialog& ui) {
    return {ui.m_lineEditMCD_ALARM_ID, ui.m_lineEditMCD_DOOR_ID, ui.m_lineEditMCD_POWER_ID};
}

std::string watchdogSetting(int field) {
    std::string value;
    CDataCenter::Instance()->GetStayupServiceConfig()->GetValue(field, value);
    return value;
}

}  // namespace

QModeConfigDialog::QModeConfigDialog(QWidget* parent)
    : QWizardPage(parent), m_ui(new Ui_QModeConfigDialog) {
    m_ui->setupUi(this);
    InitPage();
    for (QRadioButton* mode : {m_ui->m_radionMainMode, m_ui->m_radionSubMode})
        connect(mode, &QRadioButton::clicked, this,
                &QModeConfigDialog::On_RadioButtonCheckStateChanged);
}

QModeConfigDialog::~QModeConfigDialog() = default;

void QModeConfigDialog::SetWizard(QConfigWizardDialog* wizard) {
    if (wizard) m_pWizard = wizard;
}

bool QModeConfigDialog::UpdateMainFlag() {
    return m_bMainSelected = !m_ui->m_radionSubMode->isChecked();
}

QString QModeConfigDialog::CmsIp() const {
    return m_ui->lineEdit_SubIP->text();
}

void QModeConfigDialog::InitPage() {
    std::string server;
    CDataCenter::Instance()->GetLogin()->GetValue(QDataLogin::kServerIP, server);
    const QStringList addresses = QCommon::GetLocalIPAddressList();
    m_strLocalIp = QCommon::StdStringToQString(server);
    if (!addresses.contains(m_strLocalIp)) m_strLocalIp = addresses.value(0);

    CDataCenter::Instance()->GetMtsConfig()->GetValue(QDataMtsConfig::kBLS, m_strCmsAddress);
    LoadIdentifiers();
    for (QLineEdit* edit : findChildren<QLineEdit*>()) input::limit(edit, input::kNumber);
    input::limit(m_ui->lineEdit_SubIP, input::kIpv4);

    m_nStartMode = isMainServer() ? 0 : 1;
    if (m_nStartMode == 0) {
        m_ui->lineEdit_SubIP->setText(m_strLocalIp);
    } else {
        m_ui->m_radionSubMode->setChecked(true);
        m_ui->m_radionMainMode->setEnabled(QCommon::IsMainMode());
        const bool known = QCommon::IsUpdateDB() && !m_strCmsAddress.empty();
        m_strCmsAddress = HostPart(m_strCmsAddress);
        m_ui->lineEdit_SubIP->setText(known ? QCommon::StdStringToQString(m_strCmsAddress)
                                            : "127.0.0.1");
    }
    UpdateMainFlag();
    ShowSubModeFields(!m_bMainSelected);

    showChecked(*m_ui->m_checkBoxAutoStart,
                watchdogSetting(QDataStayupServiceConfig::kAutoStart) == "1");
    showChecked(*m_ui->m_checkBoxShowConsole,
                watchdogSetting(QDataStayupServiceConfig::kProcessShow) == "1");
    // The port that is saved is the CMS's own.
    m_ui->lineEdit_SubPort->setText("9000");
    m_ui->lineEdit_SubPort->setEnabled(false);
}

void QModeConfigDialog::LoadIdentifiers() {
    for (auto [document, field, edit] : identifiers(*m_ui)) loadEdits(*document, {{field, edit}});
    if (CDataCenter::Instance()->GetSnapAppConfig()->CanStore(QDataSnapAppConfig::kAPPUnitID))
        setLocked(false, {m_ui->m_lineEditSNAPID});
    QDataMcdConfig& controllers = *CDataCenter::Instance()->GetMcdConfig();
    int index = 0;
    for (QLineEdit* edit : controllerEdits(*m_ui)) {
        std::string id;
        controllers.GetValueAt(QDataMcdConfig::kServerId, id, index);
        showText(*edit, id);
        setLocked(!controllers.CanStoreAt(index++), {edit});
    }
}

void QModeConfigDialog::SaveIdentifiers() {
    for (auto [document, field, edit] : identifiers(*m_ui)) saveEdits(*document, {{field, edit}});
    saveEdits(*CDataCenter::Instance()->GetSnapAppConfig(),
              {{QDataSnapAppConfig::kAPPUnitID, m_ui->m_lineEditSNAPID}});
    int index = 0;
    for (QLineEdit* edit : controllerEdits(*m_ui))
        CDataCenter::Instance()->GetMcdConfig()->SetValueAt(
            QDataMcdConfig::kServerId, QCommon::QStringToStdString(edit->text()), index++);
}

std::vector<QLineEdit*> QModeConfigDialog::shownIdentifiers() const {
    return {m_ui->m_lineEditDMSID,       m_ui->m_lineEditMTSID,  m_ui->m_lineEditSSID,
            m_ui->m_lineEditPESID,       m_ui->m_lineEditARSID,  m_ui->m_lineEditMCD_ALARM_ID,
            m_ui->m_lineEditMCD_DOOR_ID, m_ui->m_lineEditPCPSID, m_ui->m_lineEditSNAPID};
}

void QModeConfigDialog::ShowSubModeFields(bool visible) {
    std::vector<QLineEdit*> shown;
    if (visible) shown = shownIdentifiers();
    if (visible) shown.insert(shown.end(), {m_ui->lineEdit_SubIP, m_ui->lineEdit_SubPort});
    m_ui->line->setVisible(visible);
    for (QLabel* label : findChildren<QLabel*>()) {
        QWidget* field = label->buddy();
        if (!field) continue;
        const bool show = std::find(shown.begin(), shown.end(), field) != shown.end();
        label->setVisible(show);
        field->setVisible(show);
    }
}

void QModeConfigDialog::UpdateCmsIp() {
    QString address = QCommon::StdStringToQString(m_strCmsAddress);
    if (m_ui->m_radionMainMode->isChecked())
        address = m_strLocalIp;
    else if (m_nStartMode == 0)
        address = "127.0.0.1";
    m_ui->lineEdit_SubIP->setText(address);
}

void QModeConfigDialog::On_RadioButtonCheckStateChanged() {
    UpdateCmsIp();
    UpdateMainFlag();
    ShowSubModeFields(!m_bMainSelected);
    if (m_pWizard) m_pWizard->SetDatabasePageShown(m_bMainSelected);
}

bool QModeConfigDialog::CheckInput() {
    const char* fault = findIdFault(CmsIp(), shownIdentifiers());
    if (fault) showWarning(tr("Notice"), tr(fault));
    return !fault;
}

void QModeConfigDialog::SaveConfig() {
    ApplyModuleSet(m_ui->m_radionMainMode->isChecked());
    SaveIdentifiers();

    CDataCenter* documents = CDataCenter::Instance();
    const CmsAddress cms(QCommon::QStringToStdString(CmsIp()));
    cms.writeToModules();
    cms.writeToSubModules();

    ApplyAutoStart(m_ui->m_checkBoxAutoStart->isChecked());
    if (isChanged(m_ui->m_checkBoxShowConsole))
        documents->GetStayupServiceConfig()->SetValue(
            QDataStayupServiceConfig::kProcessShow,
            m_ui->m_checkBoxShowConsole->isChecked() ? "1" : "0");
}

void QModeConfigDialog::ApplyAutoStart(bool autoStart) {
    const std::string folder = platformFolder(GetModulePath());
    const std::optional<std::string> script = startScript(folder);
    if (!script) return showWarning(tr("Notice"), tr("Can not find runAX.bat."), "Yes");

    CDataCenter* documents = CDataCenter::Instance();
    documents->GetDBScriptConfig()->SetValue(QDataDBScriptConfig::kRunAxBatch, *script);
    if (isChanged(m_ui->m_checkBoxAutoStart))
        documents->GetStayupServiceConfig()->SetValue(QDataStayupServiceConfig::kAutoStart,
                                                      autoStart ? "1" : "0");
    constexpr auto kRoot = windows::RegistryRoot::LocalMachine;
    if (autoStart)
        RegWriteString(kRoot, kRunKey, kRunValue, "\"" + folder + "\\runAX.bat\"", IsWow64());
    else
        RegDeleteValueByName(kRoot, kRunKey, kRunValue, IsWow64());
}
