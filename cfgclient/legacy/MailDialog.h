#pragma once

#include <QWizardPage>
#include <memory>

#include "cfgclient/shell/FieldEdits.h"

class Ui_QMailDialog;

// The applications that send alarms as mails and short messages, on one page for a wizard. Each
// can be enabled; the fields of the other one are locked.
class QMailDialog : public QWizardPage {
    Q_OBJECT

  public:
    explicit QMailDialog(QWidget* parent = nullptr);
    ~QMailDialog() override;

    // Writes the page into the documents. False when the sender's address is wrong: then the
    // user was told and nothing is written.
    bool SaveConfig();

    bool eventFilter(QObject* watched, QEvent* event) override;

  private slots:
    void On_CheckStaChanged(int) { UpdateCheckState(); }

  private:
    void InitDialog();
    void UpdateCheckState();

    const std::unique_ptr<Ui_QMailDialog> m_ui;
    const FieldEdits m_mail;
    const FieldEdits m_sms;
};
