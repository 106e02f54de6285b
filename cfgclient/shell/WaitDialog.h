#pragma once

#include <QDialog>
#include <QTimer>
#include <memory>
#include <string>

#include "cfgclient/shell/ScriptStack.h"
#include "cfgclient/shell/widgets/Draggable.h"

class QGetFileThread;
class Ui_QWaitDialog;

// Shows the progress of one operation of the worker thread. The caller makes it, starts an
// operation and runs exec(): 1 when the operation is done, 0 when it failed or was given up.
// Besides, it keeps the scripts that are to run after a save.
class QWaitDialog : public Draggable<QDialog> {
    Q_OBJECT

  public:
    explicit QWaitDialog(QWidget* parent = nullptr);
    ~QWaitDialog() override;

    void StartLogin(const std::string& address, int port);
    void StartSaveConfig();  // uploads all configuration files
    void StartFormatDisk();  // the disk that was set
    void ResetProgress();    // shows "Please wait" without starting anything

    void SetFormatDisk(const std::string& disk) { m_formatDisk = disk; }
    std::string GetFormatDisk() const { return m_formatDisk; }

    // A script below the folder that holds the program's folder; the path begins with a "\".
    void AddScript(const std::string& path);
    std::string PopScript() { return m_scripts.pop(); }  // the last one added; empty: none
    void RunScripts(bool wait);                          // all of them, the last one first

    int RunNumber() const { return m_run; }

  public slots:
    void UpdateTextSlot();
    void OutTimer();
    void On_AccessAllFile();
    void On_AccessDiskList();
    void On_AccessAll();
    void On_AccessErro();
    void On_AccessCMS();
    void On_AccessDMS();
    void On_AccessMTS();
    void On_AccessSS();
    void On_AccessVMS();
    void On_AccessARS();
    void On_AccessADS();
    void On_AccessMGW();
    void On_AccessASC();
    void On_AccessAPP();
    void On_AccessPTS();
    void On_AccessPCS();
    void On_AccessPicService();
    void On_AccessEAS();
    void On_AccessWEB();
    void On_AccessStayupService();
    void On_AccessDBScript();
    void On_AccessEMap();
    void On_AccessPCPS();
    void On_AccessFTP();
    void On_AccessSNAP();
    void On_AccessPES();
    void On_AccessMCD();
    void On_AccessQrtSGS();
    void On_AccessQrtWeb();
    void On_AccessQrtFTS();
    void On_AccessQrtDMS();
    void On_LoginSignal();
    void On_SuccessLogin();
    void On_ProgressSignal(int iProgress);
    void On_ProgressSendError();
    void On_FilesUnanswered(QStringList serverPaths);
    void On_FilesUnconfirmed();
    void On_DownloadFailed(QString reason);
    void ON_PushButtonClose_Clicked();

  protected:
    void closeEvent(QCloseEvent* event) override;
    void hideEvent(QHideEvent* event) override;

  private:
    void showStatus(const QString& status);
    void showModule(const char* module);
    void showStep(int step);

    const std::unique_ptr<Ui_QWaitDialog> m_ui;
    QGetFileThread* m_worker;
    int m_run = 0;  // of the operation that it shows; 0: none
    bool m_loggingIn = false;
    std::string m_formatDisk;
    ScriptStack m_scripts;

    QTimer m_textTimer;   // moves the dots behind the status
    QTimer m_closeTimer;  // closes the dialog a while after it has shown 100 %
    QString m_status;
    int m_dots = 0;
    int m_step = 0;
    int m_closeTicks = 0;
    int m_progress = 0;  // percent
};
