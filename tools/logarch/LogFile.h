#pragma once

#include <sys/stat.h>

#include <string>

// A log that stays open from the first look at it until it is packed and deleted: whoever may
// write to its folder can put another file, or a link to one, in its place meanwhile.
class LogFile {
  public:
    explicit LogFile(std::string path);
    ~LogFile();
    LogFile(const LogFile&) = delete;
    LogFile& operator=(const LogFile&) = delete;

    // False when another program had the log open, or when there is no such file.
    bool isUnused() const { return m_unused; }
    time_t written() const { return m_status.st_mtim.tv_sec; }
    int descriptor() const { return m_file; }
    const struct stat& status() const { return m_status; }

    // Deletes the log unless it has changed since, or somebody has it open now.
    bool deleteUnchanged();

  private:
    bool hold();

    std::string m_path;
    int m_file;
    struct stat m_status {};
    bool m_unused = false;
};
