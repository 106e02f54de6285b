#pragma once

#include <optional>
#include <string>

#include "platform/windows/ChildProcess.h"

// The watchdog's icon in the tray, with a menu to end it. It has a process of its own, because
// a display that ends takes the programs along that use it.
class TrayIcon {
  public:
    // Shows the icon of the watchdog in that folder, if there is a display.
    explicit TrayIcon(const std::string& folder);
    ~TrayIcon();
    TrayIcon(const TrayIcon&) = delete;
    TrayIcon& operator=(const TrayIcon&) = delete;

    // Whether a program's arguments mean that it is the icon's process, which calls run with
    // the second of them.
    static bool isWanted(int count, char** arguments);
    static int run(const std::string& folder, const char* watchdogId);

  private:
    std::optional<windows::ChildProcess> m_process;
};
