#pragma once

#include <string>
#include <vector>

#include "platform/windows/ProcessList.h"
#include "tools/zezuza/ProgramList.h"

// Keeps the programs of a folder's config.ini running. It does nothing by itself: its owner
// calls the checks in turn, all on one thread.
class Supervisor {
  public:
    explicit Supervisor(std::string folder);

    // Starts every enabled program that isn't running, and ends further copies of one.
    void check();
    // Takes over a changed list, if config.ini asks for that. Programs no longer listed go on.
    void reload();
    // Ends every listed program, if config.ini asks for that.
    void close();

  private:
    using Copies = std::vector<const windows::Process*>;

    void RefreshProcessList();
    void StartMissingPrograms();
    void KillAllPrograms();

    void setPrograms(std::vector<ProgramInfo> programs);
    Copies copiesOf(const ProgramRunInfo& program) const;
    void endDuplicates(const Copies& copies) const;
    void start(const ProgramRunInfo& program) const;

    std::string m_folder;
    bool m_show;  // programs get the watchdog's terminal
    std::vector<ProgramInfo> m_programs;
    std::vector<ProgramRunInfo> m_runInfo;  // the same entries
    std::vector<windows::Process> m_processes;
};

// The watchdog's settings in its folder.
std::string ConfigFilePath(const std::string& folder);
