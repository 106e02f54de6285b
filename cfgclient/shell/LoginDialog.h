#pragma once

#include <QDialog>
#include <memory>
#include <string>

#include "cfgclient/shell/WaitDialog.h"
#include "cfgclient/shell/widgets/Draggable.h"

class Ui_QLoginDialog;

// What the login history keeps. This client logs in without a name of its own.
struct LoginRecord {
    std::string user;
    std::string password;
    std::string address;
    std::string port;
};

// The client's first window: the user chooses where the configuration agent is, and the dialog
// logs in and fetches all configuration files. exec() ends with 1 when they are there, 0 when
// the user leaves, and -1 or -2 when it is to be run again.
class QLoginDialog : public Draggable<QDialog> {
    Q_OBJECT

  public:
    explicit QLoginDialog(QWidget* parent = nullptr);
    ~QLoginDialog() override;

  public slots:
    void OnNotifyErr();       // the connection was lost
    void OnNotifyHeartErr();  // the agent refused the login
    void On_Button_Login_Clicked();

  private:
    // Numbers of the messages, in the order of the checks.
    enum Input { kNoAddress = 0, kNoPort = 4, kBadAddress = 1, kBadPort = 2, kValid = 3 };

    void InitDialog();
    Input ValidateInput() const;
    LoginRecord CollectLoginRecord() const;
    void giveUpLogin(const QString& reason);

    const std::unique_ptr<Ui_QLoginDialog> m_ui;
    const std::unique_ptr<QWaitDialog> m_progress;
};
