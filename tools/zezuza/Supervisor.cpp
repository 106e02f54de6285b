#include "tools/zezuza/Supervisor.h"

#include <stdio.h>
#include <string.h>

#include <algorithm>
#include <filesystem>
#include <set>

#include "platform/windows/LetterCase.h"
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

bool isAmong(const std::vector<Process>& processes, const Process& wanted) {
    return std::any_of(processes.begin(), processes.end(),
                       [&](const Process& process) { return process.isSame(wanted); });
}

bool isBareName(const std::string& name) {
    return windows::lastSeparator(name) == name.npos;
}

// Several copies of this one program are meant to run.
bool mayRunTwice(const ProgramRunInfo& program) {
    std::string name = fs::path(program.watchPath).filename();
    return windows::isSameName(name, "nginx.exe") || windows::isSameName(name, "nginx");
}

// What is called by its bare name, as programs of the whole system are, may serve any purpose.
bool mayServeOthers(const ProgramRunInfo& program, const Process& copy) {
    return isBareName(program.watch) && isBareName(copy.startedBy);
}

// Where the program of a process lay when a shell started it by a relative path; else empty.
std::string formerPath(const Process& process) {
    const std::string entry = "/proc/" + std::to_string(process.id);
    std::string command, environment;
    windows::readFileWhole(entry + "/cmdline", command);
    windows::readFileWhole(entry + "/environ", environment);
    command.resize(strlen(command.c_str()));
    constexpr std::string_view kFolder("\0PWD=/", 6);
    const size_t folder = environment.insert(0, 1, '\0').find(kFolder);
    if (isBareName(command) || command[0] == '/' || folder == environment.npos) return {};
    return (environment.c_str() + folder + kFolder.size() - 1) + ("/" + command);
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
    findMovedServers();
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
    for (auto* known : {&m_servers, &m_movedServers})
        for (auto& [entry, servers] : *known)
            std::erase_if(servers,
                          [&](const Process& server) { return !isAmong(m_processes, server); });
}

// An update may have moved a server's folder, or led the link to it elsewhere, before this watchdog
// began. That server still writes the same recordings.
// Only asked then, and for entries that have no server: what one leaves behind when it crashes must
// not keep it down.
void Supervisor::findMovedServers() {
    RefreshProcessList();
    for (Process process : m_processes) {
        auto isRun = [&process](const ProgramRunInfo& program) {
            return windows::ProgramFile(program.watchPath).isRunBy(process);
        };
        const std::string former = formerPath(process);
        // Its folder may be that of its starter: what an entry names as it stands hasn't moved.
        if (former.empty() || std::ranges::any_of(m_runInfo, isRun)) continue;
        process.startedBy = former;
        for (const ProgramRunInfo& program : m_runInfo)
            if (isRun(program) && copiesOf(program).empty())
                m_movedServers[program.watch].push_back(process);
    }
}

// Those known before go first, then the oldest.
Supervisor::Copies Supervisor::copiesOf(const ProgramRunInfo& program) {
    Copies known, found;
    const std::vector<Process>& servers = m_servers[program.watch];
    const windows::ProgramFile file(program.watchPath, isBareName(program.watch));
    for (const Process& process : m_processes)
        if (isAmong(servers, process))
            known.push_back(&process);
        else if (file.isRunBy(process))
            found.push_back(&process);
    known.insert(known.end(), found.begin(), found.end());
    return known;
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
        if (!copies.empty())
            keepServers(program, copies);
        else if (m_movedServers[program.watch].empty())
            start(program);
    }
}

// Remembers who runs the program, and ends second copies. A copy that another copy has started is
// neither, but its worker, or on the way to become another program. Each user has copies of their
// own: anybody could start one to have the server ended.
void Supervisor::keepServers(const ProgramRunInfo& program, const Copies& copies) {
    std::vector<Process>& known = m_servers[program.watch];
    std::set<uid_t> users;
    for (const Process* copy : copies) {
        const bool isSingle =
            copy->user && !mayRunTwice(program) && !mayServeOthers(program, *copy);
        if (!isAmong(known, *copy)) {
            const bool isWorker =
                std::any_of(copies.begin(), copies.end(),
                            [&](const Process* other) { return other->id == copy->parent; });
            // One that is only being started has no command yet.
            if (isWorker || (isBareName(program.watch) && copy->startedBy.empty())) continue;
            if (isSingle && users.contains(*copy->user)) {
                windows::killProcess(*copy);
                continue;
            }
            known.push_back(*copy);
        }
        if (isSingle) users.insert(*copy->user);
    }
}

void Supervisor::start(const ProgramRunInfo& program) {
    auto child = windows::shellOpen({program.launchPath, program.parameters,
                                     fs::path(program.launchPath).parent_path(), !m_show});
    // A launcher is no server: it may outlive that, which has to come back then.
    if (!child || program.launchPath != program.watchPath) return;
    if (auto server = windows::findProcess(child->id())) {
        m_servers[program.watch].push_back(*server);
        // It serves the other entries with this program as well.
        if (!mayRunTwice(program)) m_processes.push_back(std::move(*server));
    }
}

void Supervisor::KillAllPrograms() {
    for (const ProgramRunInfo& program : m_runInfo)
        for (const Process* copy : copiesOf(program)) windows::killProcess(*copy);
}
