#include "cfgclient/backend/documents/DataServerConfig.h"

#include <strings.h>

#include <sstream>

#include "platform/windows/Paths.h"

namespace zunp_client {
namespace {

constexpr int kCms = 1;

constexpr struct {
    int type;
    const char* path;
} kPrograms[] = {
    {kCms, "../CMS/cms"},
    {2, "../DMS/DMS"},
    {3, "../MTS/MTS"},
    {4, "../SS/SS"},
    {5, "../VMS/VMS.exe"},
    {6, "../ADS/ADS.exe"},
    {7, "../ADP/ADP.exe"},
    {8, "../ASC/ASC.exe"},
    {9, "../PES/PES.exe"},
    {11, "../MCD_ALARM/MCD_ALARM.exe"},
    {12, "../MCD_DOOR/MCD_DOOR.exe"},
    {13, "../MCD_POWER/MCD_POWER.exe"},
    {14, "../APP_MAIL/APP_MAIL.exe"},
    {15, "../APP_SMS/APP_SMS.exe"},
    {16, "../APP_SS/APP_SS.exe"},
    {17, "../APP_Matrix/APP_Matrix.exe"},
    {18, "../ARS/ARS"},
    {19, "../SearchDevice/SearchDevice.exe"},
    {20, "../PCS/PCS"},
    {21, "../PTS/PTS"},
    {22, "../EAS/EAS"},
    {23, "../WEBCLIENT/webclient/apache-tomcat-6.0.35/bin/startup.bat"},
    {24, "../BindTool/BindTool"},
    {25, "../CfgdeskServer/CfgdeskServer.exe"},
    {26, "../PCPS/PCPS"},
    {27, "../APP_SNAP/APP_SNAP.exe"},
    {28, "../Logarch/Logarch.exe"},
    {29, "../APP_ALARMPUSH/APP_ALARMPUSH.exe"},
};

}  // namespace

int QDataServerConfig::Load(const char* path, int, int*) {
    kbl::DMutexGuard guard(m_lock);
    std::string text;
    if (!windows::readFileWhole(path, text)) return kNoFile;
    m_modified = false;
    m_path = path;
    std::istringstream stream(text);
    for (std::string token; std::getline(stream, token, ' ');)
        for (const auto& program : kPrograms)
            if (strcasecmp(token.c_str(), program.path) == 0) SetValue(program.type, "add");
    return kDone;
}

int QDataServerConfig::Save() {
    kbl::DMutexGuard guard(m_lock);
    std::string text;
    for (const auto& [type, path] : m_installed)
        if (!path.empty()) text += path + " ";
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
