#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/backend/operations/FileCatalogue.h"
#include "cfgclient/mainwindow/MainDialog.h"
#include "cfgclient/shell/FieldEdits.h"
#include "cfgclient/shell/StartScript.h"
#include "cfgclient/shell/SystemUtil.h"
#include "cfgclient/shell/WaitDialog.h"
#include "cfgclient/shell/widgets/MessageBox.h"
#include "cfgclient/wizard/VotaDialog.h"
#include "cfgclient/wizard/disk/DiskConfigDialog.h"

using zunp_client::CDataCenter;

void QMainDialog::ON_PushButtonSave_Clicked() {
    BuildStartupScript();
    savePages();

    CDataCenter* documents = CDataCenter::Instance();
    auto warn = [](const QString& text) { showWarning(tr("Notice"), text, "Yes"); };
    // Of the server's own folders this computer may know nothing.
    if (isEdited(*ui.m_editSGSLocalPath) && !documents->GetSGSConfig()->IsRootPathExist())
        return warn(tr("SGSConfig:local.root.path does not exist!"));
    if (isEdited(*ui.m_editQrtFtsLocalPath) && !documents->GetQrtFtsConfig()->IsRootPathExist())
        return warn(tr("FTSConfig:local.root.path does not exist!"));
    if (!opt_net::SaveAllDocuments())
        return warn(QWaitDialog::tr("Save config error,please check the net or config files"));
    m_pVotaWizardDlg->SaveTomcatConfig();

    QWaitDialog progress;
    progress.StartSaveConfig();
    if (progress.exec() == QDialog::Rejected) return;
    warn(tr("This change will take effect after the service program is restarted"));
    close();
    progress.AddScript("\\setting_INI.bat");
    progress.AddScript("\\runAX.bat");
    progress.RunScripts(false);
    SaveNtpSettings();
}

void QMainDialog::savePages() {
    SaveSgsPage();
    SaveQrtDmsPage();
    SaveQrtWebPage();
    SaveQrtFtsPage();
    m_pDiskConfigDialog->SaveConfig();
}

void QMainDialog::BuildStartupScript() {
    auto script = startScript(platformFolder(GetModulePath()));
    if (!script) return showWarning(tr("Notice"), tr("Can not find Startup.bat."), "Yes");
    CDataCenter::Instance()->GetDBScriptConfig()->SetValue(
        zunp_client::QDataDBScriptConfig::kRunAxBatch, *script);
}
