#include "tools/zezuza/StayupServiceDlg.h"

#include <QGuiApplication>
#include <chrono>

#include "platform/windows/Paths.h"
#include "tools/zezuza/Language.h"

using namespace std::chrono_literals;

namespace {

QIcon loadIcon(const std::string& folder) {
    std::string file = windows::localPath(folder + "/Icon/stayup.ico");
    QPixmap own(QString::fromStdString(file));
    return own.isNull() ? QIcon(":/zezuza.png") : QIcon(own);
}

}  // namespace

CStayupServiceDlg::CStayupServiceDlg(const std::string& folder) : m_supervisor(folder) {
    connect(&m_checkTimer, &QTimer::timeout, this, [this] { m_supervisor.check(); });
    connect(&m_reloadTimer, &QTimer::timeout, this, [this] { m_supervisor.reload(); });
    m_checkTimer.start(10s);
    m_supervisor.check();
    m_reloadTimer.start(13s);

    Language language(folder);
    auto text = [&](const char* key) {
        return QString::fromStdString(language.TranslateText(key));
    };
    connect(m_menu.addAction(text("Exit PLX")), &QAction::triggered, this, [this] { OnClose(); });
    m_trayIcon.setContextMenu(&m_menu);
    m_trayIcon.setIcon(loadIcon(folder));
    m_trayIcon.setToolTip(text("PLX"));
    // A tray that is not there yet gets the icon when it comes.
    if (QGuiApplication::platformName() != "offscreen") m_trayIcon.show();
}

void CStayupServiceDlg::OnClose() {
    m_trayIcon.hide();
    m_reloadTimer.stop();
    m_checkTimer.stop();
    m_supervisor.close();
    QCoreApplication::quit();
}
