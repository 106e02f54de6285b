#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/windows/ChildProcess.h"

namespace windows {

// What the system's shell would open: a program or a .bat file, with its parameters as
// one text. Paths may be in the written form.
struct ShellCommand {
    std::string file;
    std::string parameters{};
    std::string folder{};  // to work in; a relative file is looked for there first
    bool hidden = false;
};

// Starts it, without any shell; nothing when there is no such file or it can't be started.
std::optional<ChildProcess> shellOpen(const ShellCommand& command);

// The file of a program: one with a folder in its name in that place, below `folder` when
// relative; a bare name in `folder`, then along PATH. Empty when there is none.
std::string findProgram(std::string_view name, const std::string& folder);

// A .bat file is no program of this system: lets the one that runs them start in its place. That
// stands beside the programs that open such files, if BATCHRUN doesn't name it.
void useBatchRunner(Launch& launch);

// A command's parameters: blanks divide them, except between double quotes. A backslash
// has no meaning of its own, as paths end in one.
std::vector<std::string> splitArguments(std::string_view text);

}  // namespace windows
