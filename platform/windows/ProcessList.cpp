#include "platform/windows/ProcessList.h"

#include <fcntl.h>
#include <limits.h>
#include <signal.h>
#include <stdio.h>
#include <strings.h>
#include <unistd.h>

extern "C" {  // which the header of this C library forgets
#include <sys/pidfd.h>
}

#include <charconv>
#include <filesystem>

namespace windows {
namespace {

constexpr char kProc[] = "/proc";

// Reads up to `size` bytes of a small file of /proc.
std::string_view readEntry(int id, const char* name, char* buffer, size_t size) {
    char path[64];
    snprintf(path, sizeof path, "%s/%d/%s", kProc, id, name);
    int file = open(path, O_RDONLY | O_CLOEXEC);
    if (file < 0) return {};
    ssize_t count = read(file, buffer, size);
    close(file);
    return {buffer, static_cast<size_t>(count < 0 ? 0 : count)};
}

// The program's file. That of another user's process can be closed to us; its name is
// then what it was started by.
std::string programOf(int id) {
    char path[64];
    char target[PATH_MAX];
    snprintf(path, sizeof path, "%s/%d/exe", kProc, id);
    if (ssize_t length = readlink(path, target, sizeof target); length > 0) {
        std::string_view program(target, static_cast<size_t>(length));
        // A program replaced on disk still runs from its old file.
        constexpr std::string_view kReplaced = " (deleted)";
        if (program.ends_with(kReplaced)) program.remove_suffix(kReplaced.size());
        return std::string(program);
    }
    if (errno != EACCES) return {};
    std::string_view command = readEntry(id, "cmdline", target, sizeof target);
    return std::string(command.substr(0, command.find('\0')));
}

bool isCalled(std::string_view path, std::string_view name) {
    constexpr size_t kKept = 15;  // of a file name in a process's name
    path.remove_prefix(path.rfind('/') + 1);
    return path.substr(0, kKept) == name;
}

// A script runs in another program, but the process has the script's name and gets its
// path as an argument.
void preferScript(Process& process, std::string_view name) {
    if (isCalled(process.path, name)) return;
    char buffer[PATH_MAX];
    std::string_view arguments = readEntry(process.id, "cmdline", buffer, sizeof buffer);
    while (!arguments.empty()) {
        std::string_view argument = arguments.substr(0, arguments.find('\0'));
        arguments.remove_prefix(std::min(argument.size() + 1, arguments.size()));
        if (argument.find('/') == argument.npos || !isCalled(argument, name)) continue;
        process.path = argument;
        return;
    }
}

// Parent and start time: the 2nd and 20th field behind the name, which may hold blanks
// and parentheses itself.
bool readStatus(Process& process) {
    char buffer[1024];
    std::string_view text = readEntry(process.id, "stat", buffer, sizeof buffer);
    size_t field = text.rfind(')');
    size_t name = text.find('(') + 1;
    if (field == text.npos || name > field) return false;
    preferScript(process, text.substr(name, field - name));
    auto number = [&](auto& value) {
        std::from_chars(text.data() + field + 1, text.data() + text.size(), value);
    };
    for (int index = 0; index <= 20; ++index) {
        if (index == 2) number(process.parent);
        if (index == 20) number(process.started);
        field = text.find(' ', field + 1);
        if (field == text.npos) return false;
    }
    return true;
}

std::optional<Process> describe(int id) {
    Process process;
    process.id = id;
    process.path = programOf(id);
    if (process.path.empty() || !readStatus(process)) return std::nullopt;
    return process;
}

std::string_view fileName(std::string_view path) {
    path.remove_prefix(path.rfind('/') + 1);
    if (path.size() > 4 && strncasecmp(path.data() + path.size() - 4, ".exe", 4) == 0)
        path.remove_suffix(4);
    return path;
}

}  // namespace

std::vector<Process> runningProcesses() {
    std::vector<Process> processes;
    std::error_code error;
    for (std::filesystem::directory_iterator entry(kProc, error), end; !error && entry != end;
         entry.increment(error)) {
        std::string name = entry->path().filename();
        int id = 0;
        const char* nameEnd = name.data() + name.size();
        if (std::from_chars(name.data(), nameEnd, id).ptr != nameEnd) continue;
        if (auto process = describe(id)) processes.push_back(std::move(*process));
    }
    return processes;
}

std::optional<Process> findProcess(std::string_view name) {
    std::string_view wanted = fileName(name);
    for (Process& process : runningProcesses()) {
        std::string_view found = fileName(process.path);
        if (found.size() == wanted.size() &&
            strncasecmp(found.data(), wanted.data(), found.size()) == 0)
            return std::move(process);
    }
    return std::nullopt;
}

bool killProcess(const Process& process) {
    // The descriptor stays with the process that has the id now, whatever follows.
    int handle = pidfd_open(process.id, 0);
    if (handle < 0) return false;
    std::optional<Process> current = describe(process.id);
    bool same = current && current->started == process.started && current->path == process.path;
    bool killed = same && pidfd_send_signal(handle, SIGKILL, nullptr, 0) == 0;
    close(handle);
    return killed;
}

}  // namespace windows
