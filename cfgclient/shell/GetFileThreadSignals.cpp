// Which signal of the worker reaches which slot of the progress dialog.
#include "cfgclient/shell/GetFileThread.h"
#include "cfgclient/shell/WaitDialog.h"

void QGetFileThread::ConnectWaitDialog(QWaitDialog* dialog) {
    {
        std::lock_guard lock(m_dialogLock);
        m_dialog = dialog;
    }
    auto tell = [this, dialog]<typename... Arguments>(void (QGetFileThread::*signal)(Arguments...),
                                                      void (QWaitDialog::*slot)(Arguments...)) {
        connect(this, signal, dialog, [this, dialog, slot](Arguments... arguments) {
            if (dialog->RunNumber() == m_reportedRun) (dialog->*slot)(arguments...);
        });
    };
    tell(&QGetFileThread::beLogining, &QWaitDialog::On_LoginSignal);
    tell(&QGetFileThread::successLogin, &QWaitDialog::On_SuccessLogin);
    tell(&QGetFileThread::accessAllFile, &QWaitDialog::On_AccessAllFile);
    tell(&QGetFileThread::accessDiskList, &QWaitDialog::On_AccessDiskList);
    tell(&QGetFileThread::accessAll, &QWaitDialog::On_AccessAll);
    tell(&QGetFileThread::accessErro, &QWaitDialog::On_AccessErro);
    tell(&QGetFileThread::DownloadFailed, &QWaitDialog::On_DownloadFailed);
    tell(&QGetFileThread::FilesUnconfirmed, &QWaitDialog::On_FilesUnconfirmed);
    tell(&QGetFileThread::accessCMS, &QWaitDialog::On_AccessCMS);
    tell(&QGetFileThread::accessDMS, &QWaitDialog::On_AccessDMS);
    tell(&QGetFileThread::accessMTS, &QWaitDialog::On_AccessMTS);
    tell(&QGetFileThread::accessSS, &QWaitDialog::On_AccessSS);
    tell(&QGetFileThread::accessVMS, &QWaitDialog::On_AccessVMS);
    tell(&QGetFileThread::accessARS, &QWaitDialog::On_AccessARS);
    tell(&QGetFileThread::accessMGW, &QWaitDialog::On_AccessMGW);
    tell(&QGetFileThread::accessADS, &QWaitDialog::On_AccessADS);
    tell(&QGetFileThread::accessASC, &QWaitDialog::On_AccessASC);
    tell(&QGetFileThread::accessPES, &QWaitDialog::On_AccessPES);
    tell(&QGetFileThread::accessMCD, &QWaitDialog::On_AccessMCD);
    tell(&QGetFileThread::accessAPP, &QWaitDialog::On_AccessAPP);
    tell(&QGetFileThread::accessPTS, &QWaitDialog::On_AccessPTS);
    tell(&QGetFileThread::accessPCS, &QWaitDialog::On_AccessPCS);
    tell(&QGetFileThread::accessPicService, &QWaitDialog::On_AccessPicService);
    tell(&QGetFileThread::accessEAS, &QWaitDialog::On_AccessEAS);
    tell(&QGetFileThread::accessWEB, &QWaitDialog::On_AccessWEB);
    tell(&QGetFileThread::accessStayupService, &QWaitDialog::On_AccessStayupService);
    tell(&QGetFileThread::accessDBScript, &QWaitDialog::On_AccessDBScript);
    tell(&QGetFileThread::accessEMap, &QWaitDialog::On_AccessEMap);
    tell(&QGetFileThread::accessPCPS, &QWaitDialog::On_AccessPCPS);
    tell(&QGetFileThread::accessFTP, &QWaitDialog::On_AccessFTP);
    tell(&QGetFileThread::accessSNAP, &QWaitDialog::On_AccessSNAP);
    tell(&QGetFileThread::accessQrtWeb, &QWaitDialog::On_AccessQrtWeb);
    tell(&QGetFileThread::accessQrtFTS, &QWaitDialog::On_AccessQrtFTS);
    tell(&QGetFileThread::accessQrtDMS, &QWaitDialog::On_AccessQrtDMS);
    tell(&QGetFileThread::accessQrtSGS, &QWaitDialog::On_AccessQrtSGS);
    tell(&QGetFileThread::ProgressSignal, &QWaitDialog::On_ProgressSignal);
    tell(&QGetFileThread::ProgressError, &QWaitDialog::On_ProgressSendError);
    tell(&QGetFileThread::FilesUnanswered, &QWaitDialog::On_FilesUnanswered);
}

void QGetFileThread::DisconnectWaitDialog(QWaitDialog* dialog) {
    std::lock_guard lock(m_dialogLock);
    if (m_dialog == dialog) m_dialog = nullptr;
}
