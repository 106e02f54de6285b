#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/legacy/ModulePage.h"
#include "cfgclient/legacy/Pages.h"
#include "cfgclient/mainwindow/MainDialog.h"
#include "cfgclient/mainwindow/PageTools.h"

using namespace zunp_client;

namespace {

ModuleParts dmsParts(const Ui_QMainDialog& ui) {
    QDataDmsConfig& dms = *CDataCenter::Instance()->GetDmsConfig();
    return {.introduction = ui.m_labelDMSIntrodu,
            .id = {dms, dms.kServerId, ui.m_lineEditDMSID},
            .document = dms,
            .edits = {{dms.kIVSPicStoragePath, ui.m_lineEditPath}},
            .addresses = {{dms.kTcpDmzAddr1, ui.m_lineEditDMSAddr1, ui.m_lineEditDMSPort1},
                          {dms.kTcpDmzAddr2, ui.m_lineEditDMSAddr2, ui.m_lineEditDMSPort2},
                          {dms.kTcpDmzAddr3, ui.m_lineEditDMSAddr3, ui.m_lineEditDMSPort3},
                          {dms.kTcpDmzAddr4, ui.m_lineEditDMSAddr4, ui.m_lineEditDMSPort4}},
            .bareAddresses = AddressRows::Bare::InBothEdits,
            .start = ui.m_checkBoxDMSStart,
            .serverType = QDataServerConfig::kDms};
}

class DmsPage : public ModulePage {
  public:
    explicit DmsPage(const PageContext& context) : ModulePage(context, dmsParts(context.ui)) {}

    void prepare() override {
        ModulePage::prepare();
        lockAddresses();
        ui.m_groupBoxIVS->hide();
        ui.m_checkBoxIVSEnable->setEnabled(true);
        setToolTips({{ui.m_checkBoxDMSStart, "Start or Stop this module"},
                     {ui.m_checkBoxIVSEnable, "Enable Or Disable IVS Picture Storage"},
                     {ui.m_lineEditDMSPort2, "Please Input the port Num"},
                     {ui.m_lineEditDMSPort3, "Please Input the port Num"},
                     {ui.m_lineEditDMSPort4, "Please Input the port Num"}});
    }

    void load() override {
        ModulePage::load();
        const std::string pictures = readField(m_dms, m_dms.kIVSEnable, {ui.m_checkBoxIVSEnable});
        showChecked(*ui.m_checkBoxIVSEnable, QMainDialog::IsEnableText(pictures));
    }

    void save() override {
        ModulePage::save();
        if (isChanged(ui.m_checkBoxIVSEnable))
            m_dms.SetValue(m_dms.kIVSEnable,
                           QMainDialog::EnableText(ui.m_checkBoxIVSEnable->isChecked()));
        if (isAnyChanged({ui.m_lineEditDMSPort2, ui.m_lineEditDMSPort3, ui.m_lineEditDMSPort4}))
            listenEverywhere();
    }

  private:
    // At its port, on every address of the server. An address without a port stays.
    void listenEverywhere() {
        std::string address;
        m_dms.GetValue(m_dms.kTcpListenInfo, address);
        if (address.empty() || address.find(':') != address.npos)
            m_dms.SetValue(m_dms.kTcpListenInfo,
                           "0.0.0.0:" + QMainDialog::GetPortFromAddress(address));
    }

    QDataDmsConfig& m_dms = *CDataCenter::Instance()->GetDmsConfig();
};

}  // namespace

std::unique_ptr<ServicePage> createDmsPage(const PageContext& context) {
    return std::make_unique<DmsPage>(context);
}
