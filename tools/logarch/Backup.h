#pragma once

#include <chrono>
#include <filesystem>
#include <functional>
#include <set>
#include <string>

#include "tools/logarch/BackupConfig.h"

// Moves logs that were last written before today into one archive a day for each item.
class CBackup {
  public:
    // `pause` keeps the load low between the files.
    CBackup(std::string programFolder, std::function<void(std::chrono::seconds)> pause);

    // Tells at once what is missing; the first tick comes late.
    void checkSetUp();
    // One tick: reads the configuration again and archives, each when it is time to.
    void runCycle(std::chrono::sys_seconds now);

  private:
    void BackupItemLogs(const BackupItem& item, std::chrono::sys_seconds now);
    void ArchiveLogFile(const std::filesystem::path& path, const BackupItem& item,
                        std::chrono::sys_seconds now) const;

    bool findArchiver();
    void tellOnce(const std::string& text);

    CBackupConfig m_config;
    std::function<void(std::chrono::seconds)> m_pause;
    std::chrono::sys_seconds m_lastRun{};
    std::chrono::sys_seconds m_lastReload{};
    unsigned m_handledFiles = 0;  // since the last pause
    std::set<std::string> m_told;
};

// The day's archive of an item, which carries the day before.
std::string archiveName(const BackupItem& item, std::chrono::year_month_day today);

// The program's work; never returns.
[[noreturn]] void RunBackupLoop();
