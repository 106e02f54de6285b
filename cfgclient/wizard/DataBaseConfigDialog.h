#pragma once

#include <QWizardPage>
#include <memory>
#include <string>

class Ui_QDataBaseConfigDialog;

// Last page of the setup wizard, for a main server: the connection to the platform's database,
// which every module and web application gets in its own form.
class QDataBaseConfigDialog : public QWizardPage {
    Q_OBJECT

  public:
    explicit QDataBaseConfigDialog(QWidget* parent = nullptr);
    ~QDataBaseConfigDialog() override;

    void SetServerIp(const QString& address);  // an empty one is passed over
    bool IsServerPortValid() const;
    void GetPageValues(std::string& type, std::string& name, std::string& user,
                       std::string& password, std::string& host, std::string& port) const;
    int ApplyDatabasePage();  // into the documents; 0

  private:
    void InitPage();
    void LoadConfig();

    const std::unique_ptr<Ui_QDataBaseConfigDialog> m_ui;
};
