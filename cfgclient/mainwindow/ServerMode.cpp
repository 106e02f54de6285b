#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/mainwindow/MainDialog.h"
#include "cfgclient/shell/FieldEdits.h"
#include "cfgclient/shell/widgets/MessageBox.h"
#include "cfgclient/wizard/settings/ModuleSet.h"

using zunp_client::CDataCenter;

namespace {

constexpr int kMain = 0;
constexpr int kSub = 1;

// The switch that says whether a module is started. In main mode every one shows whether its
// program is installed, and is on after the user has switched to that mode; in sub mode only
// those marked here.
struct StartBox {
    QCheckBox* Ui_QMainDialog::*box;
    int serverType;
    bool shownInSub;
    bool switchedOnInSub;
};
using Server = zunp_client::QDataServerConfig;
const StartBox kStartBoxes[] = {
    {&Ui_QMainDialog::m_checkBoxDMSStart, Server::kDms, true, true},
    {&Ui_QMainDialog::m_checkBoxMTSStart, Server::kMts, true, true},
    {&Ui_QMainDialog::m_checkBoxSSStart, Server::kSs, true, true},
    {&Ui_QMainDialog::m_checkBoxADStart, Server::kAds, false, false},
    {&Ui_QMainDialog::m_checkBoxASCStart, Server::kAsc, false, false},
    {&Ui_QMainDialog::m_checkBoxPESStart, Server::kPes, true, false},
    {&Ui_QMainDialog::m_cb_alarm, Server::kMcdAlarm, true, false},
    {&Ui_QMainDialog::m_cb_door, Server::kMcdDoor, true, false},
    {&Ui_QMainDialog::m_cb_power, Server::kMcdPower, true, false},
    {&Ui_QMainDialog::m_checkBoxAPPMailStart, Server::kAppMail, false, false},
    {&Ui_QMainDialog::m_checkBoxAPPSMSStart, Server::kAppSms, false, false},
    {&Ui_QMainDialog::m_checkBoxAPPSSStart, Server::kAppSs, false, false},
    {&Ui_QMainDialog::m_checkBoxAPPMatrixStart, Server::kAppMatrix, false, false},
    {&Ui_QMainDialog::m_checkBoxARStart, Server::kArs, false, false},
    {&Ui_QMainDialog::m_checkBoxPTSStart, Server::kPts, false, true},
    {&Ui_QMainDialog::m_checkBoxEASStart, Server::kEas, false, true},
    {&Ui_QMainDialog::m_checkBoxBindToolStart, Server::kBindTool, false, true},
    {&Ui_QMainDialog::m_checkBoxConfigServer, Server::kCfgdeskServer, false, true},
    {&Ui_QMainDialog::m_checkBoxPCPSStart, Server::kPcps, false, true},
    {&Ui_QMainDialog::m_checkBoxSnapStart, Server::kAppSnap, false, false},
};

void showNavigation(const Ui_QMainDialog& ui, int mode) {
    auto show = [&](std::initializer_list<QWidget*> pages, bool visible) {
        for (QWidget* page : pages) ui.navigation.at(page)->setVisible(visible);
    };
    show({ui.IDPage, ui.ARSPage, ui.DiskPage}, true);
    show({ui.CMSPage, ui.ADSPage, ui.ASCPage, ui.DataBasePage, ui.WebPage}, mode == kMain);
    show({ui.APPMailPage, ui.APPSMSPage, ui.APPSS_APPMartrix, ui.SNAPPage, ui.PTSPage, ui.EMapPage},
         false);
}

}  // namespace

int QMainDialog::CheckServerMode() {
    bool hasCms = CDataCenter::Instance()->GetServerConfig()->IsCmsInstalled() == 0;
    return hasCms && m_state.isMainServer ? kMain : kSub;
}

void QMainDialog::ShowServerMode(int mode) {
    if (mode != kMain && mode != kSub) return;
    showNavigation(ui, mode);
    ui.navigation.at(ui.EMapPage)->setVisible(mode == kMain);
    ui.pushButton_ModeChange->setText(mode == kMain ? tr("To Sub Mode") : tr("To Main Mode"));
    for (const StartBox& start : kStartBoxes)
        if (mode == kMain || start.shownInSub)
            showChecked(*(ui.*start.box), IsModuleStarted(start.serverType));
}

void QMainDialog::SwitchServerMode(int mode) {
    if (mode != kMain && mode != kSub) return;
    showNavigation(ui, mode);
    ui.pushButton_ModeChange->setText(mode == kMain ? tr("To Sub Mode") : tr("To Main Mode"));
    for (const StartBox& start : kStartBoxes)
        if (mode == kMain || start.switchedOnInSub) (ui.*start.box)->setChecked(true);
    showPage(ui.DMSPage);
    ui.navigation.at(ui.DMSPage)->setChecked(true);
}

void QMainDialog::TogglePageMode() {
    m_state.shownMode = m_state.shownMode == kMain ? kSub : kMain;
}

void QMainDialog::ApplyPageMode() {
    ApplyModuleSet(m_state.shownMode == kMain);
}

void QMainDialog::UpdateCmsAddress() {
    std::string address;
    if (ui.navigation.at(ui.WebPage)->isVisible()) {
        CDataCenter::Instance()->GetDmsConfig()->GetValue(zunp_client::QDataDmsConfig::kBLS,
                                                          address);
        address = GetIpFromAddress(address);
    } else if (m_state.startMode == kMain) {
        address = "127.0.0.1";
    } else {
        CDataCenter::Instance()->GetMtsConfig()->GetValue(zunp_client::QDataMtsConfig::kBLS,
                                                          address);
        address = GetIpFromAddress(address);
    }
    // Not as a loaded text: the modules follow it at the next save.
    ui.m_lineEditCMS_IP->setText(QCommon::StdStringToQString(address));
}

void QMainDialog::ON_PushButton_ModeChange_Clicked() {
    if (!m_state.isMainServer)
        return showWarning(tr("Notice"), tr("SetupMode is SubMode,can't change!"));
    TogglePageMode();
    SwitchServerMode(m_state.shownMode);
    UpdateCmsAddress();
}
