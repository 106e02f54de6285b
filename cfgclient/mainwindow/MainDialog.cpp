#include "cfgclient/mainwindow/MainDialog.h"

#include <QPointer>

#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/mainwindow/PicPathAddDialog.h"
#include "cfgclient/shell/WaitDialog.h"
#include "cfgclient/shell/widgets/MessageBox.h"
#include "cfgclient/wizard/ConfigWizardDialog.h"
#include "cfgclient/wizard/VotaDialog.h"
#include "cfgclient/wizard/disk/DiskConfigDialog.h"

using zunp_client::CDataCenter;

QMainDialog::QMainDialog(QWidget* parent, Qt::WindowFlags flags) : Draggable(parent, flags) {
    // Before there are widgets: each of them would be prepared anew for a window of another kind.
    setWindowFlags(Qt::FramelessWindowHint);
    ui.setupUi(this);
    applyStyleSheet(*this, "skin/theme/style.qss");
    AddPages(livePages());
    m_state.isMainServer = QCommon::IsMainMode();
    createWizardDialogs();
    OnUpdateMainWindow();
    ui.m_radioButtonSGSConfig->setChecked(true);
    InitNTPPage();
    InitConnect();
    connectVotaDialog();
    zunp_client::QDataLogin* login = CDataCenter::Instance()->GetLogin();
    if (login->IsFirstLogin()) login->SetFirstLogin(false);
    ui.m_titleGroupBox->installEventFilter(this);
    HideServiceNavigation(true);
}

QMainDialog::~QMainDialog() {
    delete m_pWizardDialog;
    delete m_pPicPathAddDialog;
    delete m_pDiskConfigDialog;
    delete m_pWaitDialog;
    delete m_pVotaWizardDlg;
}

void QMainDialog::AddPages(PageTable pages) {
    for (const PageEntry& entry : pages) m_pages[entry.id] = entry.create({*this, ui, m_state});
}

void QMainDialog::InitConnect() {
    const std::pair<QAbstractButton*, void (QMainDialog::*)()> buttons[] = {
        {ui.m_radioButtonCMSConfig, &QMainDialog::ON_ClickRadio_CMSConfig_Clicked},
        {ui.m_radioButtonDMSConfig, &QMainDialog::ON_ClickRadio_DMSConfig_Clicked},
        {ui.m_radioButtonMTSConfig, &QMainDialog::ON_ClickRadio_MTSConfig_Clicked},
        {ui.m_radioButtonSSConfig, &QMainDialog::ON_ClickRadio_SSConfig_Clicked},
        {ui.m_radioButtonARSConfig, &QMainDialog::ON_ClickRadio_ARSConfig_Clicked},
        {ui.m_radioButtonADSConfig, &QMainDialog::ON_ClickRadio_ADSConfig_Clicked},
        {ui.m_radioButtonASCConfig, &QMainDialog::ON_ClickRadio_ASCConfig_Clicked},
        {ui.m_radioButtonPESConfig, &QMainDialog::ON_ClickRadio_PESConfig_Clicked},
        {ui.m_radioButtonMCDConfig, &QMainDialog::ON_ClickRadio_MCDConfig_Clicked},
        {ui.m_radioButtonAPPMail, &QMainDialog::ON_ClickRadio_APPMailConfig_Clicked},
        {ui.m_radioButtonAPPSMS, &QMainDialog::ON_ClickRadio_APPSMSConfig_Clicked},
        {ui.m_radioButtonAPPSSMATRIXConfig, &QMainDialog::ON_ClickRadio_APPSSMATRIXConfig_Clicked},
        {ui.m_radioButtonAPPSnapConfig, &QMainDialog::ON_ClickRadio_APPSnapConfig_Clicked},
        {ui.m_radioButtonIDConfig, &QMainDialog::ON_ClickRadio_IDConfig_Clicked},
        {ui.m_radioButtonDiskConfig, &QMainDialog::ON_ClickRadio_DiskConfig_Clicked},
        {ui.m_radioButtonPCPSConfig, &QMainDialog::ON_ClickRadio_PCPSConfig_Clicked},
        {ui.m_radioButtonDBConfig, &QMainDialog::ON_ClickRadio_DataBaseConfig_Clicked},
        {ui.m_radioButtonPTSConfig, &QMainDialog::ON_ClickRadio_PTSConfig_Clicked},
        {ui.m_radioButtonWebServiceConfig, &QMainDialog::ON_ClickRadio_WebServiceConfig_Clicked},
        {ui.m_radioButtonEMapConfig, &QMainDialog::ON_ClickRadio_EMapConfig_Clicked},
        {ui.m_radioButtonNTPConfig, &QMainDialog::ON_ClickRadio_NTPConfig_Clicked},
        {ui.m_radioButtonFTPConfig, &QMainDialog::ON_ClickRadio_FTPConfig_Clicked},
        {ui.m_radioButtonSGSConfig, &QMainDialog::ON_ClickRadio_SGSConfig_Clicked},
        {ui.m_radioButtonQrtDMSConfig, &QMainDialog::ON_ClickRadio_QrtDMSConfig_Clicked},
        {ui.m_radioButtonQrtFTSConfig, &QMainDialog::ON_ClickRadio_QrtFTSConfig_Clicked},
        {ui.m_radioButtonQrtWebConfig, &QMainDialog::ON_ClickRadio_QrtWebConfig_Clicked},
        {ui.pushButton_ModeChange, &QMainDialog::ON_PushButton_ModeChange_Clicked},
        {ui.pushButton_Wizard, &QMainDialog::ON_PushButton_Wizard_Clicked},
        {ui.m_pushButtonWizardDes, &QMainDialog::ON_PushButton_Wizard_Clicked},
        {ui.m_pushButtonCancel, &QMainDialog::ON_PushButton_Canel_Clicked},
        {ui.m_pushButtonSave, &QMainDialog::ON_PushButtonSave_Clicked},
        {ui.m_pushButtonPicPathAdd, &QMainDialog::ON_PushButton_PTS_StoragePath_Add_Clicked},
        {ui.m_pushButtonPicPathDel, &QMainDialog::ON_PushButton_PTS_StoragePath_Del_Clicked},
        {ui.m_pushButtonTo, &QMainDialog::On_BtnTo_Clicked},
        {ui.m_pushButtonBack, &QMainDialog::On_BtnBack_Clicked},
        {ui.m_rdDisable, &QMainDialog::ON_RadioButtonDisable_Clicked},
        {ui.m_rdNTPServer, &QMainDialog::ON_RadioButtonNTPServer_Clicked},
        {ui.m_rdNTPClient, &QMainDialog::ON_RadioButtonNTPClient_Clicked},
        {ui.m_pushButtonMin, &QMainDialog::ON_PushButtonMin_Clicked},
        {ui.m_pushButtonClose, &QMainDialog::ON_PushButtonClose_Clicked},
        {ui.m_btnQrtGetDir, &QMainDialog::ON_PushButton_FTS_GetDir},
        {ui.m_btnSGSGetDir, &QMainDialog::ON_PushButton_FTS_GetDir},
        {ui.m_btnVotaWizard, &QMainDialog::ON_PushButton_VOTA_Wizard},
    };
    for (auto [button, slot] : buttons) connect(button, &QAbstractButton::clicked, this, slot);
    connect(ui.m_comboBoxGisMode, &QComboBox::currentIndexChanged, this,
            &QMainDialog::ON_ComboBox_EmapMode_SelChanged);
    connect(ui.m_comboBoxGisEngine, &QComboBox::currentIndexChanged, this,
            &QMainDialog::ON_ComboBox_EmapEngine_SelChanged);
}

void QMainDialog::OnUpdateMainWindow() {
    m_state.startMode = m_state.shownMode = CheckServerMode();
    InitButtonStyle();
    zunp_client::QDataUi& profile = *CDataCenter::Instance()->GetUi();
    const std::pair<int, PageId> pages[] = {{profile.kSgs, PageId::Sgs},
                                            {profile.kQrtDms, PageId::QrtDms},
                                            {profile.kQrtWeb, PageId::QrtWeb},
                                            {profile.kQrtFts, PageId::QrtFts}};
    for (auto [id, shown] : pages) {
        zunp_client::UiItem item;
        profile.GetItem(id, item);
        if (item.SHOW) page(shown).init();
    }
    m_pDiskConfigDialog->LoadDiskConfig();
    ui.m_radioButtonAPPSnapConfig->hide();
    ShowServerMode(m_state.shownMode);
    if (m_nLastPageIndex != -1) ui.stackedWidget->setCurrentIndex(m_nLastPageIndex);
}

void QMainDialog::InitButtonStyle() {
    QFont underlined("宋体", 10);
    underlined.setUnderline(true);
    for (QPushButton* link : {ui.pushButton_ModeChange, ui.m_pushButtonWizardDes}) {
        link->setFont(underlined);
        link->setStyleSheet(
            "QPushButton{color:blue;border-width: 0px;border-radius: 0px;border-style: none}");
        link->setAutoFillBackground(true);
    }
    ui.pushButton_ModeChange->setFlat(true);
    ui.stackedWidget->setCurrentWidget(ui.SgsPage);
    ui.m_pushButtonSave->setToolTip(tr("Save all the configuration"));
    ui.m_pushButtonCancel->setToolTip(tr("Exit configuration tool"));
    ui.m_pushButtonSave->setDefault(true);
}

void QMainDialog::HideServiceNavigation(bool hide) {
    for (QWidget* widget : std::initializer_list<QWidget*>{
             ui.m_radioButtonMTSConfig,  ui.m_radioButtonCMSConfig,
             ui.m_radioButtonSSConfig,   ui.m_radioButtonARSConfig,
             ui.m_radioButtonADSConfig,  ui.m_radioButtonASCConfig,
             ui.m_radioButtonPESConfig,  ui.m_radioButtonMCDConfig,
             ui.m_radioButtonPCPSConfig, ui.m_radioButtonWebServiceConfig,
             ui.m_radioButtonEMapConfig, ui.m_radioButtonIDConfig,
             ui.m_radioButtonDBConfig,   ui.m_radioButtonDiskConfig,
             ui.m_radioButtonNTPConfig,  ui.m_radioButtonFTPConfig,
             ui.m_radioButtonDMSConfig,  ui.m_pushButtonWizardDes,
             ui.pushButton_Wizard,       ui.pushButton_ModeChange})
        widget->setVisible(!hide);
}

void QMainDialog::showPage(QWidget* page) {
    ui.stackedWidget->setCurrentWidget(page);
    m_pDiskConfigDialog->setVisible(page == ui.DiskPage);
}

// The title strip moves the window as the system's frame would.
bool QMainDialog::eventFilter(QObject* obj, QEvent* ev) {
    if (obj != ui.m_titleGroupBox) return false;
    switch (ev->type()) {
        case QEvent::MouseButtonPress:
            mousePressEvent(static_cast<QMouseEvent*>(ev));
            return true;
        case QEvent::MouseMove:
            mouseMoveEvent(static_cast<QMouseEvent*>(ev));
            return true;
        case QEvent::MouseButtonRelease:
            mouseReleaseEvent(static_cast<QMouseEvent*>(ev));
            return true;
        default:
            return false;
    }
}

void QMainDialog::ON_PushButton_Canel_Clicked() {
    if (askQuestion(tr("Cfgdesk Tool"), tr("Do you want to exit ?"))) close();
}

void QMainDialog::OnNotifyErr() {
    delete m_pWaitDialog;
    m_pWaitDialog = nullptr;
    showWarning(tr("Cfgdesk Tool"), tr("PLX net cut down"));
    closeFormatDialogs();
    close();
}

int QMainDialog::FormatDiskWithProgress(std::string disk) {
    delete m_pWaitDialog;
    // A lost connection deletes it while it runs.
    QPointer<QWaitDialog> progress = m_pWaitDialog = new QWaitDialog(this);
    progress->SetFormatDisk(disk);
    progress->StartFormatDisk();
    int result = progress->exec();
    if (!progress || result == QDialog::Rejected) return -1;
    return result == QDialog::Accepted ? 1 : 0;
}
