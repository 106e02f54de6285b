#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace windows {

struct Process {
    int id = 0;
    int parent = 0;
    uint64_t started = 0;   // with the id, names a process for good
    std::string path;       // of its program's file
    std::string startedBy;  // that program as its command names it, perhaps by a link
    std::string script;     // the command's next word that is no option
};

// The running processes whose program can be told, in the system's order. Ended ones
// that still wait for their parent don't count.
std::vector<Process> runningProcesses();

// Whether the process's command names this program, which may be a link or a script.
bool wasStartedAs(const Process& process, const std::string& program);

// The first process whose program or script has this file name, whatever the letter case
// and with or without ".exe".
std::optional<Process> findProcess(std::string_view name);

// Ends a process at once, unless its id has gone to another one or it runs another
// program now. True when it was ended.
bool killProcess(const Process& process);

}  // namespace windows
