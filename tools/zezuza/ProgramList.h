#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/windows/ProfileText.h"

// One program that config.ini lists: the one whose process is looked for, and the one that
// is started when there is none.
struct ProgramInfo {
    std::string watch;
    std::string launch;
    std::string parameters;
    int enabled = 0;

    bool operator==(const ProgramInfo&) const = default;
};

// The same with the programs' files.
struct ProgramRunInfo {
    std::string watch;
    std::string watchPath;
    std::string launchPath;
    std::string parameters;
    bool enabled = false;
};

// An entry "watch:launch:parameters:enabled"; nothing when it is incomplete.
std::optional<ProgramInfo> parseProgram(std::string_view entry);

// The valid entries of config.ini, in their order.
std::vector<ProgramInfo> LoadProgramList(const windows::ProfileText& config);

// The file that a name in an entry means. `folder` is the watchdog's own; a program that
// isn't there yet is expected in it.
std::string ResolveProgramPath(std::string_view path, const std::string& folder);

ProgramRunInfo BuildRunInfo(const ProgramInfo& program, const std::string& folder);
