#include "cfgclient/wizard/ConfigWizardDialog.h"

#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/backend/operations/FileCatalogue.h"
#include "cfgclient/shell/Common.h"
#include "cfgclient/shell/WaitDialog.h"
#include "cfgclient/shell/widgets/MessageBox.h"
#include "cfgclient/wizard/DataBaseConfigDialog.h"
#include "cfgclient/wizard/FTPConfigDialog.h"
#include "cfgclient/wizard/IntroductionDialog.h"
#include "cfgclient/wizard/IpAddrConfigDialog.h"
#include "cfgclient/wizard/ModeConfigDialog.h"
#include "cfgclient/wizard/disk/DiskConfigDialog.h"
#include "cfgclient/wizard/settings/CmsAddress.h"
#include "cfgclient/wizard/settings/ModuleSet.h"

using zunp_client::CDataCenter;

namespace {

// In the order in which they are added.
enum Page { kIntroduction, kMode, kAddresses, kDisk, kFtp, kDatabase };

}  // namespace

QConfigWizardDialog::QConfigWizardDialog(QWidget* parent) : QWizard(parent) {
    setObjectName("QConfigWizardDialog");
    resize(487, 520);
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
    setMinimumSize(487, 500);
    setWindowTitle(tr("QConfigWizardDialog"));
    setWindowFlags(Qt::FramelessWindowHint);
    setWizardStyle(ModernStyle);

    m_introductionPage = std::make_unique<QIntroductionDialog>();
    m_modePage = std::make_unique<QModeConfigDialog>(this);
    m_addressPage = std::make_unique<QIpAddrConfigDialog>();
    m_diskPage = std::make_unique<QDiskConfigDialog>();
    m_databasePage = std::make_unique<QDataBaseConfigDialog>();
    m_ftpPage = std::make_unique<QFTPConfigDialog>();
    for (QWizardPage* page : std::initializer_list<QWizardPage*>{
             m_introductionPage.get(), m_modePage.get(), m_addressPage.get(), m_diskPage.get(),
             m_ftpPage.get()})
        addPage(page);
    m_modePage->SetWizard(this);
    SetDatabasePageShown(isMainServer());

    applyStyleSheet(*this, "skin/theme/configwizard.qss");
    setButtonText(BackButton, tr("Back"));
    setButtonText(NextButton, tr("Next"));
    setButtonText(CancelButton, tr("Cancel"));
    setButtonText(FinishButton, tr("Finish"));
}

QConfigWizardDialog::~QConfigWizardDialog() = default;

void QConfigWizardDialog::ConnectMainWindow() {
    if (parentWidget())
        connect(this, SIGNAL(toUpdateMainWindow()), parentWidget(), SLOT(OnUpdateMainWindow()));
}

int QConfigWizardDialog::CloseFormatDialog() {
    m_diskPage->CloseFormatDialog();
    return 0;
}

void QConfigWizardDialog::SetDatabasePageShown(bool show) {
    if (show == (page(kDatabase) != nullptr)) return;
    if (show)
        addPage(m_databasePage.get());
    else
        removePage(kDatabase);
}

bool QConfigWizardDialog::validateCurrentPage() {
    const bool mainServer = m_modePage->UpdateMainFlag();
    switch (currentId()) {
        case kMode:
            if (!mainServer && !m_modePage->CheckInput()) return false;
            m_addressPage->SetPortRowsVisible(mainServer);
            return true;
        case kAddresses:
            if (!m_addressPage->ValidateConfig()) return false;
            m_databasePage->SetServerIp(m_addressPage->ServerIp1());
            return true;
        case kDisk:
            return m_diskPage->CheckVirtualDisks();
        case kDatabase:
            if (!mainServer || m_databasePage->IsServerPortValid()) return true;
            showWarning(tr("CfgdeskTool"), tr("DB Server port must between 1024 and 65535!"));
            return false;
        default:
            return true;
    }
}

void QConfigWizardDialog::accept() {
    // The base class looks at the last page only when all has been sent.
    if (!validateCurrentPage()) return;
    m_introductionPage->SaveConfig();
    m_modePage->SaveConfig();
    m_addressPage->SaveConfig();
    m_diskPage->SaveConfig();
    ApplyCmsAddress();
    m_ftpPage->SavePage();
    // The mode page has just installed the CMS, or taken it away.
    if (isMainServer()) m_databasePage->ApplyDatabasePage();
    if (!opt_net::SaveAllDocuments())
        return showWarning(
            QWaitDialog::tr("Notice"),
            QWaitDialog::tr("Save config error,please check the net or config files"), "Yes");

    QWaitDialog progress;
    progress.StartSaveConfig();
    if (progress.exec() != Accepted) return;
    QWizard::accept();
    emit toUpdateMainWindow();
}

// All modules reach the CMS under one address, on this server or the one that was entered.
void QConfigWizardDialog::ApplyCmsAddress() {
    const QString host =
        m_modePage->UpdateMainFlag() ? m_addressPage->ServerIp1() : m_modePage->CmsIp();
    const CmsAddress cms(QCommon::QStringToStdString(host));
    cms.writeToModules();
    cms.writeToMainModules();
}
