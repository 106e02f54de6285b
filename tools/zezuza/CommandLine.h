#pragma once

#include <string>

// The switches, for people.
extern const char kSwitches[];

// What the switches ask for: words that begin with "-", "/" or "\" and whose second letter
// counts.
struct CommandLine {
    enum class Action { RunDispatcher, Install, Uninstall, Start, Stop, Console, Faceless };

    // The last of -i, -u, -s and -e holds; -d and -f act at once, whatever follows.
    Action action = Action::RunDispatcher;
    // One of -i, -u, -s and -e was given, which work while another watchdog runs.
    bool managesService = false;
    std::string account;  // -l: the user to install the service for

    static CommandLine parse(int count, const char* const* arguments);
};
