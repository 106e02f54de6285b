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
    uint64_t started = 0;  // with the id, names a process for good
    std::string path;      // of its program, or of the script it runs
};

// The running processes whose program can be told, in the system's order. Ended ones
// that still wait for their parent don't count.
std::vector<Process> runningProcesses();

// The first process whose program has this file name, whatever the letter case and
// with or without ".exe".
std::optional<Process> findProcess(std::string_view name);

// Ends a process at once, unless its id has gone to another one or it runs another
// program now. True when it was ended.
bool killProcess(const Process& process);

}  // namespace windows
