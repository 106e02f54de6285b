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

#include <algorithm>
#include <charconv>
#include <filesystem>

#include "platform/windows/ProgramFile.h"

namespace fs = std::filesystem;

namespace windows {
namespace {

constexpr char kProc[] = "/proc";

// Reads up to `size` bytes from the begin of a process's entry.
std::string_view readEntry(int id, const char* name, char* buffer, size_t size) {
    char path[64];
    snprintf(path, sizeof path, "%s/%d/%s", kProc, id, name);
    int file = open(path, O_RDONLY | O_CLOEXEC);
    if (file < 0) return {};
    ssize_t count = read(file, buffer, size);
    close(file);
    return {buffer, static_cast<size_t>(count < 0 ? 0 : count)};
}

std::string_view fileName(std::string_view path) {
    return path.substr(path.rfind('/') + 1);
}

// Takes the text up to the first `end` off the front of `rest`.
std::string_view takeUntil(std::string_view& rest, char end) {
    std::string_view text = rest.substr(0, rest.find(end));
    rest.remove_prefix(std::min(text.size() + 1, rest.size()));
    return text;
}

// The program's file. That of another user's process can be closed to us; its name is
// then what it was started by.
void readProgram(Process& process) {
    char path[64];
    char target[PATH_MAX];
    snprintf(path, sizeof path, "%s/%d/exe", kProc, process.id);
    ssize_t length = readlink(path, target, sizeof target);
    if (length <= 0) {
        if (errno == EACCES) process.path = process.startedBy;
        return;
    }
    std::string_view program(target, static_cast<size_t>(length));
    // A program replaced on disk still runs from its old file.
    constexpr std::string_view kReplaced = " (deleted)";
    if (program.ends_with(kReplaced)) program.remove_suffix(kReplaced.size());
    process.path = program;
    process.file = fileId(path);
}

void readCommand(Process& process) {
    char buffer[PATH_MAX];
    std::string_view rest = readEntry(process.id, "cmdline", buffer, sizeof buffer);
    process.startedBy = takeUntil(rest, '\0');
    readProgram(process);
    while (rest.starts_with('-')) takeUntil(rest, '\0');
    process.script = takeUntil(rest, '\0');
}

// Parent and start time: the 2nd and 20th field behind the name, which may hold blanks
// and parentheses itself.
bool readStatus(Process& process) {
    char buffer[1024];
    std::string_view text = readEntry(process.id, "stat", buffer, sizeof buffer);
    size_t field = text.rfind(')');
    if (field == text.npos) return false;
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

// Nothing for set-user-ID programs: anybody's "su" runs as root while it asks for the password.
std::optional<uid_t> readUser(int id) {
    char path[64];
    snprintf(path, sizeof path, "%s/%d/exe", kProc, id);
    struct stat program {};
    if (stat(path, &program) == 0 && (program.st_mode & S_ISUID)) return std::nullopt;
    constexpr std::string_view kField = "\nUid:\t";
    char buffer[1024];
    std::string_view text = readEntry(id, "status", buffer, sizeof buffer);
    const size_t field = text.find(kField);
    if (field == text.npos) return std::nullopt;
    uid_t user = 0;
    std::from_chars(text.data() + field + kField.size(), text.data() + text.size(), user);
    return user;
}

// The paths of a process in a container mean other files than ours. True as well when we may
// not look.
bool hasOurRoot(int id) {
    char path[64];
    snprintf(path, sizeof path, "%s/%d/root", kProc, id);
    std::optional<FileId> root = fileId(path);
    return !root || root == fileId("/");
}

std::optional<Process> describe(int id) {
    if (!hasOurRoot(id)) return std::nullopt;
    Process process;
    process.id = id;
    readCommand(process);
    if (process.path.empty() || !readStatus(process)) return std::nullopt;
    process.user = readUser(id);
    return process;
}

bool isCalled(std::string_view path, std::string_view wanted) {
    auto plain = [](std::string_view name) {
        bool exe = name.size() > 4 && strncasecmp(name.data() + name.size() - 4, ".exe", 4) == 0;
        return exe ? name.substr(0, name.size() - 4) : name;
    };
    std::string_view name = plain(fileName(path));
    wanted = plain(fileName(wanted));
    return name.size() == wanted.size() &&
           strncasecmp(name.data(), wanted.data(), name.size()) == 0;
}

}  // namespace

std::optional<FileId> fileId(const char* path) {
    struct stat status {};
    if (stat(path, &status) != 0) return std::nullopt;
    return FileId{status.st_dev, status.st_ino};
}

std::vector<Process> runningProcesses() {
    std::vector<Process> processes;
    std::error_code error;
    for (fs::directory_iterator entry(kProc, error), end; !error && entry != end;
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
    for (Process& process : runningProcesses())
        if (isCalled(process.path, name) || isCalled(process.startedBy, name) ||
            (isCalled(process.script, name) && runsScript(process, process.script)))
            return std::move(process);
    return std::nullopt;
}

bool killProcess(const Process& process) {
    // The descriptor stays with the process that has the id now, whatever follows.
    int handle = pidfd_open(process.id, 0);
    if (handle < 0) return false;
    std::optional<Process> current = describe(process.id);
    // A process described while it was being started had no arguments yet.
    bool same = current && current->started == process.started && current->path == process.path &&
                (process.script.empty() || current->script == process.script);
    bool killed = same && pidfd_send_signal(handle, SIGKILL, nullptr, 0) == 0;
    close(handle);
    return killed;
}

}  // namespace windows
