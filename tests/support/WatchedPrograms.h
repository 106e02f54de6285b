#pragma once

#include <algorithm>
#include <filesystem>
#include <string>
#include <thread>
#include <vector>

#include "platform/windows/ProgramFile.h"
#include "tests/support/TempFolder.h"

// A folder with programs of the test's own, whose processes end with it.
class WatchedPrograms : public TempFolder {
  public:
    ~WatchedPrograms() {
        for (const auto& process : windows::runningProcesses())
            if (process.path.starts_with(path() + "/") || process.script.starts_with(path() + "/"))
                windows::killProcess(process);
    }

    // Copies a program of this system, and returns the copy's path.
    std::string install(const std::string& program, const std::string& name) const {
        std::string copy = write(name, "");
        std::filesystem::copy_file(program, copy,
                                   std::filesystem::copy_options::overwrite_existing);
        std::filesystem::permissions(copy, std::filesystem::perms::owner_all);
        return copy;
    }

    std::vector<windows::Process> running(const std::string& name) const {
        std::vector<windows::Process> copies = windows::runningProcesses();
        const windows::ProgramFile program(path(name));
        std::erase_if(copies, [&](const auto& process) { return !program.isRunBy(process); });
        return copies;
    }

    std::vector<windows::Process> waitFor(const std::string& name, size_t count) const {
        std::vector<windows::Process> copies;
        while ((copies = running(name)).size() != count)
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        return copies;
    }
};
