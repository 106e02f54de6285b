#include "tools/zezuza/MyService.h"

#include <stdlib.h>

#include <QApplication>

#include "platform/windows/ProfileFile.h"
#include "tools/zezuza/StayupServiceDlg.h"

using namespace std::chrono_literals;

namespace {

std::string readServiceName(const std::string& folder) {
    windows::ProfileFile config(ConfigFilePath(folder));
    std::string name = config.read("ServiceInfo", "ServiceName");
    if (!name.empty()) return name;
    name = "Stayup";
    config.write("ServiceInfo", "ServiceName", name);
    return name;
}

// A display that ends takes its programs along, so only a watchdog that a person sees uses
// one. It works without, too.
const char* platformPlugins(bool shown) {
    return shown && (getenv("DISPLAY") || getenv("WAYLAND_DISPLAY")) ? "xcb;wayland;offscreen"
                                                                     : "offscreen";
}

}  // namespace

CMyService::CMyService(const std::string& folder)
    : CNTService(readServiceName(folder)), m_folder(folder) {}

void CMyService::Run(bool shown) {
    status().SetStatus(ServicePhase::Running, 3000ms);
    std::string arguments[] = {"zezuza", "-platform", platformPlugins(shown)};
    char* list[] = {arguments[0].data(), arguments[1].data(), arguments[2].data(), nullptr};
    int count = 3;
    QApplication application(count, list);
    QApplication::setQuitOnLastWindowClosed(false);
    CStayupServiceDlg dialog(m_folder);
    setDialog(&dialog);
    QApplication::exec();
    setDialog(nullptr);
}

void CMyService::setDialog(CStayupServiceDlg* dialog) {
    std::lock_guard guard(m_lock);
    m_dialog = dialog;
    if (dialog && m_stopped)
        QMetaObject::invokeMethod(
            dialog, [dialog] { dialog->OnClose(); }, Qt::QueuedConnection);
}

void CMyService::Stop() {
    status().SetStatus(ServicePhase::StopPending, 5000ms);
    std::lock_guard guard(m_lock);
    m_stopped = true;
    if (CStayupServiceDlg* dialog = m_dialog)
        QMetaObject::invokeMethod(
            dialog, [dialog] { dialog->OnClose(); }, Qt::QueuedConnection);
}
