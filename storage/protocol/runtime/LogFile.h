#pragma once

#include <atomic>
#include <string>
#include <string_view>

namespace Norvale::ZELK {

struct LogFileSettings {
    std::string directory;  // empty: no file
    std::string name;       // begins the file names, such as "SDK"
    bool bySize = false;    // "<name>_log_current.log" with numbered older files, else one a day
    long maxFileBytes = 30 << 20;
    int keepCount = 5;  // older files, or days, that are kept

    bool operator==(const LogFileSettings&) const = default;
};

// The file that the storage log writes, with those before it. Failures are told on standard
// error. Guarded by its owner's lock.
class LogFile {
  public:
    LogFile() = default;
    ~LogFile() { close(); }
    LogFile(const LogFile&) = delete;
    LogFile& operator=(const LogFile&) = delete;

    const LogFileSettings& settings() const { return m_settings; }
    // A file that is open stays so, unless the directory changes; the rest then takes effect
    // when the next file begins.
    void configure(const LogFileSettings& settings);

    void rotate();  // begins a new file when it is time
    void write(std::string_view text);
    void close();

    bool isOpen() const { return descriptor() >= 0; }
    int descriptor() const { return m_nLogFd; }  // -1 for none; may be asked without the lock

  private:
    std::string getLogSuffixName() const;
    std::string getLogFileName(int number) const;
    void removeHistoryFile(int days) const;
    void update_byday();
    void update_bysize();
    std::string currentPath() const;
    void open();

    LogFileSettings m_settings;
    std::string m_suffix;  // of the current file's name
    std::atomic<int> m_nLogFd{-1};
};

}  // namespace Norvale::ZELK
