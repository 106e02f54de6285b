#pragma once

#include <QWizardPage>
#include <memory>
#include <string>
#include <vector>

class QConfigWizardDialog;
class QLineEdit;
class Ui_QModeConfigDialog;

// Page of the setup wizard: whether this is a main server, with the CMS, or a sub server. A sub
// server needs the address of its CMS and identifiers for its modules.
class QModeConfigDialog : public QWizardPage {
    Q_OBJECT

  public:
    explicit QModeConfigDialog(QWidget* parent = nullptr);
    ~QModeConfigDialog() override;

    void SetWizard(QConfigWizardDialog* wizard);
    bool UpdateMainFlag();  // true for a main server
    QString CmsIp() const;
    bool CheckInput();  // of a sub server; a failed check has shown its message
    void SaveConfig();  // into the documents

  public slots:
    void On_RadioButtonCheckStateChanged();

  private:
    void InitPage();
    void LoadIdentifiers();
    void SaveIdentifiers();
    void ShowSubModeFields(bool visible);
    void UpdateCmsIp();
    std::vector<QLineEdit*> shownIdentifiers() const;  // of a sub server
    void ApplyAutoStart(bool autoStart);               // of the platform with this computer

    const std::unique_ptr<Ui_QModeConfigDialog> m_ui;
    QConfigWizardDialog* m_pWizard = nullptr;
    std::string m_strCmsAddress;  // of a sub server's CMS, before any change
    QString m_strLocalIp;
    int m_nStartMode = 0;  // 0 main, 1 sub
    bool m_bMainSelected = false;
};
