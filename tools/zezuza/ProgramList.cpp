#include "tools/zezuza/ProgramList.h"

#include <algorithm>
#include <charconv>
#include <filesystem>

#include "platform/windows/Paths.h"
#include "platform/windows/ShellOpen.h"

namespace fs = std::filesystem;

namespace {

// Keeps a mistyped number of entries from holding up the checks.
constexpr int kMaxPrograms = 4096;

std::string_view trimmed(std::string_view text) {
    size_t begin = text.find_first_not_of(' ');
    if (begin == text.npos) return {};
    return text.substr(begin, text.find_last_not_of(' ') + 1 - begin);
}

int leadingNumber(std::string_view text) {
    text.remove_prefix(std::min(text.find_first_not_of(" \t"), text.size()));
    int number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

}  // namespace

std::optional<ProgramInfo> parseProgram(std::string_view entry) {
    std::string_view fields[3];
    for (std::string_view& field : fields) {
        size_t colon = entry.find(':');
        if (colon == entry.npos) return std::nullopt;
        field = entry.substr(0, colon);
        entry.remove_prefix(colon + 1);
    }
    ProgramInfo program;
    program.watch = trimmed(fields[0]);
    program.launch = trimmed(fields[1]);
    program.parameters = fields[2];
    program.enabled = leadingNumber(entry);
    if (program.watch.empty()) return std::nullopt;
    if (program.launch.empty()) program.launch = program.watch;
    return program;
}

std::vector<ProgramInfo> LoadProgramList(const windows::ProfileText& config) {
    std::vector<ProgramInfo> programs;
    int count = std::min(config.findInt("ProcessList", "ProcessNum", 0), kMaxPrograms);
    for (int index = 0; index < count; ++index) {
        auto entry = config.find("ProcessList", "Process_" + std::to_string(index));
        if (auto program = parseProgram(entry.value_or("")))
            programs.push_back(std::move(*program));
    }
    return programs;
}

std::string ResolveProgramPath(std::string_view path, const std::string& folder) {
    std::string found = windows::findProgram(path, folder);
    return found.empty() ? (fs::path(folder) / windows::localPath(path)).string() : found;
}

ProgramRunInfo BuildRunInfo(const ProgramInfo& program, const std::string& folder) {
    return {program.watch, ResolveProgramPath(program.watch, folder),
            ResolveProgramPath(program.launch, folder), program.parameters, program.enabled != 0};
}
