#pragma once

#include <sys/types.h>

#include <ctime>
#include <optional>
#include <string>

// A log as it was when nobody had it open.
struct LogState {
    dev_t device;
    ino_t file;
    off_t size;
    time_t written;
    long writtenNanoseconds;

    bool operator==(const LogState&) const = default;
};

// Nothing when another program has the log open, or there is no such file.
std::optional<LogState> readUnusedLog(const std::string& path);

// Deletes the log unless it has changed since, or somebody has it open now.
bool deleteUnchangedLog(const std::string& path, const LogState& archived);
