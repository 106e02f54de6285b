#include "cfgclient/wizard/settings/ModuleSet.h"

#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/shell/Common.h"

namespace {

using Server = zunp_client::QDataServerConfig;
using Watchdog = zunp_client::QDataStayupServiceConfig;

enum class Change { None, Add, Remove };

// A program by its type in the list of installed ones and its field in the watchdog's document.
constexpr struct {
    int serverType;
    int watchdogField;
    Change inMain;
    Change inSub;
} kPrograms[] = {
    {Server::kWebClient, Watchdog::kWebClient, Change::Add, Change::Remove},
    {Server::kCms, Watchdog::kCms, Change::Add, Change::Remove},
    {Server::kVms, Watchdog::kVms, Change::Add, Change::Remove},
    {Server::kAdp, Watchdog::kAdp, Change::Add, Change::Remove},
    {Server::kSearchDevice, Watchdog::kSearchDevice, Change::Add, Change::Remove},
    {Server::kAds, Watchdog::kAds, Change::None, Change::Remove},
    {Server::kAsc, Watchdog::kAsc, Change::None, Change::Remove},
    {Server::kAppMail, Watchdog::kAppMail, Change::None, Change::Remove},
    {Server::kAppSms, Watchdog::kAppSms, Change::None, Change::Remove},
    {Server::kAppSs, Watchdog::kAppSs, Change::None, Change::Remove},
    {Server::kAppMatrix, Watchdog::kAppMatrix, Change::None, Change::Remove},
    {Server::kLogarch, Watchdog::kLogarch, Change::Add, Change::Add},
    {Server::kCfgdeskServer, Watchdog::kCfgdeskServer, Change::Add, Change::Add},
    {Server::kDms, Watchdog::kDms, Change::None, Change::None},
    {Server::kMts, Watchdog::kMts, Change::None, Change::None},
    {Server::kSs, Watchdog::kSs, Change::None, Change::None},
    {Server::kPes, Watchdog::kPes, Change::None, Change::None},
    {Server::kMcdAlarm, Watchdog::kMcdAlarm, Change::None, Change::None},
    {Server::kMcdDoor, Watchdog::kMcdDoor, Change::None, Change::None},
    {Server::kMcdPower, Watchdog::kMcdPower, Change::None, Change::None},
    {Server::kArs, Watchdog::kArs, Change::None, Change::None},
    {Server::kPts, Watchdog::kPts, Change::None, Change::None},
    {Server::kEas, Watchdog::kEas, Change::None, Change::None},
    {Server::kBindTool, Watchdog::kBindTool, Change::None, Change::None},
    {Server::kPcps, Watchdog::kPcps, Change::None, Change::None},
    {Server::kAppSnap, Watchdog::kAppSnap, Change::None, Change::None},
};

}  // namespace

bool isMainServer() {
    return zunp_client::CDataCenter::Instance()->GetServerConfig()->IsCmsInstalled() == 0 &&
           QCommon::IsMainMode();
}

bool IsModuleStarted(int serverType) {
    std::string path;
    zunp_client::CDataCenter::Instance()->GetServerConfig()->GetValue(serverType, path);
    return path.size() > 1;
}

void SetModuleStarted(int serverType, bool start) {
    auto* documents = zunp_client::CDataCenter::Instance();
    documents->GetServerConfig()->SetValue(serverType, start ? "add" : "del");
    for (const auto& program : kPrograms)
        if (program.serverType == serverType)
            documents->GetStayupServiceConfig()->SetValue(program.watchdogField, start ? "1" : "0");
}

void ApplyModuleSet(bool mainServer) {
    for (const auto& program : kPrograms) {
        const Change change = mainServer ? program.inMain : program.inSub;
        if (change != Change::None) SetModuleStarted(program.serverType, change == Change::Add);
    }
}
