#include "tools/zezuza/Supervisor.h"

#include <stdio.h>
#include <strings.h>

#include <algorithm>
#include <filesystem>
#include <set>

#include "platform/windows/Paths.h"
#include "platform/windows/ProgramFile.h"
#include "platform/windows/ShellOpen.h"

namespace fs = std::filesystem;
using windows::Process;

namespace {

windows::ProfileText readConfig(const std::string& folder) {
    std::string text;
    windows::readFileWhole(ConfigFilePath(folder), text);
    return windows::ProfileText(std::move(text));
}

// Several copies of this one are meant to run.
bool mayRunTwice(const std::string& path) {
    std::string name = fs::path(path).filename();
    return strcasecmp(name.c_str(), "nginx.exe") == 0 || strcasecmp(name.c_str(), "nginx") == 0;
}

}  // namespace

std::string ConfigFilePath(const std::string& folder) {
    return folder + "/config.ini";
}

Supervisor::Supervisor(std::string folder) : m_folder(std::move(folder)) {
    windows::ProfileText config = readConfig(m_folder);
    m_show = config.findInt("ProcessList", "ProcessShow", 0) != 0;
    setPrograms(LoadProgramList(config));
    if (m_programs.empty())
        fprintf(stderr, "There is no program to watch: %s lists none. See config.ini.sample.\n",
                ConfigFilePath(m_folder).c_str());
}

void Supervisor::check() {
    RefreshProcessList();
    StartMissingPrograms();
}

void Supervisor::reload() {
    windows::ProfileText config = readConfig(m_folder);
    if (config.findInt("Setup", "TakeEffectAtOnce", 0) == 0) return;
    std::vector<ProgramInfo> programs = LoadProgramList(config);
    if (programs != m_programs) setPrograms(std::move(programs));
}

void Supervisor::close() {
    if (readConfig(m_folder).findInt("Setup", "ExitProcOnClose", 0) == 0) return;
    RefreshProcessList();
    KillAllPrograms();
}

void Supervisor::setPrograms(std::vector<ProgramInfo> programs) {
    m_programs = std::move(programs);
    m_runInfo.clear();
    for (const ProgramInfo& program : m_programs)
        m_runInfo.push_back(BuildRunInfo(program, m_folder));
}

void Supervisor::RefreshProcessList() {
    windows::ChildProcess::reap();
    m_processes = windows::runningProcesses();
}

Supervisor::Copies Supervisor::copiesOf(const ProgramRunInfo& program) const {
    Copies copies;
    const windows::ProgramFile file(program.watchPath);
    for (const Process& process : m_processes)
        if (file.isRunBy(process)) copies.push_back(&process);
    return copies;
}

void Supervisor::StartMissingPrograms() {
    for (size_t index = 0; index < m_programs.size(); ++index) {
        ProgramRunInfo& program = m_runInfo[index];
        if (!program.enabled) continue;
        Copies copies = copiesOf(program);
        if (copies.empty()) {
            // Its file may have appeared meanwhile, under a name that fits the entry too.
            program = BuildRunInfo(m_programs[index], m_folder);
            copies = copiesOf(program);
        }
        if (copies.empty())
            start(program);
        else if (!mayRunTwice(program.watchPath))
            endDuplicates(copies);
    }
}

// A copy that another copy has started is its worker, or on the way to become another program;
// only copies that stand alone are counted. Each user has copies of their own: anybody could start
// one to have the server ended.
void Supervisor::endDuplicates(const Copies& copies) const {
    std::set<uid_t> users;
    for (const Process* copy : copies) {
        bool worker = std::any_of(copies.begin(), copies.end(),
                                  [&](const Process* other) { return other->id == copy->parent; });
        if (!worker && copy->user && !users.insert(*copy->user).second) windows::killProcess(*copy);
    }
}

void Supervisor::start(const ProgramRunInfo& program) const {
    windows::shellOpen({program.launchPath, program.parameters,
                        fs::path(program.launchPath).parent_path(), !m_show});
}

void Supervisor::KillAllPrograms() {
    for (const ProgramRunInfo& program : m_runInfo)
        for (const Process* copy : copiesOf(program)) windows::killProcess(*copy);
}
