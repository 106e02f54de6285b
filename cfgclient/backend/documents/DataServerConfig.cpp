#include "cfgclient/backend/documents/DataServerConfig.h"

#include <strings.h>

#include <algorithm>
#include <iterator>
#include <sstream>

#include "platform/windows/Paths.h"

namespace zunp_client {
namespace {

using Server = QDataServerConfig;
constexpr struct {
    int type;
    const char* path;
} kPrograms[] = {
    {Server::kCms, "../CMS/cms"},
    {Server::kDms, "../DMS/DMS"},
    {Server::kMts, "../MTS/MTS"},
    {Server::kSs, "../SS/SS"},
    {Server::kVms, "../VMS/VMS.exe"},
    {Server::kAds, "../ADS/ADS.exe"},
    {Server::kAdp, "../ADP/ADP.exe"},
    {Server::kAsc, "../ASC/ASC.exe"},
    {Server::kPes, "../PES/PES.exe"},
    {Server::kMcdAlarm, "../MCD_ALARM/MCD_ALARM.exe"},
    {Server::kMcdDoor, "../MCD_DOOR/MCD_DOOR.exe"},
    {Server::kMcdPower, "../MCD_POWER/MCD_POWER.exe"},
    {Server::kAppMail, "../APP_MAIL/APP_MAIL.exe"},
    {Server::kAppSms, "../APP_SMS/APP_SMS.exe"},
    {Server::kAppSs, "../APP_SS/APP_SS.exe"},
    {Server::kAppMatrix, "../APP_Matrix/APP_Matrix.exe"},
    {Server::kArs, "../ARS/ARS"},
    {Server::kSearchDevice, "../SearchDevice/SearchDevice.exe"},
    {Server::kPcs, "../PCS/PCS"},
    {Server::kPts, "../PTS/PTS"},
    {Server::kEas, "../EAS/EAS"},
    {Server::kWebClient, "../WEBCLIENT/webclient/apache-tomcat-6.0.35/bin/startup.bat"},
    {Server::kBindTool, "../BindTool/BindTool"},
    {Server::kCfgdeskServer, "../CfgdeskServer/CfgdeskServer.exe"},
    {Server::kPcps, "../PCPS/PCPS"},
    {Server::kAppSnap, "../APP_SNAP/APP_SNAP.exe"},
    {Server::kLogarch, "../Logarch/Logarch.exe"},
    {Server::kAppAlarmPush, "../APP_ALARMPUSH/APP_ALARMPUSH.exe"},
};

}  // namespace

int QDataServerConfig::Load(const char* path, int, int*) {
    kbl::DMutexGuard guard(m_lock);
    std::string text;
    if (!windows::readFileWhole(path, text)) return kNoFile;
    m_modified = false;
    m_path = path;
    m_installed.clear();  // the file may be another server's
    m_others.clear();
    std::istringstream stream(text);
    for (std::string token; stream >> token;) {
        auto program = std::ranges::find_if(
            kPrograms, [&](const auto& known) { return !strcasecmp(token.c_str(), known.path); });
        if (program != std::end(kPrograms))
            SetValue(program->type, "add");
        else
            m_others += token + " ";
    }
    return kDone;
}

int QDataServerConfig::Save() {
    kbl::DMutexGuard guard(m_lock);
    std::string text;
    for (const auto& [type, path] : m_installed)
        if (!path.empty()) text += path + " ";
    text += m_others;
    return !m_path.empty() && windows::writeFileWhole(m_path, text) ? kDone : kNoFile;
}

int QDataServerConfig::SetValue(int type, const std::string& value) {
    kbl::DMutexGuard guard(m_lock);
    std::string& path = m_installed[type];
    path.clear();
    if (value != "add") return kDone;
    for (const auto& program : kPrograms)
        if (program.type == type) path = program.path;
    m_modified = true;
    return kDone;
}

int QDataServerConfig::GetValue(int type, std::string& path) {
    kbl::DMutexGuard guard(m_lock);
    path = m_installed[type];
    return kDone;
}

int QDataServerConfig::IsCmsInstalled() {
    kbl::DMutexGuard guard(m_lock);
    return m_installed[kCms].size() > 1 ? 0 : -1;
}

bool QDataServerConfig::IsModified() {
    kbl::DMutexGuard guard(m_lock);
    return m_modified;
}

}  // namespace zunp_client
