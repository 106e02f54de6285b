#include "cfgclient/backend/documents/DataServerConfig.h"

#include <algorithm>
#include <iterator>
#include <sstream>

#include "platform/windows/LetterCase.h"
#include "platform/windows/Paths.h"

namespace zunp_client {
namespace {

using Server = QDataServerConfig;
struct KnownProgram {
    int type;
    const char* path;
};
constexpr KnownProgram kPrograms[] = {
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
    m_path = path;
    m_installed.clear();  // the file may be another server's
    std::istringstream stream(text);
    for (std::string token; stream >> token;) {
        auto program = std::ranges::find_if(
            kPrograms, [&](const auto& known) { return windows::isSameName(token, known.path); });
        if (program == std::end(kPrograms))
            m_installed.push_back({kOther, token});
        else if (pathOf(program->type).empty())
            m_installed.push_back({program->type, program->path});
    }
    m_modified = std::ranges::any_of(m_installed, [](auto& known) { return known.type != kOther; });
    return kDone;
}

int QDataServerConfig::Save() {
    kbl::DMutexGuard guard(m_lock);
    std::string text;
    for (const Program& program : m_installed) text += program.path + " ";
    return !m_path.empty() && windows::writeFileWhole(m_path, text) ? kDone : kNoFile;
}

int QDataServerConfig::SetValue(int type, const std::string& value) {
    kbl::DMutexGuard guard(m_lock);
    if (value != "add") {
        std::erase_if(m_installed, [&](const Program& program) { return program.type == type; });
        return kDone;
    }
    m_modified = true;
    const auto known = std::ranges::find(kPrograms, type, &KnownProgram::type);
    if (known == std::end(kPrograms) || !pathOf(type).empty()) return kDone;
    // By type, among programs that may stand in another order.
    auto next = std::ranges::find_if(m_installed,
                                     [&](const Program& program) { return program.type > type; });
    m_installed.insert(next, {type, known->path});
    return kDone;
}

int QDataServerConfig::GetValue(int type, std::string& path) {
    kbl::DMutexGuard guard(m_lock);
    path = pathOf(type);
    return kDone;
}

std::string QDataServerConfig::pathOf(int type) const {
    auto program = std::ranges::find(m_installed, type, &Program::type);
    return program == m_installed.end() ? "" : program->path;
}

int QDataServerConfig::IsCmsInstalled() {
    kbl::DMutexGuard guard(m_lock);
    return pathOf(kCms).empty() ? -1 : 0;
}

bool QDataServerConfig::IsModified() {
    kbl::DMutexGuard guard(m_lock);
    return m_modified;
}

}  // namespace zunp_client
