#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/mainwindow/MainDialog.h"
#include "cfgclient/wizard/VotaDialog.h"

// All that this window does with the dialogs of cfgclient/wizard. The setup wizard and its disk
// page don't exist yet: their pointers stay null, and what concerns them does nothing.

void QMainDialog::createWizardDialogs() {
    m_pVotaWizardDlg = new QConfigWizardVotaDlg(this);
}

void QMainDialog::deleteWizardDialogs() {
    delete m_pVotaWizardDlg;
}

void QMainDialog::connectVotaDialog() {
    std::string address;
    zunp_client::CDataCenter::Instance()->GetLogin()->GetValue(3, address);
    m_pVotaWizardDlg->SetIp(address);
    m_pVotaWizardDlg->LoadConfig();
    connect(m_pVotaWizardDlg, &QConfigWizardVotaDlg::sgnUpdateIp, this,
            &QMainDialog::OnsgnUpdateInfo);
}

void QMainDialog::ON_PushButton_VOTA_Wizard() {
    m_pVotaWizardDlg->LoadConfig();
    m_pVotaWizardDlg->show();
}

void QMainDialog::saveWebServerFiles() {
    m_pVotaWizardDlg->SaveTomcatConfig();
}

void QMainDialog::ON_PushButton_Wizard_Clicked() {
    ShowConfigWizard();
    m_nLastPageIndex = ui.stackedWidget->currentIndex();
}

void QMainDialog::ShowConfigWizard() {}
void QMainDialog::showDiskPage(bool) {}
void QMainDialog::reloadDiskPage() {}
void QMainDialog::saveDiskPage() {}
void QMainDialog::closeFormatDialogs() {}
