#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace windows {

enum class BatchVerb { Run, ChangeFolder, Delete, Echo, MakeFolders, Pause, Set, Start };

// One line of a .bat file, ready to run.
struct BatchCommand {
    BatchVerb verb = BatchVerb::Run;
    std::string text;    // what follows a built-in command's name; else the whole command
    std::string output;  // the file after ">"; empty: none
};

// Reads a whole script. Throws std::runtime_error, naming the line, for what it does not
// know: a script is never run in part.
std::vector<BatchCommand> parseBatch(std::string_view script);

}  // namespace windows
