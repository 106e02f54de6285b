#include "platform/windows/ProcessList.h"

#include <fcntl.h>
#include <limits.h>
#include <signal.h>
#include <strings.h>
#include <sys/stat.h>
#include <unistd.h>

extern "C" {  // which the header of this C library forgets
#include <sys/pidfd.h>
}

#include <algorithm>
#include <charconv>
#include <filesystem>

#include "platform/windows/LetterCase.h"
#include "platform/windows/ProgramFile.h"

namespace fs = std::filesystem;

namespace windows {
namespace {

// Reads up to `size` bytes from the begin of a file.
std::string_view readBegin(const std::string& path, char* buffer, size_t size) {
    int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0) return {};
    ssize_t count = read(file, buffer, size);
    close(file);
    return {buffer, static_cast<size_t>(count < 0 ? 0 : count)};
}

// Empty, with errno, when it can't be read.
std::string linkTarget(const std::string& path) {
    char target[PATH_MAX];
    const ssize_t length = readlink(path.c_str(), target, sizeof target);
    return {target, static_cast<size_t>(length < 0 ? 0 : length)};
}

// The processes or threads that have an entry in this folder.
std::vector<int> idsIn(const std::string& folder) {
    std::vector<int> ids;
    std::error_code error;
    for (fs::directory_iterator entry(folder, error), end; !error && entry != end;
         entry.increment(error)) {
        std::string name = entry->path().filename();
        int id = 0;
        const char* nameEnd = name.data() + name.size();
        if (std::from_chars(name.data(), nameEnd, id).ptr == nameEnd) ids.push_back(id);
    }
    return ids;
}

// The folder that tells about a process: its own, or that of a thread that still runs when the
// main one has ended. Empty when all have.
std::string entryOf(int id) {
    const std::string process = "/proc/" + std::to_string(id);
    auto runs = [](const std::string& entry) {
        return !linkTarget(entry + "/exe").empty() || errno == EACCES;
    };
    if (runs(process)) return process;
    const std::string threads = process + "/task/";
    for (int thread : idsIn(threads))
        if (std::string entry = threads + std::to_string(thread); runs(entry)) return entry;
    return {};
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
std::string readProgram(const std::string& entry, const std::string& startedBy) {
    std::string program = linkTarget(entry + "/exe");
    if (program.empty()) return startedBy;
    // A program replaced on disk still runs from its old file.
    constexpr std::string_view kReplaced = " (deleted)";
    if (program.ends_with(kReplaced)) program.resize(program.size() - kReplaced.size());
    return program;
}

void readCommand(const std::string& entry, Process& process) {
    char buffer[PATH_MAX];
    std::string_view rest = readBegin(entry + "/cmdline", buffer, sizeof buffer);
    process.startedBy = takeUntil(rest, '\0');
    while (rest.starts_with('-')) takeUntil(rest, '\0');
    process.script = takeUntil(rest, '\0');
    process.path = readProgram(entry, process.startedBy);

    // Who was started inside another root names files below that; who went there later doesn't.
    std::string root = linkTarget(entry + "/root");
    if (!process.path.starts_with(root + "/")) root.clear();
    auto complete = [&](std::string& name) {
        name = name.starts_with('/') ? root + name : linkTarget(entry + "/cwd") + "/" + name;
    };
    if (process.startedBy.find('/') != std::string::npos) complete(process.startedBy);
    if (!process.script.empty()) complete(process.script);
}

// Parent and start time: the 2nd and 20th field behind the name, which may hold blanks
// and parentheses itself.
bool readStatus(Process& process) {
    char buffer[1024];
    std::string_view text =
        readBegin("/proc/" + std::to_string(process.id) + "/stat", buffer, sizeof buffer);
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
std::optional<uid_t> readUser(const std::string& entry) {
    struct stat program {};
    if (stat((entry + "/exe").c_str(), &program) == 0 && (program.st_mode & S_ISUID))
        return std::nullopt;
    constexpr std::string_view kField = "\nUid:\t";
    char buffer[1024];
    std::string_view text = readBegin(entry + "/status", buffer, sizeof buffer);
    const size_t field = text.find(kField);
    if (field == text.npos) return std::nullopt;
    uid_t user = 0;
    std::from_chars(text.data() + field + kField.size(), text.data() + text.size(), user);
    return user;
}

// The paths of a process in a container mean other files than ours. A root of its own alone
// makes no container, nor do mounts: services have these for safety. False when we may not look.
bool isInContainer(const std::string& entry) {
    auto differs = [&](const std::string& name) {
        std::error_code error;
        return !fs::equivalent(entry + name, "/proc/self" + name, error) && !error;
    };
    return differs("/ns/mnt") && differs("/root");
}

bool isCalled(std::string_view path, std::string_view wanted) {
    auto plain = [](std::string_view name) {
        bool exe = name.size() > 4 && strncasecmp(name.data() + name.size() - 4, ".exe", 4) == 0;
        return exe ? name.substr(0, name.size() - 4) : name;
    };
    std::string_view name = plain(fileName(path));
    return isSameName(name, plain(fileName(wanted)));
}

}  // namespace

std::optional<Process> findProcess(int id) {
    const std::string entry = entryOf(id);
    if (entry.empty() || isInContainer(entry)) return std::nullopt;
    Process process;
    process.id = id;
    readCommand(entry, process);
    if (process.path.empty() || !readStatus(process)) return std::nullopt;
    process.user = readUser(entry);
    return process;
}

std::vector<Process> runningProcesses() {
    std::vector<Process> processes;
    for (int id : idsIn("/proc"))
        if (auto process = findProcess(id)) processes.push_back(std::move(*process));
    std::stable_sort(processes.begin(), processes.end(),
                     [](const Process& a, const Process& b) { return a.started < b.started; });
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
    std::optional<Process> current = findProcess(process.id);
    bool same = current && current->isSame(process) && current->path == process.path;
    bool killed = same && pidfd_send_signal(handle, SIGKILL, nullptr, 0) == 0;
    close(handle);
    return killed;
}

}  // namespace windows
