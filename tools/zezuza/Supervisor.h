#pragma once

#include <map>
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
    void findMovedServers();
    Copies copiesOf(const ProgramRunInfo& program);
    void keepServers(const ProgramRunInfo& program, const Copies& copies);
    void start(const ProgramRunInfo& program);

    std::string m_folder;
    bool m_show;  // programs get the watchdog's terminal
    std::vector<ProgramInfo> m_programs;
    std::vector<ProgramRunInfo> m_runInfo;  // the same entries
    std::vector<windows::Process> m_processes;
    // What was once known to run an entry's program does so while it lives, whatever becomes of its
    // file and name. By the entry's first field.
    std::map<std::string, std::vector<windows::Process>> m_servers;
    // While one of these lives, its entry's program isn't started. None is ever ended, nor another
    // for it: only the path by which it was started once speaks for it.
    std::map<std::string, std::vector<windows::Process>> m_movedServers;
};

// The watchdog's settings in its folder.
std::string ConfigFilePath(const std::string& folder);
