#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/mainwindow/MainDialog.h"
#include "cfgclient/wizard/ConfigWizardDialog.h"
#include "cfgclient/wizard/VotaDialog.h"
#include "cfgclient/wizard/disk/DiskConfigDialog.h"

// The dialogs that the window shares with the setup wizard: the wizard itself, a disk page of
// the window's own, and the recognition server's.

void QMainDialog::createWizardDialogs() {
    m_pDiskConfigDialog = new QDiskConfigDialog;
    m_pDiskConfigDialog->setParent(this);
    for (const char* part : {"m_titleGroupBoxDisk", "line"})
        m_pDiskConfigDialog->findChild<QWidget*>(part)->hide();
    m_pDiskConfigDialog->setGeometry(155, 180, 580, 480);
    m_pDiskConfigDialog->setAutoFillBackground(true);  // it lies over another page
    m_pDiskConfigDialog->hide();
    m_pVotaWizardDlg = new QConfigWizardVotaDlg(this);
}

void QMainDialog::connectVotaDialog() {
    std::string address;
    auto& login = *zunp_client::CDataCenter::Instance()->GetLogin();
    login.GetValue(login.kServerIP, address);
    m_pVotaWizardDlg->SetIp(address);
    m_pVotaWizardDlg->LoadConfig();
    // The pages are shown anew with the address that the dialog sets then.
    connect(m_pVotaWizardDlg, &QDialog::accepted, this, &QMainDialog::savePages);
    connect(m_pVotaWizardDlg, &QConfigWizardVotaDlg::sgnUpdateIp, this,
            &QMainDialog::OnsgnUpdateInfo);
}

void QMainDialog::ON_PushButton_VOTA_Wizard() {
    m_pVotaWizardDlg->LoadConfig();
    m_pVotaWizardDlg->show();
}

void QMainDialog::ON_PushButton_Wizard_Clicked() {
    ShowConfigWizard();
    m_nLastPageIndex = ui.stackedWidget->currentIndex();
}

// The wizard stands inside this window, in front of the pages.
void QMainDialog::ShowConfigWizard() {
    savePages();  // which are shown anew behind it
    delete m_pWizardDialog;
    m_pWizardDialog = new QConfigWizardDialog(this);
    m_pWizardDialog->ConnectMainWindow();
    m_pWizardDialog->show();
    m_pWizardDialog->raise();
    m_pWizardDialog->move((width() - m_pWizardDialog->width()) / 2,
                          (height() - m_pWizardDialog->height()) / 2);
}

void QMainDialog::closeFormatDialogs() {
    if (m_pWizardDialog) m_pWizardDialog->CloseFormatDialog();
    m_pDiskConfigDialog->CloseFormatDialog();
}

bool QMainDialog::CheckVirtualDisks() {
    return m_pDiskConfigDialog->CheckVirtualDisks();
}
