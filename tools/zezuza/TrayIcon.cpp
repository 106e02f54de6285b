#include "tools/zezuza/TrayIcon.h"

#include <signal.h>
#include <stdlib.h>
#include <sys/prctl.h>
#include <unistd.h>

#include <QApplication>
#include <QMenu>
#include <QSystemTrayIcon>
#include <filesystem>
#include <string_view>

#include "platform/windows/Paths.h"
#include "tools/zezuza/Language.h"

namespace {

constexpr char kArgument[] = "tray-icon";

QIcon loadIcon(const std::string& folder) {
    std::string file = windows::localPath(folder + "/Icon/stayup.ico");
    QPixmap own(QString::fromStdString(file));
    return own.isNull() ? QIcon(":/zezuza.png") : QIcon(own);
}

}  // namespace

TrayIcon::TrayIcon(const std::string& folder) {
    if (!getenv("DISPLAY") && !getenv("WAYLAND_DISPLAY")) return;
    std::error_code error;
    const std::string program = std::filesystem::read_symlink("/proc/self/exe", error);
    m_process =
        windows::ChildProcess::start({program, {kArgument, std::to_string(getpid())}, folder});
}

TrayIcon::~TrayIcon() {
    if (!m_process) return;
    kill(m_process->id(), SIGTERM);
    m_process->wait();
}

bool TrayIcon::isWanted(int count, char** arguments) {
    return count == 3 && std::string_view(arguments[1]) == kArgument;
}

int TrayIcon::run(const std::string& folder, const char* watchdogId) {
    const pid_t watchdog = atoi(watchdogId);
    prctl(PR_SET_PDEATHSIG, SIGTERM);
    if (getppid() != watchdog) return 0;  // it has ended already
    std::string arguments[] = {"zezuza", "-platform", "xcb;wayland;offscreen"};
    char* list[] = {arguments[0].data(), arguments[1].data(), arguments[2].data(), nullptr};
    int count = 3;
    QApplication application(count, list);
    if (QGuiApplication::platformName() == "offscreen") return 0;  // the display can't be reached
    QApplication::setQuitOnLastWindowClosed(false);

    Language language(folder);
    auto text = [&](const char* key) {
        return QString::fromStdString(language.TranslateText(key));
    };
    QMenu menu;
    QObject::connect(menu.addAction(text("Exit PLX")), &QAction::triggered,
                     [=] { kill(watchdog, SIGTERM); });
    // A tray that is not there yet gets the icon when it comes.
    QSystemTrayIcon icon(loadIcon(folder));
    icon.setContextMenu(&menu);
    icon.setToolTip(text("PLX"));
    icon.show();
    return QApplication::exec();
}
