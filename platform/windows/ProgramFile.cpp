#include "platform/windows/ProgramFile.h"

#include <time.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <tuple>

namespace fs = std::filesystem;

namespace windows {
namespace {

bool isBefore(const timespec& a, const timespec& b) {
    return std::tie(a.tv_sec, a.tv_nsec) < std::tie(b.tv_sec, b.tv_nsec);
}

// Whether a word of the process's command is that path. Links in its last place stay apart.
bool names(const Process& process, const std::string& word, const fs::path& program) {
    if (word.find('/') == word.npos || fs::path(word).filename() != program.filename())
        return false;
    std::error_code error;
    fs::path folder = "/proc/" + std::to_string(process.id) + "/cwd";
    return word == program ||
           fs::equivalent((folder / word).parent_path(), program.parent_path(), error);
}

bool wasStartedAs(const Process& process, const std::string& program) {
    if (names(process, process.startedBy, program)) return true;
    // Some programs turn their command into a title: "server: listens /srv/server".
    std::istringstream title(process.startedBy);
    for (std::string word; title >> word;)
        if (names(process, word, program)) return true;
    return false;
}

// The name of the program that runs a script: its first line tells, else it is the shell.
std::string interpreterOf(const std::string& script) {
    std::string line;
    std::getline(std::ifstream(script), line);
    if (line.starts_with("\177ELF")) return {};
    if (!line.starts_with("#!")) return "sh";
    std::istringstream words(line.substr(2));
    for (std::string word; words >> word;) {
        std::string name = fs::path(word).filename();
        // "env" only looks for the program that follows it.
        if (word[0] != '-' && name != "env") return name;
    }
    return {};
}

// Processes know their begin in ticks since the system's start.
timespec beginOf(const Process& process) {
    timespec now, running;
    clock_gettime(CLOCK_REALTIME, &now);
    clock_gettime(CLOCK_BOOTTIME, &running);
    const auto ticks = static_cast<uint64_t>(sysconf(_SC_CLK_TCK));
    constexpr int64_t kSecond = 1'000'000'000;
    const auto begin = static_cast<int64_t>(process.started * (kSecond / ticks));
    const int64_t time =
        (now.tv_sec - running.tv_sec) * kSecond + now.tv_nsec - running.tv_nsec + begin;
    return {time / kSecond, time % kSecond};
}

}  // namespace

ProgramFile::ProgramFile(const std::string& path) : m_path(path), m_file(fileId(path.c_str())) {
    std::error_code error;
    m_target = fs::weakly_canonical(path, error);
    m_isLink = fs::is_symlink(path, error);
    for (auto read : {lstat, stat}) {
        struct stat status {};
        if (read(path.c_str(), &status) == 0)
            m_changed = std::max(m_changed, status.st_ctim, isBefore);
    }
}

bool ProgramFile::isSameFile(const Process& process) const {
    if (!process.file || !m_file) return true;  // as far as can be told
    return process.file == m_file || isBefore(beginOf(process), m_changed);
}

bool ProgramFile::isRunBy(const Process& process) const {
    if (runsScript(process, m_path)) return true;
    const bool named = (!m_isLink && process.path == m_target) || wasStartedAs(process, m_path);
    return named && isSameFile(process);
}

bool runsScript(const Process& process, const std::string& script) {
    return names(process, process.script, script) &&
           interpreterOf(script) == fs::path(process.startedBy).filename();
}

}  // namespace windows
