#include "tools/zezuza/MyService.h"

#include <QCoreApplication>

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

}  // namespace

CMyService::CMyService(const std::string& folder)
    : CNTService(readServiceName(folder)), m_folder(folder) {}

void CMyService::Run(bool shown) {
    status().SetStatus(ServicePhase::Running, 3000ms);
    int count = 0;
    QCoreApplication application(count, nullptr);
    CStayupServiceDlg dialog(m_folder, shown);
    setDialog(&dialog);
    QCoreApplication::exec();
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
