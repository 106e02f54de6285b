#pragma once

#include <QWizardPage>
#include <memory>
#include <string>
#include <vector>

class QLineEdit;
class Ui_QIpAddrConfigDialog;

namespace zunp_client {
class QDATAXmlBase;
}

// Page of the setup wizard: the server's addresses, which all modules share, and the port of
// each module. The addresses that modules listen at keep their hosts.
class QIpAddrConfigDialog : public QWizardPage {
    Q_OBJECT

  public:
    explicit QIpAddrConfigDialog(QWidget* parent = nullptr);
    ~QIpAddrConfigDialog() override;

    void SetPortRowsVisible(bool show);  // those of ASC, ADP and ADS, for a main server
    QString ServerIp1() const;
    bool ValidateConfig();   // a failed check has shown its message
    void SaveConfig();       // into the documents
    void ApplyCmsAddress();  // points the modules to a CMS on this server

  private:
    struct Service {
        zunp_client::QDATAXmlBase* document;
        int listenField;
        int firstExternalField;  // of four
        QLineEdit* port;
        bool onMainServer = false;  // only there
        std::string host{};         // that it listens at
    };

    void InitDialog();
    void LoadServices();
    bool isOffered(const Service& service) const;

    const std::unique_ptr<Ui_QIpAddrConfigDialog> m_ui;
    std::vector<Service> m_services;
    bool m_showMainPorts = true;
};
