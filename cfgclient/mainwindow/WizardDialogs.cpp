#include "cfgclient/mainwindow/MainDialog.h"

// All that this window does with the setup wizard's dialogs. They don't exist yet: the pointers
// stay null, and these operations do nothing.

void QMainDialog::createWizardDialogs() {}
void QMainDialog::deleteWizardDialogs() {}
void QMainDialog::connectVotaDialog() {}
void QMainDialog::ShowConfigWizard() {}
void QMainDialog::showDiskPage(bool) {}
void QMainDialog::reloadDiskPage() {}
void QMainDialog::saveDiskPage() {}
void QMainDialog::saveWebServerFiles() {}
void QMainDialog::closeFormatDialogs() {}
void QMainDialog::ON_PushButton_VOTA_Wizard() {}

void QMainDialog::ON_PushButton_Wizard_Clicked() {
    ShowConfigWizard();
    m_nLastPageIndex = ui.stackedWidget->currentIndex();
}
