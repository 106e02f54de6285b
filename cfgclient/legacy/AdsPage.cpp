#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/legacy/ModulePage.h"
#include "cfgclient/legacy/Pages.h"
#include "cfgclient/mainwindow/MainDialog.h"
#include "cfgclient/mainwindow/PageTools.h"

using namespace zunp_client;

namespace {

ModuleParts adsParts(const Ui_QMainDialog& ui) {
    QDataAdsConfig& ads = *CDataCenter::Instance()->GetAdsConfig();
    return {.introduction = ui.m_labelADSIntrodu,
            .id = {ads, ads.kServerId, ui.m_lineEditADSID},
            .document = ads,
            .edits = {{ads.kDispatchQueuesize, ui.m_lineEditADSQuenSize}},
            .addresses = {{ads.kTcpADSAddr, ui.m_lineEditADSAddr1, ui.m_lineEditADSPort1},
                          {ads.kTcpADSAddr1, ui.m_lineEditADSAddr2, ui.m_lineEditADSPort2},
                          {ads.kTcpADSAddr2, ui.m_lineEditADSAddr3, ui.m_lineEditADSPort3},
                          {ads.kTcpADSAddr3, ui.m_lineEditADSAddr4, ui.m_lineEditADSPort4}},
            .start = ui.m_checkBoxADStart,
            .serverType = QDataServerConfig::kAds};
}

class AdsPage : public ModulePage {
  public:
    explicit AdsPage(const PageContext& context) : ModulePage(context, adsParts(context.ui)) {}

    void prepare() override {
        ModulePage::prepare();
        lockAddresses();
        input::limit(ui.m_lineEditADSQuenSize, input::kNumber);
        setToolTips({{ui.m_checkBoxADStart, "Do you want to Start ADS ?"}});
    }
    void save() override {
        ModulePage::save();
        if (auto login = changedDatabase(ui))
            login->write(*CDataCenter::Instance()->GetAdsConfig(), QDataAdsConfig::kDatabaseType);
    }
};

}  // namespace

std::unique_ptr<ServicePage> createAdsPage(const PageContext& context) {
    return std::make_unique<AdsPage>(context);
}
