#pragma once

#include <string_view>

namespace windows {

// Runs the lines of a .bat file in this process's working folder and environment, which
// they change. A line that fails says so on standard error, and the next one follows; a
// script with lines of an unknown kind is not begun. Returns the last exit code that was
// not 0, else 0.
int runBatch(std::string_view script);

}  // namespace windows
