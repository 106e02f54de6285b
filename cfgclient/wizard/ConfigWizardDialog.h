#pragma once

#include <QWizard>
#include <memory>

class QDataBaseConfigDialog;
class QDiskConfigDialog;
class QFTPConfigDialog;
class QIntroductionDialog;
class QIpAddrConfigDialog;
class QModeConfigDialog;

// Leads through the first configuration of a server. Its pages write into the documents when
// the user finishes it; then all configuration files are sent to the server. The main window
// makes one for each use.
class QConfigWizardDialog : public QWizard {
    Q_OBJECT

  public:
    explicit QConfigWizardDialog(QWidget* parent = nullptr);
    ~QConfigWizardDialog() override;

    void ConnectMainWindow();  // the parent, to toUpdateMainWindow()
    int CloseFormatDialog();   // when the connection is lost
    void SetDatabasePageShown(bool show);

    void accept() override;
    bool validateCurrentPage() override;

  signals:
    void toUpdateMainWindow();  // the documents were changed and sent

  private:
    void ApplyCmsAddress();

    // Owned here, as the database page is not always among the wizard's pages.
    std::unique_ptr<QIntroductionDialog> m_introductionPage;
    std::unique_ptr<QModeConfigDialog> m_modePage;
    std::unique_ptr<QIpAddrConfigDialog> m_addressPage;
    std::unique_ptr<QDiskConfigDialog> m_diskPage;
    std::unique_ptr<QDataBaseConfigDialog> m_databasePage;
    std::unique_ptr<QFTPConfigDialog> m_ftpPage;
};
