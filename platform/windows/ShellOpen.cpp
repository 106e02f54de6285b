#include "platform/windows/ShellOpen.h"

#include <stdlib.h>
#include <strings.h>
#include <sys/stat.h>

#include <filesystem>

#include "platform/windows/Paths.h"

namespace fs = std::filesystem;

namespace windows {
namespace {

bool isFile(const std::string& path) {
    struct stat status {};
    return stat(path.c_str(), &status) == 0 && S_ISREG(status.st_mode);
}

}  // namespace

std::string findProgram(std::string_view name, const std::string& folder) {
    if (name.empty()) return {};
    std::error_code error;
    fs::path base = fs::absolute(localPath(folder), error);
    std::string found = localProgram((base / localPath(name)).string());
    if (isFile(found)) return found;
    if (lastSeparator(name) != name.npos) return {};

    const char* places = getenv("PATH");
    std::string_view rest = places ? places : "/usr/local/bin:/usr/bin:/bin";
    while (!rest.empty()) {
        std::string_view place = rest.substr(0, rest.find(':'));
        rest.remove_prefix(std::min(place.size() + 1, rest.size()));
        if (place.empty()) continue;
        std::string_view stem = name;
        if (name.size() > 4 && strncasecmp(name.data() + name.size() - 4, ".exe", 4) == 0)
            stem.remove_suffix(4);
        for (std::string_view form : {name, stem})
            if (std::string path = fs::path(place) / form; isFile(path)) return path;
    }
    return {};
}

std::vector<std::string> splitArguments(std::string_view text) {
    std::vector<std::string> arguments;
    bool quoted = false;
    bool inside = false;
    for (char c : text) {
        if (!quoted && (c == ' ' || c == '\t')) {
            inside = false;
            continue;
        }
        if (!inside) arguments.emplace_back();
        inside = true;
        if (c == '"')
            quoted = !quoted;
        else
            arguments.back() += c;
    }
    return arguments;
}

void useBatchRunner(Launch& launch) {
    if (strcasecmp(fs::path(launch.program).extension().c_str(), ".bat") != 0) return;
    launch.arguments.insert(launch.arguments.begin(), launch.program);
    const char* set = getenv("BATCHRUN");
    launch.program = set ? set : findProgram("batchrun", programFolder());
}

std::optional<ChildProcess> shellOpen(const ShellCommand& command) {
    Launch launch;
    launch.program = findProgram(command.file, command.folder);
    launch.arguments = splitArguments(command.parameters);
    launch.folder = localPath(command.folder);
    launch.silent = command.hidden;
    if (launch.program.empty()) return std::nullopt;
    useBatchRunner(launch);
    return ChildProcess::start(launch);
}

}  // namespace windows
