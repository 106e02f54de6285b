#pragma once

#include <sys/types.h>

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace windows {

struct Process {
    int id = 0;
    int parent = 0;
    std::optional<uid_t> user{};  // who started it; nothing when its program changes users
    uint64_t started = 0;         // with the id, names a process for good
    std::string path;             // of its program's file, also when that is replaced by now
    std::string startedBy;        // that program as its command names it, perhaps by a link
    std::string script;           // the command's next word that is no option, as a path

    bool isSame(const Process& other) const { return id == other.id && started == other.started; }
};

// The running processes whose program can be told, the oldest first. Ended ones that still
// wait for their parent don't count, nor do those in containers.
std::vector<Process> runningProcesses();

// The one with this id, if it would be listed there.
std::optional<Process> findProcess(int id);

// The first process whose program or script has this file name, whatever the letter case
// and with or without ".exe".
std::optional<Process> findProcess(std::string_view name);

// Ends a process at once, unless its id has gone to another one or it runs another
// program now. True when it was ended.
bool killProcess(const Process& process);

}  // namespace windows
