#pragma once

#include <QWizardPage>
#include <memory>

#include "cfgclient/shell/FieldEdits.h"

class Ui_QFTPConfigDialog;

// Page of the setup wizard: where the FTP server keeps alarm pictures. Its other folders are
// read and written back, but not shown.
class QFTPConfigDialog : public QWizardPage {
    Q_OBJECT

  public:
    explicit QFTPConfigDialog(QWidget* parent = nullptr);
    ~QFTPConfigDialog() override;

    void InitPage();
    void SavePage();  // into the document

  private:
    FieldEdits edits() const;

    const std::unique_ptr<Ui_QFTPConfigDialog> m_ui;
};
