#include "cfgclient/shell/WaitDialog.h"

#include <QCloseEvent>

#include "cfgclient/shell/Common.h"
#include "cfgclient/shell/GetFileThread.h"
#include "cfgclient/shell/SystemUtil.h"
#include "cfgclient/shell/widgets/MessageBox.h"
#include "platform/windows/Paths.h"
#include "ui_WaitDialog.h"

namespace {

constexpr int kTick = 500;  // ms
constexpr int kLastStep = 10;

// Leaves a text on the screen for a moment. Nothing else happens in the window meanwhile.
void pauseOn(QWidget& text, int milliseconds) {
    text.repaint();
    QThread::msleep(static_cast<unsigned long>(milliseconds));
}

}  // namespace

QWaitDialog::QWaitDialog(QWidget* parent)
    : Draggable(parent), m_ui(new Ui_QWaitDialog), m_worker(QGetFileThread::Instance()) {
    m_ui->setupUi(this);
    applyStyleSheet(*this, "skin/theme/load.qss");
    m_ui->m_progressBar->setStyleSheet(
        " QProgressBar {border: 1px solid grey;border-radius: 0px;background-color: green;"
        "color: red}QProgressBar::chunk {background-color: lightgreen;width: 10px;margin: 0px;}");
    m_ui->m_progressBar->setRange(0, kLastStep);
    m_ui->m_progressBar->setValue(0);
    showStatus(tr("Please wait"));
    setFixedSize(size());
    setWindowFlags(Qt::Dialog | Qt::FramelessWindowHint);

    connect(&m_textTimer, &QTimer::timeout, this, &QWaitDialog::UpdateTextSlot);
    connect(&m_closeTimer, &QTimer::timeout, this, &QWaitDialog::OutTimer);
    m_textTimer.start(kTick);
    m_closeTimer.start(kTick);

    m_worker->ConnectWaitDialog(this);
    m_worker->StartRun({});
}

QWaitDialog::~QWaitDialog() {
    m_worker->DisconnectWaitDialog(this);
    QGetFileThread::RequestExit();
}

void QWaitDialog::StartLogin(const std::string& address, int port) {
    m_loggingIn = true;
    m_progress = 0;
    m_step = 0;
    m_ui->m_progressBar->setRange(0, kLastStep);
    m_ui->m_progressBar->setValue(0);
    showStatus(tr("Please wait"));
    // The last attempt's download may still be waited for.
    QGetFileThread::PushCommand(EM_POLL_THREAD_RUN_STAT_THREAD_STOP);
    m_run = m_worker->StartRun(
        {.code = EM_POLL_THREAD_RUN_STAT_LOGIN, .address = address, .port = port});
}

void QWaitDialog::StartSaveConfig() {
    ResetProgress();
    m_run = m_worker->StartRun({.code = EM_POLL_THREAD_RUN_STAT_SEND_ALL_CONFIG});
    QGetFileThread::PushCommand(EM_POLL_THREAD_RUN_STAT_THREAD_EXIT);
}

void QWaitDialog::StartFormatDisk() {
    ResetProgress();
    m_run = m_worker->StartRun({.code = EM_POLL_THREAD_RUN_STAT_FORMAT_DISK, .disk = m_formatDisk});
}

void QWaitDialog::ResetProgress() {
    m_progress = 0;
    m_ui->m_progressBar->setRange(0, 100);
    m_ui->m_progressBar->setValue(0);
    showStatus(tr("Please wait"));
    m_closeTicks = 0;
    m_closeTimer.start(kTick);
}

void QWaitDialog::AddScript(const std::string& path) {
    std::string program = GetModulePath();
    m_scripts.push(program.substr(0, windows::lastSeparator(program) + 1) + path);
}

void QWaitDialog::RunScripts(bool wait) {
    for (std::string path = PopScript(); !path.empty(); path = PopScript()) {
        auto process = openScript(path);
        if (process && wait) process->wait();
    }
}

void QWaitDialog::showStatus(const QString& status) {
    m_status = status;
    m_ui->m_labelInfo->setText(status);
}

void QWaitDialog::showStep(int step) {
    m_step = step;
    m_ui->m_progressBar->setValue(step);
    pauseOn(*m_ui->m_labelInfo, 100);
}

void QWaitDialog::showModule(const char* module) {
    showStatus(tr("Access %1!").arg(module));
    showStep(m_step > kLastStep ? 1 : m_step + 1);
}

void QWaitDialog::UpdateTextSlot() {
    m_dots = (m_dots + 1) % 4;
    m_ui->m_labelInfo->setText(m_status + QString(m_dots, '.'));
}

void QWaitDialog::OutTimer() {
    ++m_closeTicks;
    if (m_progress != 100 || ++m_closeTicks <= 6) return;
    m_closeTicks = 0;
    m_closeTimer.stop();
    accept();
}

void QWaitDialog::On_AccessAllFile() {
    showStatus(tr("Access All Files!"));
    showStep(m_step > kLastStep ? kLastStep : m_step + 1);
}

void QWaitDialog::On_AccessDiskList() {
    showStatus(tr("Get Disk List!"));
    showStep(m_step > kLastStep ? kLastStep : m_step + 1);
}

void QWaitDialog::On_AccessAll() {
    if (!m_loggingIn) return;
    m_loggingIn = false;
    showStatus(tr("Login completed!"));
    showStep(kLastStep);
    accept();
}

void QWaitDialog::On_AccessErro() {
    m_textTimer.stop();
    showStatus(tr("Net Error!"));
    pauseOn(*m_ui->m_labelInfo, 2000);
    reject();
}

void QWaitDialog::On_AccessCMS() {
    showModule("CMS");
}
void QWaitDialog::On_AccessDMS() {
    showModule("DMS");
}
void QWaitDialog::On_AccessMTS() {
    showModule("MTS");
}
void QWaitDialog::On_AccessSS() {
    showModule("SS");
}
void QWaitDialog::On_AccessVMS() {
    showModule("VMS");
}
void QWaitDialog::On_AccessARS() {
    showModule("ARS");
}
void QWaitDialog::On_AccessADS() {
    showModule("ADS");
}
void QWaitDialog::On_AccessMGW() {
    showModule("MGW");
}
void QWaitDialog::On_AccessASC() {
    showModule("ASC");
}
void QWaitDialog::On_AccessAPP() {
    showModule("APP");
}
void QWaitDialog::On_AccessPTS() {
    showModule("PTS");
}
void QWaitDialog::On_AccessPCS() {
    showModule("PCS");
}
void QWaitDialog::On_AccessPicService() {
    showModule("PicService");
}
void QWaitDialog::On_AccessEAS() {
    showModule("EAS");
}
void QWaitDialog::On_AccessWEB() {
    showModule("WEB");
}
void QWaitDialog::On_AccessStayupService() {
    showModule("StayupService");
}
void QWaitDialog::On_AccessDBScript() {
    showModule("DBScript");
}
void QWaitDialog::On_AccessEMap() {
    showModule("EMap");
}
void QWaitDialog::On_AccessPCPS() {
    showModule("PCPS");
}
void QWaitDialog::On_AccessFTP() {
    showModule("FTP");
}
void QWaitDialog::On_AccessSNAP() {
    showModule("SNAP");
}
void QWaitDialog::On_AccessPES() {
    showModule("PES");
}
void QWaitDialog::On_AccessMCD() {
    showModule("MCD");
}
void QWaitDialog::On_AccessQrtSGS() {
    showModule("QrtSGS");
}
void QWaitDialog::On_AccessQrtWeb() {
    showModule("QrtWeb");
}
void QWaitDialog::On_AccessQrtFTS() {
    showModule("QrtFTS");
}
void QWaitDialog::On_AccessQrtDMS() {
    showModule("QrtDMS");
}

void QWaitDialog::On_LoginSignal() {
    showStatus(tr("Logining"));
    pauseOn(*m_ui->m_labelInfo, 100);
}

void QWaitDialog::On_SuccessLogin() {
    showStatus(tr("Login Success!"));
    pauseOn(*m_ui->m_labelInfo, 100);
    m_textTimer.stop();
}

void QWaitDialog::On_ProgressSignal(int iProgress) {
    m_progress = std::max(m_progress, iProgress);
    m_ui->m_progressBar->setValue(m_progress);
    if (m_progress != 100) return;
    showStatus(tr("Save Config!"));
    m_closeTicks = 0;
}

void QWaitDialog::On_ProgressSendError() {
    m_closeTimer.stop();
    showWarning(tr("Notice"), tr("Save config error,please check the net or config files"), "Yes");
    reject();
}

void QWaitDialog::On_FilesUnanswered(QStringList serverPaths) {
    m_closeTimer.stop();
    serverPaths.replaceInStrings("*\\", "");  // the server's install folder
    showWarning(tr("Notice"),
                tr("The server has not confirmed these files, they may not have arrived. Please "
                   "save again."),
                "Yes", serverPaths.join('\n'));
    reject();
}

// There is no more to be had from such a server, so what follows a save goes on.
void QWaitDialog::On_FilesUnconfirmed() {
    m_closeTimer.stop();
    showWarning(tr("Notice"),
                tr("All files were sent, but this server doesn't confirm that it has stored them."),
                "Yes");
    accept();
}

void QWaitDialog::On_DownloadFailed(QString reason) {
    m_textTimer.stop();
    showWarning(tr("Notice"), reason, "Yes");
    reject();
}

void QWaitDialog::ON_PushButtonClose_Clicked() {
    close();
}

void QWaitDialog::closeEvent(QCloseEvent* event) {
    QGetFileThread::PushCommand(EM_POLL_THREAD_RUN_STAT_THREAD_STOP);
    Draggable::closeEvent(event);
}

// What goes on behind a dialog that was left is not its own any more.
void QWaitDialog::hideEvent(QHideEvent* event) {
    if (!event->spontaneous()) m_run = 0;
    Draggable::hideEvent(event);
}
