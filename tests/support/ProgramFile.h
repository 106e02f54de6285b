#pragma once

#include <filesystem>
#include <string>

#include "tests/support/TempFolder.h"

// Writes an executable file into a test's folder, and returns its path.
inline std::string writeProgram(const TempFolder& folder, const std::string& name,
                                const std::string& text) {
    std::string path = folder.write(name, text);
    std::filesystem::permissions(path, std::filesystem::perms::owner_all);
    return path;
}

// A shell script that adds a line with its folder and each argument in <> to `record`.
inline std::string recorderScript(const std::string& record) {
    return "#!/bin/sh\n{ printf '%s' \"${PWD##*/}\"; printf ' <%s>' \"$@\"; echo; } >> '" + record +
           "'\n";
}
