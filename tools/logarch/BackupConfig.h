#pragma once

#include <chrono>
#include <string>
#include <vector>

// One directory whose logs are archived.
struct BackupItem {
    std::string tag;      // begins the archives' names
    std::string logPath;  // these end in a separator
    std::string backupPath;
};

// What Logarch.xml in the current folder asks for.
class CBackupConfig {
  public:
    // `programFolder` holds the archiver, and what relative paths name.
    explicit CBackupConfig(std::string programFolder);

    void ResetDefaults();
    // True when the whole file was read. What came before a fault in it counts. A fault is
    // told on standard error, once.
    bool LoadConfig();

    std::chrono::seconds checkInterval() const { return m_checkInterval; }
    std::chrono::seconds actionInterval() const { return m_actionInterval; }
    unsigned actionThreshold() const { return m_actionThreshold; }
    const std::vector<BackupItem>& items() const { return m_items; }
    const std::string& programFolder() const { return m_programFolder; }

  private:
    std::string resolvePath(const std::string& path) const;
    void tell(const std::string& fault);

    std::string m_programFolder;
    std::chrono::seconds m_checkInterval;   // between two runs
    std::chrono::seconds m_actionInterval;  // the pause after so many files:
    unsigned m_actionThreshold;
    std::vector<BackupItem> m_items;
    std::string m_fault;  // the last that was told; empty: none
};
