#include "platform/windows/ProgramFile.h"

#include <filesystem>
#include <fstream>
#include <sstream>

namespace fs = std::filesystem;

namespace windows {
namespace {

// Whether the path leads to the program, which is named from the root. Links in its last place
// stay apart.
bool names(const std::string& path, const std::string& program) {
    std::error_code error;
    return path.starts_with('/') &&
           path.ends_with(std::string_view(program).substr(program.rfind('/'))) &&
           fs::equivalent(fs::path(path).parent_path(), fs::path(program).parent_path(), error);
}

// Some programs turn their command into a title: "server: listens /srv/server".
bool isInTitle(const Process& process, const std::string& program) {
    const fs::path folder = "/proc/" + std::to_string(process.id) + "/cwd";
    std::istringstream words(process.startedBy);
    for (std::string word; words >> word;)
        if (word.find('/') != word.npos && names(folder / word, program)) return true;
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

}  // namespace

ProgramFile::ProgramFile(const std::string& path, bool foundByName)
    : m_path(path), m_foundByName(foundByName) {
    std::error_code error;
    m_target = fs::weakly_canonical(m_path, error);
    m_isLink = fs::is_symlink(m_path, error);
}

bool ProgramFile::isRunBy(const Process& process) const {
    if (names(process.startedBy, m_path) || runsScript(process, m_path)) return true;
    // Where another user's program is closed to us, its name has to do.
    if (process.path.starts_with('/')) {
        if (process.path != m_target) return false;
        if (!m_isLink) return true;
    }
    return (m_foundByName && process.startedBy == fs::path(m_path).filename()) ||
           isInTitle(process, m_path);
}

bool runsScript(const Process& process, const std::string& script) {
    return names(process.script, script) &&
           interpreterOf(script) == fs::path(process.startedBy).filename();
}

}  // namespace windows
