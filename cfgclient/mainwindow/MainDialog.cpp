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
    ui.navigation.at(ui.SgsPage)->setChecked(true);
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
    for (auto [page, button] : ui.navigation)
        connect(button, &QAbstractButton::clicked, this, [this, page] { showPage(page); });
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
    ui.navigation.at(ui.SNAPPage)->hide();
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
    for (QWidget* page : {ui.MTSPage, ui.CMSPage, ui.SSPage, ui.ARSPage, ui.ADSPage, ui.ASCPage,
                          ui.PESPage, ui.MCD, ui.PCPS, ui.WebPage, ui.EMapPage, ui.IDPage,
                          ui.DataBasePage, ui.DiskPage, ui.NtpPage, ui.FtpPage, ui.DMSPage})
        ui.navigation.at(page)->setVisible(!hide);
    for (QWidget* button :
         {ui.m_pushButtonWizardDes, ui.pushButton_Wizard, ui.pushButton_ModeChange})
        button->setVisible(!hide);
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
