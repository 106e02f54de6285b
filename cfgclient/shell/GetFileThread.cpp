#include "cfgclient/shell/GetFileThread.h"

#include <QScopedValueRollback>
#include <thread>

#include "cfgclient/backend/operations/OptCommon.h"
#include "cfgclient/backend/operations/OptDisk.h"
#include "cfgclient/backend/operations/OptExecBat.h"
#include "cfgclient/backend/operations/OptHeartBeat.h"
#include "cfgclient/backend/zunp/ZunpNetClient.h"
#include "cfgclient/shell/Common.h"
#include "cfgclient/shell/WaitDialog.h"
#include "platform/kbl/Log.h"

using namespace std::chrono_literals;
using opt_net::CZunpNetClient;

namespace {

constexpr auto kPoll = 200ms;
constexpr auto kDownloadPoll = 50ms;
constexpr auto kHeartBeat = 30s;
constexpr int kPollsPerLook = 25;  // at the file that tells a format's progress
constexpr int kNeedConnection = EM_POLL_THREAD_RUN_STAT_SEND_ALL_CONFIG |
                                EM_POLL_THREAD_RUN_STAT_GET_DISK_LIST |
                                EM_POLL_THREAD_RUN_STAT_FORMAT_DISK;
constexpr unsigned kConfigDone = 1;
constexpr unsigned kDiskListDone = 4;

// The queue outlives the worker, which dialogs may ask for before and after.
WorkerQueue s_queue;
std::mutex s_instanceLock;
QGetFileThread* s_instance = nullptr;

// An operation on the server that wakes the worker for each of its messages.
template <typename Operation>
class Waking : public Operation {
  public:
    int OnMessageCallBack(kbl::DSocketId socket, int command, const char* data, int size,
                          uint32_t* flags) override {
        int result = Operation::OnMessageCallBack(socket, command, data, size, flags);
        s_queue.wake();
        return result;
    }
};

}  // namespace

struct QGetFileThread::Operations {
    // Between the files of an upload, the heartbeat that had to wait gets its turn.
    class Files : public Waking<opt_net::COptCommon> {
      public:
        explicit Files(QGetFileThread& worker) : m_worker(worker) {}

      protected:
        void AfterFile() override {
            m_worker.sendDueHeartBeat();
            Waking::AfterFile();
        }

      private:
        QGetFileThread& m_worker;
    };

    explicit Operations(QGetFileThread& worker) : files(worker) {}

    Files files;
    Waking<opt_net::COptDisk> disks;
    opt_net::COptExecBat scripts;
    opt_net::COptHeartBeat heartBeat;
};

QGetFileThread* QGetFileThread::Instance() {
    std::lock_guard lock(s_instanceLock);
    if (!s_instance) s_instance = new QGetFileThread;
    return s_instance;
}

int QGetFileThread::DestroyInstance() {
    std::lock_guard lock(s_instanceLock);
    if (!s_instance) return 1;
    delete std::exchange(s_instance, nullptr);
    return 0;
}

QGetFileThread::QGetFileThread() : m_operations(new Operations(*this)) {
    connect(&m_checkDiskTimer, &QTimer::timeout, this, &QGetFileThread::OutCheckDiskTimer);
    connect(&m_heartBeatTimer, &QTimer::timeout, this, &QGetFileThread::HeartBeatTimer);
    m_heartBeatTimer.start(kHeartBeat);
}

QGetFileThread::~QGetFileThread() {
    s_queue.requestExit();
    wait();
}

int QGetFileThread::PushCommand(int code) {
    s_queue.push({.code = code});
    return 0;
}

int QGetFileThread::PeekCommand() {
    return s_queue.peek();
}
void QGetFileThread::RequestExit() {
    s_queue.requestExit();
}

int QGetFileThread::StartRun(WorkerCommand command) {
    int run = s_queue.push(std::move(command));
    if (s_queue.reopen()) {
        wait();  // the old thread is on its last steps
        start();
    }
    return run;
}

void QGetFileThread::run() {
    while (std::optional<WorkerCommand> command = s_queue.take()) serve(*command);
}

void QGetFileThread::serve(const WorkerCommand& command) {
    m_run = command.run;
    if (command.code & kNeedConnection) reopenConnection();
    switch (command.code) {
        case EM_POLL_THREAD_RUN_STAT_GET_ALL_CONFIG:
            PollGetAllConfig();
            sendHeartBeat();
            break;
        case EM_POLL_THREAD_RUN_STAT_SEND_ALL_CONFIG:
            sendAllConfig();
            break;
        case EM_POLL_THREAD_RUN_STAT_GET_DISK_LIST:
            getDiskList();
            break;
        case EM_POLL_THREAD_RUN_STAT_FORMAT_DISK:
            formatDisk(command.disk);
            break;
        case EM_POLL_THREAD_RUN_STAT_RUN_SCRIPT:
            runScripts();
            break;
        case EM_POLL_THREAD_RUN_STAT_LOGIN:
            logIn(command);
            break;
    }
}

// What fails here shows in the download, which is waited for next.
void QGetFileThread::logIn(const WorkerCommand& command) {
    m_operations->files.BuildFileCatalogue();
    m_address = command.address;
    m_port = command.port;
    openConnection();
    m_operations->files.GetAllConfig();
    // Before a stop that came meanwhile, so that the download sees it.
    s_queue.pushFront({.code = EM_POLL_THREAD_RUN_STAT_GET_ALL_CONFIG, .run = command.run});
}

void QGetFileThread::openConnection() {
    auto client = CZunpNetClient::Instance();
    client->Init();
    client->Bind(opt_net::ZUNP_CMD_HEARTBEAT, &m_operations->heartBeat);
    client->Bind(opt_net::ZUNP_CMD_SEND_FILE, &m_operations->files);
    client->Connect(m_address, m_port);
    m_operations->heartBeat.SendHeartBeat();
}

// After an operation that had to end the connection itself.
void QGetFileThread::reopenConnection() {
    if (!CZunpNetClient::Instance()->IsConnected()) openConnection();
}

void QGetFileThread::PollGetAllConfig() {
    Operations::Files& files = m_operations->files;
    auto state = [&files] {
        int state = files.GetState();
        KBL_LOG(4, "Get All config iStatus = %d", state);
        return state;
    };
    int count = 0;
    for (int now = state(); now != files.kFinished; now = state()) {
        if (now == files.kFileArrived) {
            ++count;
            KBL_LOG(4, "单个File Num: %d", count);
            files.ClearReceiving();
            reportModules();
        }
        if (now == files.kFailed) {
            // Behind a refused login requests fail, perhaps before the refusal has been read. The
            // window hears of it by itself.
            std::this_thread::sleep_for(kPoll);
            if (CZunpNetClient::Instance()->IsHeartBeatAccepted()) reportFailedDownload();
            files.ClearReceiveFailed();
            return;
        }
        if (!s_queue.pause(kDownloadPoll)) {
            KBL_LOG(4, "EM_POLL_THREAD_RUN_STAT_THREAD_STOP");
            return;
        }
    }
    reportModules();
    m_done |= kConfigDone;
    report(&QGetFileThread::accessAllFile);
    report(&QGetFileThread::beLogining);
    KBL_LOG(4, "所有File iNum: %d", count);
    CheckAllDone();
    files.ClearFinished();
}

// Tells whose files have come, by their places in the catalogue.
void QGetFileThread::reportModules() {
    for (int file : m_operations->files.TakeArrived()) {
        if (file == 51) report(&QGetFileThread::accessQrtSGS);
        if (file == 52) report(&QGetFileThread::accessQrtFTS);
        if (file == 53) report(&QGetFileThread::accessQrtDMS);
    }
}

void QGetFileThread::reportFailedDownload() {
    const auto [file, reason] = m_operations->files.DownloadFailure();
    if (!reason) return report(&QGetFileThread::accessErro);
    const QString text = file.empty() ? QWaitDialog::tr("The server does not answer.")
                                      : QWaitDialog::tr("The file %1 can't be written: %2")
                                            .arg(QCommon::StdStringToQString(file),
                                                 QCommon::StdStringToQString(reason.message()));
    report(&QGetFileThread::DownloadFailed, text);
}

void QGetFileThread::CheckAllDone() {
    if (!(m_done & kConfigDone)) return;
    report(&QGetFileThread::accessAll);
    PushCommand(EM_POLL_THREAD_RUN_STAT_THREAD_EXIT);
}

// A refused file of a module that the server doesn't have is no failure.
QStringList QGetFileThread::notArrived(const opt_net::SentFiles& sent) {
    QStringList files;
    for (const std::string& path : sent.unanswered) files << QCommon::StdStringToQString(path);
    for (const auto& [path, answer] : sent.refused)
        if (m_operations->files.HasModuleOf(path))
            files << QCommon::StdStringToQString(path + " (" + answer + ")");
    return files;
}

int QGetFileThread::sendAllConfig() {
    Operations::Files& files = m_operations->files;
    files.SetAllConfig();
    sendHeartBeat();  // its answer tells that the agent has read the files
    // Not given up when the dialog is: the files would be lost with the connection.
    const opt_net::SentFiles sent = CZunpNetClient::Instance()->AwaitAnswers();
    if (!files.IsSendFailed()) {
        const QStringList failed = notArrived(sent);
        if (sent.unconfirmed)
            report(&QGetFileThread::FilesUnconfirmed);
        else if (!failed.isEmpty())
            report(&QGetFileThread::FilesUnanswered, failed);
        if (!failed.isEmpty()) return 0;
    }
    for (;;) {
        if (files.IsSendFailed()) {
            report(&QGetFileThread::ProgressError);
            return 0;
        }
        int percent = files.GetDoneCount() * 100 / files.GetFileCount();
        report(&QGetFileThread::ProgressSignal, percent);
        if (percent >= 100) return 0;
        if (!s_queue.pause(kPoll)) return -1;
    }
}

void QGetFileThread::getDiskList() {
    CZunpNetClient::Instance()->Bind(opt_net::ZUNP_CMD_GET_FILE, &m_operations->disks);
    if (s_queue.pause(2000ms)) fetchDiskList();
    m_done |= kDiskListDone;
    report(&QGetFileThread::accessDiskList);
    CheckAllDone();
}

int QGetFileThread::fetchDiskList() {
    m_operations->disks.RequestDiskList();
    while (m_operations->disks.IsDiskListReady() != 1)
        if (!s_queue.pause(kPoll)) return -1;
    return 0;
}

int QGetFileThread::formatDisk(const std::string& disk) {
    opt_net::COptDisk& disks = m_operations->disks;
    CZunpNetClient::Instance()->Bind(opt_net::ZUNP_CMD_GET_FILE, &disks);
    if (disks.FormatDisk(disk.c_str()) != 0) {
        report(&QGetFileThread::accessErro);
        return -1;
    }
    if (!s_queue.pause(500ms)) return -1;
    for (int polls = 1;; ++polls) {
        int percent = disks.GetFormatProgress();
        report(&QGetFileThread::ProgressSignal, percent);
        if (percent >= 100) return fetchDiskList();
        if (polls % kPollsPerLook == 0) disks.RequestFormatProgress();
        if (!s_queue.pause(kPoll)) return -1;
    }
}

void QGetFileThread::runScripts() {
    std::lock_guard lock(m_dialogLock);
    if (!m_dialog) return;
    for (std::string path = m_dialog->PopScript(); !path.empty(); path = m_dialog->PopScript())
        openScript(path);
}

void QGetFileThread::sendHeartBeat() {
    int result = m_operations->heartBeat.SendHeartBeat();
    KBL_LOG(4, "SendHeartBeat: Result = %d  \n", result);
}

// On the GUI thread, which never waits for a file that is on its way.
void QGetFileThread::HeartBeatTimer() {
    int result = m_operations->heartBeat.TrySendHeartBeat();
    m_heartBeatDue = result == 1;
    KBL_LOG(4, "SendHeartBeat: Result = %d  \n", result);
}

void QGetFileThread::sendDueHeartBeat() {
    if (m_heartBeatDue.exchange(false)) sendHeartBeat();
}

template <typename... Arguments>
void QGetFileThread::report(void (QGetFileThread::*signal)(Arguments...), Arguments... arguments) {
    QMetaObject::invokeMethod(
        this,
        [=, this, run = m_run] {
            QScopedValueRollback reported(m_reportedRun, run);
            emit(this->*signal)(arguments...);
        },
        Qt::QueuedConnection);
}
