#include "tools/logarch/Backup.h"

#include <fcntl.h>
#include <stdio.h>
#include <strings.h>
#include <time.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <thread>

#include "platform/windows/Paths.h"
#include "tools/logarch/Archiver.h"
#include "tools/logarch/LogFile.h"
#include "tools/logarch/TrustedFolder.h"

namespace chrono = std::chrono;
namespace fs = std::filesystem;
using namespace std::chrono_literals;

namespace {

chrono::year_month_day localDate(time_t time) {
    tm local{};
    localtime_r(&time, &local);
    return chrono::year(local.tm_year + 1900) / (local.tm_mon + 1) / local.tm_mday;
}

// A clock that was set back must not stop the work until it has caught up.
bool isDue(chrono::sys_seconds now, chrono::sys_seconds last, chrono::seconds interval) {
    return now < last || now - last >= interval;
}

std::vector<fs::path> listLogs(const std::string& folder) {
    std::vector<fs::path> logs;
    std::error_code error;
    for (fs::directory_iterator entry(folder, error), end; !error && entry != end;
         entry.increment(error))
        if (strcasecmp(entry->path().extension().c_str(), ".log") == 0)
            logs.push_back(entry->path());
    std::sort(logs.begin(), logs.end());
    return logs;
}

// A log that is packed but not deleted would be packed again each day.
bool mayDeleteIn(const std::string& folder) {
    return faccessat(AT_FDCWD, folder.c_str(), W_OK, AT_EACCESS) == 0;
}

}  // namespace

std::string archiveName(const BackupItem& item, chrono::year_month_day today) {
    chrono::year_month_day day = chrono::sys_days(today) - chrono::days(1);
    char date[32];
    snprintf(date, sizeof date, "_%04d_%02u_%02u", static_cast<int>(day.year()),
             static_cast<unsigned>(day.month()), static_cast<unsigned>(day.day()));
    return item.backupPath + item.tag + date + ".log.7z";
}

CBackup::CBackup(std::string programFolder, std::function<void(chrono::seconds)> pause)
    : m_config(std::move(programFolder)), m_pause(std::move(pause)) {}

void CBackup::checkSetUp() {
    m_config.LoadConfig();
    findArchiver();
}

bool CBackup::findArchiver() {
    bool found = Archiver(m_config.programFolder()).isInstalled();
    if (!found) tellOnce("There is no 7-Zip, so nothing is archived. Install the package 7zip.");
    return found;
}

void CBackup::tellOnce(const std::string& text) {
    if (m_told.insert(text).second) fprintf(stderr, "%s\n", text.c_str());
}

void CBackup::runCycle(chrono::sys_seconds now) {
    if (isDue(now, m_lastReload, 60s)) {
        m_lastReload = now;
        m_config.ResetDefaults();
        m_config.LoadConfig();
    }
    if (!isDue(now, m_lastRun, m_config.checkInterval())) return;
    m_lastRun = now;
    m_handledFiles = 0;
    if (!findArchiver()) return;
    for (const BackupItem& item : m_config.items()) BackupItemLogs(item, now);
}

void CBackup::BackupItemLogs(const BackupItem& item, chrono::sys_seconds now) {
    TrustedFolder folder(item.logPath);
    if (!folder.strangersLink().empty())
        tellOnce("The logs in " + item.logPath + " are left out: the link " +
                 folder.strangersLink() + " was made by neither root nor its target's owner.");
    std::vector<fs::path> logs = listLogs(folder.path());
    if (!logs.empty() && !mayDeleteIn(folder.path())) {
        tellOnce("The logs in " + item.logPath + " stay: the archiver may not delete them.");
        return;
    }
    for (const fs::path& log : logs) {
        ArchiveLogFile(log, item, now);
        if (++m_handledFiles < m_config.actionThreshold()) continue;
        m_pause(m_config.actionInterval());
        m_handledFiles = 0;
    }
}

void CBackup::ArchiveLogFile(const fs::path& path, const BackupItem& item,
                             chrono::sys_seconds now) const {
    chrono::year_month_day today = localDate(chrono::system_clock::to_time_t(now));
    LogFile log(path);
    if (!log.isUnused() || localDate(log.written()) >= today) return;
    if (Archiver(m_config.programFolder()).add(archiveName(item, today), path.filename(), log))
        log.deleteUnchanged();
}

void RunBackupLoop() {
    CBackup backup(windows::programFolder(), [](auto time) { std::this_thread::sleep_for(time); });
    backup.checkSetUp();
    std::this_thread::sleep_for(60s);
    for (;;) {
        std::this_thread::sleep_for(1s);
        backup.runCycle(chrono::floor<chrono::seconds>(chrono::system_clock::now()));
    }
}
