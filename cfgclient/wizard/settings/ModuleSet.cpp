#include "cfgclient/wizard/settings/ModuleSet.h"

#include "cfgclient/backend/documents/DataCenter.h"
#include "cfgclient/shell/Common.h"

namespace {

enum class Change { None, Add, Remove };

// A program by its type in the list of installed ones and its field in the watchdog's document.
constexpr struct {
    int serverType;
    int watchdogField;
    Change inMain;
    Change inSub;
} kPrograms[] = {
    {23, 7, Change::Add, Change::Remove},    // web client
    {1, 1, Change::Add, Change::Remove},     // CMS
    {5, 5, Change::Add, Change::Remove},     // VMS
    {7, 20, Change::Add, Change::Remove},    // ADP
    {19, 27, Change::Add, Change::Remove},   // SearchDevice
    {6, 14, Change::None, Change::Remove},   // ADS
    {8, 15, Change::None, Change::Remove},   // ASC
    {14, 16, Change::None, Change::Remove},  // APP_MAIL
    {15, 17, Change::None, Change::Remove},  // APP_SMS
    {16, 18, Change::None, Change::Remove},  // APP_SS
    {17, 21, Change::None, Change::Remove},  // APP_Matrix
    {28, 8, Change::Add, Change::Add},       // log archiver
    {25, 29, Change::Add, Change::Add},      // configuration agent
};

}  // namespace

bool isMainServer() {
    return zunp_client::CDataCenter::Instance()->GetServerConfig()->IsCmsInstalled() == 0 &&
           QCommon::IsMainMode();
}

void ApplyModuleSet(bool mainServer) {
    auto* documents = zunp_client::CDataCenter::Instance();
    for (const auto& program : kPrograms) {
        const Change change = mainServer ? program.inMain : program.inSub;
        if (change == Change::None) continue;
        const bool add = change == Change::Add;
        documents->GetServerConfig()->SetValue(program.serverType, add ? "add" : "del");
        documents->GetStayupServiceConfig()->SetValue(program.watchdogField, add ? "1" : "0");
    }
}
