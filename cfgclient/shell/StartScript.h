#pragma once

#include <optional>
#include <string>

// The script runAX.bat, which starts the platform's watchdog. It lies in the platform's folder,
// the one that holds this program's folder.

// With backslashes.
std::string platformFolder(const std::string& programFolder);

// The script's text; nothing for a folder without a backslash.
std::optional<std::string> startScript(const std::string& platformFolder);
