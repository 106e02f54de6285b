#include "tools/zezuza/Supervisor.h"

#include <stdio.h>
#include <string.h>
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
    return strcasecmp(name.c_str(), "nginx.exe") == 0 || strcasecmp(name.c_str(), "nginx") == 0;
}

// What is called by its bare name, as programs of the whole system are, may serve any purpose.
bool mayServeOthers(const ProgramRunInfo& program, const Process& copy) {
    return isBareName(program.watch) && isBareName(copy.startedBy);
}

// The process with the names it had when it began. If a shell started it by a relative path, that
// leads elsewhere now where the process has changed its folder, or an update has moved that.
Process asStarted(Process process) {
    const std::string entry = "/proc/" + std::to_string(process.id);
    std::string command, environment;
    windows::readFileWhole(entry + "/cmdline", command);
    windows::readFileWhole(entry + "/environ", environment);
    constexpr std::string_view kFolder("\0PWD=/", 6);
    const size_t found = environment.insert(0, 1, '\0').find(kFolder);
    if (found == environment.npos) return process;
    const std::string before = environment.c_str() + found + kFolder.size() - 1;
    std::error_code error;
    const std::string now = fs::read_symlink(entry + "/cwd", error).string() + "/";
    command.insert(0, 1, '\0');
    for (std::string* name : {&process.startedBy, &process.script}) {
        if (!name->starts_with(now)) continue;
        const std::string relative = name->substr(now.size());
        if (command.find('\0' + relative + '\0') != command.npos) *name = before + "/" + relative;
    }
    return process;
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
    for (auto& [entry, servers] : m_servers)
        std::erase_if(servers,
                      [&](const Process& server) { return !isAmong(m_processes, server); });
}

bool Supervisor::hasMovedServer(const ProgramRunInfo& program) const {
    const windows::ProgramFile file(program.watchPath);
    return std::any_of(m_processes.begin(), m_processes.end(), [&](const Process& process) {
        // PWD may be that of its starter: what an entry names as it stands hasn't moved.
        return file.isRunBy(asStarted(process)) &&
               std::none_of(m_runInfo.begin(), m_runInfo.end(), [&](const ProgramRunInfo& other) {
                   return windows::ProgramFile(other.watchPath).isRunBy(process);
               });
    });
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
        else if (!hasMovedServer(program))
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
