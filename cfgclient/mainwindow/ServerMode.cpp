#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/mainwindow/MainDialog.h"
#include "cfgclient/shell/widgets/MessageBox.h"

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
const StartBox kStartBoxes[] = {
    {&Ui_QMainDialog::m_checkBoxDMSStart, 2, true, true},
    {&Ui_QMainDialog::m_checkBoxMTSStart, 3, true, true},
    {&Ui_QMainDialog::m_checkBoxSSStart, 4, true, true},
    {&Ui_QMainDialog::m_checkBoxADStart, 6, false, false},
    {&Ui_QMainDialog::m_checkBoxASCStart, 8, false, false},
    {&Ui_QMainDialog::m_checkBoxPESStart, 9, true, false},
    {&Ui_QMainDialog::m_cb_alarm, 11, true, false},
    {&Ui_QMainDialog::m_cb_door, 12, true, false},
    {&Ui_QMainDialog::m_cb_power, 13, true, false},
    {&Ui_QMainDialog::m_checkBoxAPPMailStart, 14, false, false},
    {&Ui_QMainDialog::m_checkBoxAPPSMSStart, 15, false, false},
    {&Ui_QMainDialog::m_checkBoxAPPSSStart, 16, false, false},
    {&Ui_QMainDialog::m_checkBoxAPPMatrixStart, 17, false, false},
    {&Ui_QMainDialog::m_checkBoxARStart, 18, false, false},
    {&Ui_QMainDialog::m_checkBoxPTSStart, 21, false, true},
    {&Ui_QMainDialog::m_checkBoxEASStart, 22, false, true},
    {&Ui_QMainDialog::m_checkBoxBindToolStart, 24, false, true},
    {&Ui_QMainDialog::m_checkBoxConfigServer, 25, false, true},
    {&Ui_QMainDialog::m_checkBoxPCPSStart, 26, false, true},
    {&Ui_QMainDialog::m_checkBoxSnapStart, 27, false, false},
};

bool isInstalled(int serverType) {
    std::string path;
    CDataCenter::Instance()->GetServerConfig()->GetValue(serverType, path);
    return path.size() > 1;
}

void showNavigation(const Ui_QMainDialog& ui, int mode) {
    for (QWidget* always :
         {ui.m_radioButtonIDConfig, ui.m_radioButtonARSConfig, ui.m_radioButtonDiskConfig})
        always->show();
    for (QWidget* inMainMode :
         {ui.m_radioButtonCMSConfig, ui.m_radioButtonADSConfig, ui.m_radioButtonASCConfig,
          ui.m_radioButtonDBConfig, ui.m_radioButtonWebServiceConfig})
        inMainMode->setVisible(mode == kMain);
    for (QWidget* never :
         {ui.m_radioButtonAPPMail, ui.m_radioButtonAPPSMS, ui.m_radioButtonAPPSSMATRIXConfig,
          ui.m_radioButtonAPPSnapConfig, ui.m_radioButtonPTSConfig, ui.m_radioButtonEMapConfig})
        never->hide();
}

}  // namespace

int QMainDialog::CheckServerMode() {
    bool hasCms = CDataCenter::Instance()->GetServerConfig()->IsCmsInstalled() == 0;
    return hasCms && m_bMainMode ? kMain : kSub;
}

void QMainDialog::ShowServerMode(int mode) {
    if (mode != kMain && mode != kSub) return;
    showNavigation(ui, mode);
    ui.m_radioButtonEMapConfig->setVisible(mode == kMain);
    ui.pushButton_ModeChange->setText(mode == kMain ? tr("To Sub Mode") : tr("To Main Mode"));
    for (const StartBox& start : kStartBoxes)
        if (mode == kMain || start.shownInSub)
            (ui.*start.box)->setChecked(isInstalled(start.serverType));
}

void QMainDialog::SwitchServerMode(int mode) {
    if (mode != kMain && mode != kSub) return;
    showNavigation(ui, mode);
    ui.pushButton_ModeChange->setText(mode == kMain ? tr("To Sub Mode") : tr("To Main Mode"));
    for (const StartBox& start : kStartBoxes)
        if (mode == kMain || start.switchedOnInSub) (ui.*start.box)->setChecked(true);
    showPage(ui.DMSPage);
    ui.m_radioButtonDMSConfig->setChecked(true);
}

void QMainDialog::UpdateCmsAddress() {
    std::string address;
    if (ui.m_radioButtonWebServiceConfig->isVisible()) {
        CDataCenter::Instance()->GetDmsConfig()->GetValue(4, address);
        address = GetIpFromAddress(address);
    } else if (m_nStartPageMode == kMain) {
        address = "127.0.0.1";
    } else {
        CDataCenter::Instance()->GetMtsConfig()->GetValue(2, address);
        m_strCmsIp = address = GetIpFromAddress(address);
    }
    ui.m_lineEditCMS_IP->setText(QCommon::StdStringToQString(address));
}

void QMainDialog::ON_PushButton_ModeChange_Clicked() {
    if (!m_bMainMode) return showWarning(tr("Notice"), tr("SetupMode is SubMode,can't change!"));
    if (m_nPageMode == kMain || m_nPageMode == kSub) m_nPageMode = kSub - m_nPageMode;
    SwitchServerMode(m_nPageMode);
    UpdateCmsAddress();
}
