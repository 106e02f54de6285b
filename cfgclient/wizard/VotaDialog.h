#pragma once

#include <QDialog>
#include <memory>
#include <string>

#include "cfgclient/shell/widgets/Draggable.h"

class Ui_QConfigWizardVotaDlg;

// Sets where the web application of the recognition server is reached. The main window owns it
// and keeps it hidden until it is asked for.
class QConfigWizardVotaDlg : public Draggable<QDialog> {
    Q_OBJECT

  public:
    explicit QConfigWizardVotaDlg(QWidget* parent = nullptr);
    ~QConfigWizardVotaDlg() override;

    void SetIp(std::string address) { m_address = std::move(address); }
    void LoadConfig();        // shows the address and the local web server's port
    void SaveTomcatConfig();  // writes an entered port into the local web server's files

  signals:
    void sgnUpdateIp();  // the documents hold another address

  public slots:
    virtual void OnBtnOK();
    virtual void OnBtnCancle();
    void ON_PushButtonMin_Clicked();
    void ON_PushButtonClose_Clicked();

  private:
    const std::unique_ptr<Ui_QConfigWizardVotaDlg> m_ui;
    std::string m_address;
    std::string m_port;
    bool m_isEntered = false;  // by the user
};
