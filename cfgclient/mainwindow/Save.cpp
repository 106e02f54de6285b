#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/backend/documents/SaveDocuments.h"
#include "cfgclient/mainwindow/MainDialog.h"
#include "cfgclient/shell/StartScript.h"
#include "cfgclient/shell/SystemUtil.h"
#include "cfgclient/shell/WaitDialog.h"
#include "cfgclient/shell/widgets/MessageBox.h"
#include "cfgclient/wizard/VotaDialog.h"
#include "cfgclient/wizard/disk/DiskConfigDialog.h"

using zunp_client::CDataCenter;

void QMainDialog::ON_PushButtonSave_Clicked() {
    BuildStartupScript();
    SaveSgsPage();
    SaveQrtDmsPage();
    SaveQrtWebPage();
    SaveQrtFtsPage();
    m_pDiskConfigDialog->SaveConfig();

    CDataCenter* documents = CDataCenter::Instance();
    auto warn = [](const QString& text) { showWarning(tr("Notice"), text, "Yes"); };
    if (!documents->GetSGSConfig()->IsRootPathExist())
        return warn(tr("SGSConfig:local.root.path does not exist!"));
    if (!documents->GetQrtFtsConfig()->IsRootPathExist())
        return warn(tr("FTSConfig:local.root.path does not exist!"));
    if (!SaveAllDocuments())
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

void QMainDialog::BuildStartupScript() {
    auto script = startScript(platformFolder(GetModulePath()));
    if (!script) return showWarning(tr("Notice"), tr("Can not find Startup.bat."), "Yes");
    CDataCenter::Instance()->GetDBScriptConfig()->SetValue(
        zunp_client::QDataDBScriptConfig::kRunAxBatch, *script);
}

bool QMainDialog::SaveAllDocuments() {
    CDataCenter* documents = CDataCenter::Instance();
    return zunp_client::saveDocuments({
        documents->GetSGSConfig(),           documents->GetQrtDmsConfig(),
        documents->GetQrtFtsConfig(),        documents->GetQrtWebConfig(),
        documents->GetAppSmsConfig(),        documents->GetAppMailConfig(),
        documents->GetMgwConfig(),           documents->GetAscConfig(),
        documents->GetPesConfig(),           documents->GetMcdConfig(),
        documents->GetCmsConfig(),           documents->GetADPConfig(),
        documents->GetDmsConfig(),           documents->GetSsConfig(),
        documents->GetArsConfig(),           documents->GetAppMailAppConfig(),
        documents->GetAppSsAppConfig(),      documents->GetMtsConfig(),
        documents->GetVmsConfig(),           documents->GetAdsConfig(),
        documents->GetAppMatrixAppConfig(),  documents->GetAppSmsAppConfig(),
        documents->GetServerConfig(),        documents->GetLogin(),
        documents->GetPtsConfig(),           documents->GetPcsConfig(),
        documents->GetEasConfig(),           documents->GetPicServerConfig(),
        documents->GetWebServiceConfig(),    documents->GetSourceConfig(),
        documents->GetJDBCConfig(),          documents->GetRecogConfig(),
        documents->GetStayupServiceConfig(), documents->GetDBScriptConfig(),
        documents->GetEMapConfig(),          documents->GetAdminConfig(),
        documents->GetBindToolConfig(),      documents->GetPCPSConfig(),
        documents->GetPCPSSipConfig(),       documents->GetFTPConfig(),
        documents->GetSnapConfig(),          documents->GetSnapAppConfig(),
        documents->GetAlarmPushConfig(),
    });
}
