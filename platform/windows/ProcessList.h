#pragma once

#include <sys/stat.h>

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace windows {

// Names a file whatever paths lead to it.
struct FileId {
    dev_t device;
    ino_t number;
    bool operator==(const FileId&) const = default;
};
// Of the file that a path leads to, through links; nothing when we can't reach it.
std::optional<FileId> fileId(const char* path);

struct Process {
    int id = 0;
    int parent = 0;
    std::optional<uid_t> user{};   // who started it; nothing when its program changes users
    uint64_t started = 0;          // with the id, names a process for good
    std::string path;              // of its program's file
    std::optional<FileId> file{};  // the same; nothing when it is closed to us
    std::string startedBy;         // that program as its command names it, perhaps by a link
    std::string script;            // the command's next word that is no option
};

// The running processes whose program can be told, in the system's order. Ended ones
// that still wait for their parent don't count, nor do those in containers.
std::vector<Process> runningProcesses();

// The first process whose program or script has this file name, whatever the letter case
// and with or without ".exe".
std::optional<Process> findProcess(std::string_view name);

// Ends a process at once, unless its id has gone to another one or it runs another
// program now. True when it was ended.
bool killProcess(const Process& process);

}  // namespace windows
