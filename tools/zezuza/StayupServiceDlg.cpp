#include "tools/zezuza/StayupServiceDlg.h"

#include <QCoreApplication>
#include <chrono>

using namespace std::chrono_literals;

CStayupServiceDlg::CStayupServiceDlg(const std::string& folder, bool shown) : m_supervisor(folder) {
    connect(&m_checkTimer, &QTimer::timeout, this, [this] { m_supervisor.check(); });
    connect(&m_reloadTimer, &QTimer::timeout, this, [this] { m_supervisor.reload(); });
    m_checkTimer.start(10s);
    m_supervisor.check();
    m_reloadTimer.start(13s);
    if (shown) m_trayIcon.emplace(folder);
}

void CStayupServiceDlg::OnClose() {
    m_trayIcon.reset();
    m_reloadTimer.stop();
    m_checkTimer.stop();
    m_supervisor.close();
    QCoreApplication::quit();
}
