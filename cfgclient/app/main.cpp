#include <unistd.h>

#include <QApplication>

#include "cfgclient/app/RunWindows.h"
#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/backend/zunp/QtClientNetExceptNotify.h"
#include "cfgclient/backend/zunp/ZunpNetClient.h"
#include "cfgclient/shell/GetFileThread.h"
#include "cfgclient/shell/StartUp.h"
#include "cfgclient/shell/SystemUtil.h"
#include "platform/crash/CrashDumper.h"
#include "platform/kbl/Log.h"
#include "platform/windows/Paths.h"
#include "platform/windows/ProgramStart.h"

using opt_net::CZunpNetClient;
using zunp_client::CDataCenter;

namespace {

// What the client itself remembers: the last login, and which pages to show.
void loadOwnDocuments() {
    int status = 0;
    const std::string history = GetModulePath() + "\\logininfo.xml";
    CDataCenter::Instance()->GetLogin()->Load(history.c_str(), static_cast<int>(history.size()),
                                              &status);
    CDataCenter::Instance()->GetUi()->Load("ui.dll", 6, &status);
}

}  // namespace

int main(int argc, char** argv) {
    windows::prepareProgram();
    CZunpNetClient::Instance();
    QApplication application(argc, argv);
    kbl::DBaseLib::Init("CfgdeskClient_log");
    kbl::DPrintLog::SetStderr(true);
    kbl::DPrintLog::SetSyslog(true);
    const QString folder = CDataCenter::Instance()->GetAppDir();
    if (chdir(folder.toLocal8Bit().constData()) != 0)
        KBL_LOG(2, "The working folder cannot be set to %s", qPrintable(folder));
    LoadTranslators(translationFolder(ReadUiLanguage()));
    setLook();
    GetCrashDumper().InstallCrashHandler("CfgdeskClient.dmp", {.deleteOldDumps = true});
    startLocalAgent(GetModulePath());
    loadOwnDocuments();

    opt_net::CQtClientNetExceptNotify notifier;
    CZunpNetClient::Instance()->SetNotify(notifier.GetNotify());
    runWindows(notifier);

    // The worker's thread uses the protocol client, whose threads call the worker's objects.
    QGetFileThread::Instance()->wait();
    CZunpNetClient::ReleaseInstance();
    QGetFileThread::DestroyInstance();
    return 0;
}
