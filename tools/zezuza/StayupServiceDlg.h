#pragma once

#include <QAction>
#include <QMenu>
#include <QObject>
#include <QSystemTrayIcon>
#include <QTimer>
#include <string>

#include "tools/zezuza/Supervisor.h"

// The watchdog's face, an icon in the tray with a menu to end it, and its clock: it calls the
// supervisor's checks while the application's event loop runs.
class CStayupServiceDlg : public QObject {
  public:
    explicit CStayupServiceDlg(const std::string& folder);

    // Ends the checks, the programs if asked for, and the event loop.
    void OnClose();

  private:
    Supervisor m_supervisor;
    QTimer m_checkTimer;
    QTimer m_reloadTimer;
    QMenu m_menu;
    QSystemTrayIcon m_trayIcon;
};
