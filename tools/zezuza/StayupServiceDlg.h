#pragma once

#include <QObject>
#include <QTimer>
#include <optional>
#include <string>

#include "tools/zezuza/Supervisor.h"
#include "tools/zezuza/TrayIcon.h"

// The watchdog's clock: it calls the supervisor's checks while the application's event loop
// runs. Its face is an icon in the tray.
class CStayupServiceDlg : public QObject {
  public:
    // `shown` when a person may see it.
    CStayupServiceDlg(const std::string& folder, bool shown);

    // Ends the checks, the programs if asked for, and the event loop.
    void OnClose();

  private:
    Supervisor m_supervisor;
    QTimer m_checkTimer;
    QTimer m_reloadTimer;
    std::optional<TrayIcon> m_trayIcon;
};
