#pragma once

#include <QDialog>
#include <memory>
#include <vector>

#include "cfgclient/backend/documents/DataSsConfig.h"

class Ui_QISCSIDiskConfigDialog;

// Asks for one iSCSI portal: its address and login.
class QISCSIDiskConfigDialog : public QDialog {
    Q_OBJECT

  public:
    explicit QISCSIDiskConfigDialog(QWidget* parent = nullptr);
    ~QISCSIDiskConfigDialog() override;

    std::vector<zunp_client::IscsiDiskPortal> m_iscsiList;  // the portal, for the caller

  public slots:
    void ON_PushButton_OK_Clicked();
    void ON_PushButton_Cancel_Clicked();
    void ON_PushButton_Close_Clicked();

  private:
    const std::unique_ptr<Ui_QISCSIDiskConfigDialog> m_ui;
};
