#include "cfgclient/backend/documents/IniDocuments.h"

#include <unistd.h>

#include <algorithm>
#include <iterator>

#include "platform/windows/Paths.h"
#include "platform/windows/ProfileFile.h"
#include "platform/windows/ProfileText.h"

namespace zunp_client {
namespace {

constexpr const char* kProcessList = "ProcessList";

// The field of each program entry, by the entry's number.
using Watchdog = QDataStayupServiceConfig;
constexpr int kFieldOfEntry[] = {
    Watchdog::kCms,
    Watchdog::kDms,
    Watchdog::kMts,
    Watchdog::kSs,
    Watchdog::kVms,
    Watchdog::kArs,
    Watchdog::kWebClient,
    Watchdog::kLogarch,
    Watchdog::kPes,
    Watchdog::kMcdAlarm,
    Watchdog::kMcdDoor,
    Watchdog::kMcdPower,
    Watchdog::kAds,
    Watchdog::kAsc,
    Watchdog::kAppMail,
    Watchdog::kAppSms,
    Watchdog::kAppSs,
    Watchdog::kAdp,
    Watchdog::kAppMatrix,
    Watchdog::kSearchDevice,
    Watchdog::kCfgdeskServer,
    Watchdog::kPcps,
    Watchdog::kAppSnap,
    Watchdog::kPts,
    23,
    24,
    25,
    Watchdog::kEas,
    Watchdog::kBindTool,
    19,
};

bool isWritten(int entry) {
    return entry != 24 && entry != 25 && entry != 29;
}

std::string keyOf(int entry) {
    return "Process_" + std::to_string(entry);
}

// A program entry ends in its watch flag, behind the last ":".
std::string withFlag(std::string entry, const std::string& flag) {
    if (!entry.empty() && entry.back() != ':') entry.pop_back();
    return entry + flag;
}

}  // namespace

int QDataStayupServiceConfig::Load(const char* path, int, int*) {
    kbl::DMutexGuard guard(m_lock);
    m_path = path;
    std::string text;
    windows::readFileWhole(m_path, text);
    windows::ProfileText profile(std::move(text));
    m_autoStart.load(profile.find("Config", "AutoStart").value_or(""));
    m_processShow.load(profile.find(kProcessList, "ProcessShow").value_or(""));
    for (int entry = 0; entry < kEntries; ++entry)
        m_flags[entry].load(
            profile.find(kProcessList, keyOf(entry)).value_or("").ends_with('1') ? "1" : "0");
    return kDone;
}

int QDataStayupServiceConfig::Save() {
    kbl::DMutexGuard guard(m_lock);
    std::string text;
    bool exists = access(windows::localPath(m_path).c_str(), F_OK) == 0;
    if (m_path.empty() || (!windows::readFileWhole(m_path, text) && exists)) return kFailed;
    windows::ProfileText profile(std::move(text));
    bool done = true;
    for (int entry = 0; entry < kEntries; ++entry) {
        if (!isWritten(entry) || !m_flags[entry].isChanged()) continue;
        std::string value(profile.find(kProcessList, keyOf(entry)).value_or(""));
        done &= profile.set(kProcessList, keyOf(entry), withFlag(value, m_flags[entry].text()));
    }
    if (m_autoStart.isChanged()) done &= profile.set("Config", "AutoStart", m_autoStart.text());
    if (m_processShow.isChanged())
        done &= profile.set(kProcessList, "ProcessShow", m_processShow.text());
    // A server without a watchdog gets no file for it.
    if (!exists && profile.text().empty()) return kDone;
    return windows::writeFileWhole(m_path, profile.text()) && done ? kDone : kFailed;
}

int QDataStayupServiceConfig::SetValue(int id, const std::string& value) {
    kbl::DMutexGuard guard(m_lock);
    if (id == kAutoStart) m_autoStart.set(value);
    if (id == kProcessShow) m_processShow.set(value);
    const int* found = std::find(std::begin(kFieldOfEntry), std::end(kFieldOfEntry), id);
    if (found != std::end(kFieldOfEntry)) m_flags[found - std::begin(kFieldOfEntry)].set(value);
    return kDone;
}

int QDataStayupServiceConfig::GetValue(int id, std::string& value) {
    kbl::DMutexGuard guard(m_lock);
    if (id == kAutoStart) value = m_autoStart.text();
    if (id == kProcessShow) value = m_processShow.text();
    return kDone;
}

int QDataRecogConfig::Load(const char* path, int, int*) {
    kbl::DMutexGuard guard(m_lock);
    m_path = path;
    std::string text;
    windows::readFileWhole(m_path, text);
    const windows::ProfileText profile(m_codePage.decode(text));
    m_value.load(profile.find("Neib_Char", "Neib").value_or(""));
    return kDone;
}

int QDataRecogConfig::Save() {
    kbl::DMutexGuard guard(m_lock);
    if (m_path.empty()) return kFailed;
    if (!m_value.isChanged()) return kDone;
    const auto value = m_codePage.encode(m_value.text(), CodePage::Lacking::kRefused);
    bool done = value && windows::ProfileFile(m_path).write("Neib_Char", "Neib", *value);
    return done ? kDone : kFailed;
}

int QDataRecogConfig::SetValue(int id, const std::string& value) {
    kbl::DMutexGuard guard(m_lock);
    if (id == kNeib) m_value.set(value);
    return kDone;
}

int QDataRecogConfig::GetValue(int id, std::string& value) {
    kbl::DMutexGuard guard(m_lock);
    if (id == kNeib) value = m_value.text();
    return kDone;
}

}  // namespace zunp_client
