#pragma once

#include <QStringList>
#include <QThread>
#include <QTimer>
#include <atomic>
#include <memory>
#include <mutex>

#include "cfgclient/shell/WorkerQueue.h"

class QWaitDialog;
namespace opt_net {
struct SentFiles;
}

// The client's one worker. It takes commands from a queue, runs them against the configuration
// agent on its own thread, and reports by signals. The object itself, its signals and its
// timers belong to the GUI thread. While it exists it keeps the login alive.
class QGetFileThread : public QThread {
    Q_OBJECT

  public:
    static QGetFileThread* Instance();  // made by the first call
    // Waits for the thread; 1 when there was none. The protocol client must be released by then:
    // it calls objects of the worker.
    static int DestroyInstance();

    static int PushCommand(int code);
    static int PeekCommand();  // 0 when nothing is queued
    static void RequestExit();

    // From the GUI thread: queues a command, with a running thread to serve it, and returns its
    // run number. Only the dialog that has this number hears of it.
    int StartRun(WorkerCommand command);

    // The dialog will hear of the operations that it starts; the newest one's scripts are
    // those that a script command opens.
    void ConnectWaitDialog(QWaitDialog* dialog);
    void DisconnectWaitDialog(QWaitDialog* dialog);

    // After a completed download: reports that all is done, and ends the thread.
    void CheckAllDone();

  signals:
    void beLogining();
    void successLogin();
    void accessAllFile();
    void accessDiskList();
    void accessAll();
    void accessErro();
    void accessCMS();
    void accessDMS();
    void accessMTS();
    void accessSS();
    void accessVMS();
    void accessARS();
    void accessMGW();
    void accessADS();
    void accessASC();
    void accessPES();
    void accessMCD();
    void accessAPP();
    void accessPTS();
    void accessPCS();
    void accessPicService();
    void accessEAS();
    void accessWEB();
    void accessStayupService();
    void accessDBScript();
    void accessEMap();
    void accessPCPS();
    void accessFTP();
    void accessSNAP();
    void accessQrtWeb();
    void accessQrtFTS();
    void accessQrtDMS();
    void accessQrtSGS();
    void ProgressSignal(int iProgress);
    void ProgressError();
    void DownloadFailed(QString reason);
    // Of an upload: files that may not have arrived; and that the agent confirms none at all.
    void FilesUnanswered(QStringList serverPaths);
    void FilesUnconfirmed();

  private slots:
    void HeartBeatTimer();
    void OutCheckDiskTimer() {}

  private:
    struct Operations;  // on the server

    QGetFileThread();
    ~QGetFileThread() override;

    void run() override;
    void serve(const WorkerCommand& command);
    void logIn(const WorkerCommand& command);
    void openConnection();
    void reopenConnection();
    void PollGetAllConfig();
    void reportModules();
    void reportFailedDownload();
    int sendAllConfig();
    QStringList notArrived(const opt_net::SentFiles& sent);
    void getDiskList();
    int fetchDiskList();
    int formatDisk(const std::string& disk);
    void runScripts();
    void sendHeartBeat();
    void sendDueHeartBeat();

    // Emits a signal on the GUI thread, marked with the run that is being served.
    template <typename... Arguments>
    void report(void (QGetFileThread::*signal)(Arguments...), Arguments... arguments);

    const std::unique_ptr<Operations> m_operations;
    QTimer m_checkDiskTimer;
    QTimer m_heartBeatTimer;
    std::atomic<bool> m_heartBeatDue{false};  // it came while a file was on its way

    // Used by the worker thread only.
    unsigned m_done = 0;
    int m_run = 0;
    std::string m_address;  // of the agent, since the last login
    int m_port = 0;

    int m_reportedRun = 0;  // while a signal is emitted; GUI thread only

    std::mutex m_dialogLock;  // guards the newest dialog, also while its scripts are taken
    QWaitDialog* m_dialog = nullptr;
};
