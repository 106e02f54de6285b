#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/legacy/ModulePage.h"
#include "cfgclient/legacy/Pages.h"
#include "cfgclient/mainwindow/MainDialog.h"
#include "cfgclient/mainwindow/PageTools.h"
#include "cfgclient/shell/FieldEdits.h"
#include "cfgclient/shell/widgets/MessageBox.h"
#include "cfgclient/wizard/settings/CmsAddress.h"
#include "cfgclient/wizard/settings/IdCheck.h"
#include "cfgclient/wizard/settings/ModuleAddress.h"

using namespace zunp_client;

namespace {

// The IDs of all modules, and the address of the CMS that every module is told.
class IdPage : public ServicePage {
  public:
    using ServicePage::ServicePage;

    void prepare() override;
    void load() override;
    void save() override;
    bool check() override;

  private:
    std::string cmsHost();

    struct ModuleId {
        QDATAXmlBase* document;
        int field;
        QLineEdit* edit;
        QLabel* label;
        const char* text;
    };
    struct ControllerId {
        int index;
        QLineEdit* edit;
        QLabel* label;
        const char* text;
    };
    CDataCenter& m_documents = *CDataCenter::Instance();
    const std::vector<ModuleId> m_modules = {
        {m_documents.GetDmsConfig(), QDataDmsConfig::kServerId, ui.m_lineEditDMS_ID,
         ui.m_LableDMSID, "DMS ID:"},
        {m_documents.GetSsConfig(), QDataSsConfig::kServerId, ui.m_lineEditSS_ID, ui.m_LableSSID,
         "SS ID:"},
        {m_documents.GetArsConfig(), QDataArsConfig::kServerId, ui.m_lineEditARS_ID,
         ui.m_LableARSID, "ARS ID:"},
        {m_documents.GetAppMailAppConfig(), QDataAppConfig::kAPPUnitID, ui.m_lineEditAPPMAIL_ID,
         ui.m_LableAPPMAILID, "Mail ID:"},
        {m_documents.GetMtsConfig(), QDataMtsConfig::kServerId, ui.m_lineEditMTS_ID,
         ui.m_LableMTSID, "MTS ID:"},
        {m_documents.GetVmsConfig(), QDataVmsConfig::kServerId, ui.m_lineEditVMS_ID,
         ui.m_LableVMSID, "VMS ID:"},
        {m_documents.GetAdsConfig(), QDataAdsConfig::kServerId, ui.m_lineEditADS_ID,
         ui.m_LableADSID, "ADS ID:"},
        {m_documents.GetAppMatrixAppConfig(), QDataAppConfig::kAPPUnitID, ui.m_lineEditAPPMATRIX_ID,
         ui.m_LableAPPMATRIXID, "Matrix ID:"},
        {m_documents.GetAppSmsAppConfig(), QDataAppConfig::kAPPUnitID, ui.m_lineEditAPPSMS_ID,
         ui.m_LableAPPSMSID, "SMS ID:"},
        {m_documents.GetAppSsAppConfig(), QDataAppConfig::kAPPUnitID, ui.m_lineEditAPPSS_ID,
         ui.m_LableAPPSSID, "AppSS ID:"},
        {m_documents.GetAscConfig(), QDataAscConfig::kASCUnitID, ui.m_lineEditASC_ID,
         ui.m_LableASCID, "ASC ID:"},
        {m_documents.GetPtsConfig(), QDataPtsConfig::kServerId, ui.m_lineEditPTS_ID,
         ui.m_LablePTSID, "PTS ID:"},
        {m_documents.GetEasConfig(), QDataEasConfig::kServerId, ui.m_lineEditEAS_ID,
         ui.m_LableEASID, "EAS ID:"},
        {m_documents.GetPCPSConfig(), QDataPCPSConfig::kServerId, ui.m_lineEditPCPS_ID,
         ui.m_LablePCPSID, "PCPS ID:"},
        {m_documents.GetPesConfig(), QDataPesConfig::kPESUnitID, ui.m_lineEditPES_ID,
         ui.m_LablePESID, "PES ID:"},
        {m_documents.GetADPConfig(), QDataADPConfig::kServerId, ui.m_lineEditADP_ID,
         ui.m_LableADPID, "ADP ID:"},
        {m_documents.GetSnapConfig(), QDataSnapConfig::kServerId, ui.m_lineEditSNAP_ID,
         ui.m_LableSNAPID, "SNAP ID:"},
    };
    const std::vector<ControllerId> m_controllers = {
        {QDataMcdConfig::kAlarm, ui.m_lineEditMCD_ID_ALARM, ui.m_LableMCDID_ALARM, "MCD_ALARM ID:"},
        {QDataMcdConfig::kDoor, ui.m_lineEditMCD_ID_DOOR, ui.m_LableMCDID_DOOR, "MCD_DOOR ID:"},
        {QDataMcdConfig::kPower, ui.m_lineEditMCD_ID_POWER, ui.m_LableMCDID_POWER, "MCD_POWER ID:"},
    };
};

void IdPage::prepare() {
    if (m_state.startMode == 0) ui.navigation.at(ui.IDPage)->show();
    styleIntroduction(*ui.m_labelIDIntrodu);
    setTexts({{ui.navigation.at(ui.IDPage), "  &ID Config"},
              {ui.m_groupBoxID, " ID Info"},
              {ui.m_groupBoxIDCMS, "CMS Info"},
              {ui.m_labelIDIntrodu, "Introduction:\nThis page will config ID."},
              {ui.m_LableCMSIP, "IP:"},
              {ui.m_LableCMSPort, "CMS Port:"}});
    setToolTips({{ui.navigation.at(ui.IDPage), "ID Config PushButton"}});
    auto prepareId = [](const auto& id) {
        setTexts({{id.label, id.text}});
        input::limit(id.edit, input::kNumber);
    };
    for (const ModuleId& id : m_modules) prepareId(id);
    for (const ControllerId& id : m_controllers) prepareId(id);

    showText(*ui.m_lineEditCMS_IP, cmsHost());
    // What is saved is the CMS's own port.
    ui.m_lineEditCMS_Port->setText("9000");
    ui.m_lineEditCMS_Port->setEnabled(false);
    m_window.ShowIDRows(false);
}

std::string IdPage::cmsHost() {
    std::string address;
    if (m_window.CheckServerMode() == 0) {
        m_documents.GetDmsConfig()->GetValue(QDataDmsConfig::kBLS, address);
        return HostPart(address);
    }
    m_documents.GetMtsConfig()->GetValue(QDataMtsConfig::kBLS, address);
    return address.empty() ? "127.0.0.1" : HostPart(address);
}

void IdPage::load() {
    for (const ModuleId& id : m_modules) loadEdits(*id.document, {{id.field, id.edit}});
    if (m_documents.GetSnapAppConfig()->CanStore(QDataSnapAppConfig::kAPPUnitID))
        setLocked(false, {ui.m_lineEditSNAP_ID});
    replaceUnsetSnapshotId(*ui.m_lineEditSNAP_ID);
    for (const ControllerId& id : m_controllers) {
        std::string text;
        m_documents.GetMcdConfig()->GetValueAt(QDataMcdConfig::kServerId, text, id.index);
        showText(*id.edit, text);
        setLocked(!m_documents.GetMcdConfig()->CanStoreAt(id.index), {id.edit});
    }
}

void IdPage::save() {
    for (const ModuleId& id : m_modules) saveEdits(*id.document, {{id.field, id.edit}});
    saveEdits(*m_documents.GetSnapAppConfig(),
              {{QDataSnapAppConfig::kAPPUnitID, ui.m_lineEditSNAP_ID}});
    for (const ControllerId& id : m_controllers)
        if (isChanged(id.edit))
            m_documents.GetMcdConfig()->SetValueAt(
                QDataMcdConfig::kServerId, QCommon::QStringToStdString(id.edit->text()), id.index);

    if (!isChanged(ui.m_lineEditCMS_IP)) return;
    const CmsAddress cms(QCommon::QStringToStdString(ui.m_lineEditCMS_IP->text()));
    cms.writeToModules();
    cms.writeToSubModules();
    m_documents.GetAscConfig()->SetValue(QDataAscConfig::kCMS, cms.text());
}

bool IdPage::check() {
    const char* fault =
        findIdFault(ui.m_lineEditCMS_IP->text(),
                    {ui.m_lineEditDMS_ID, ui.m_lineEditMTS_ID, ui.m_lineEditSS_ID,
                     ui.m_lineEditPES_ID, ui.m_lineEditARS_ID, ui.m_lineEditMCD_ID_ALARM,
                     ui.m_lineEditMCD_ID_DOOR, ui.m_lineEditPCPS_ID, ui.m_lineEditSNAP_ID});
    if (fault) showWarning(QMainDialog::tr("Notice"), QMainDialog::tr(fault));
    return !fault;
}

}  // namespace

std::unique_ptr<ServicePage> createIdPage(const PageContext& context) {
    return std::make_unique<IdPage>(context);
}
