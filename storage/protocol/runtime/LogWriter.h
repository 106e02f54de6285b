#pragma once

#include <atomic>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>

#include "storage/protocol/runtime/LogFile.h"

namespace Norvale::ZELK {

// Where the lines of the storage log go: into a cache, and from there into a log file and, if
// asked, to standard output. Serves as printer of the base runtime's log too, so that both write
// one file. Until init the level functions hand their text to that log and there is no file.
class CLog {
  public:
    static CLog* instance();

    // With useInfraLog the level functions go on to hand their text to the base runtime's log.
    // The cache has one size, whatever is asked. May be called again.
    void init(std::string dir, std::string name, int level, bool toStdout, bool rotateBySize,
              int maxFileMiB, int keepCount, int cacheBytes, bool useInfraLog);

    // Receives the lines of the base runtime's log, or gives them back to standard output.
    void attachPrinter();
    void detachPrinter();
    void attachStdout() { setStdout(true); }
    void detachStdout() { setStdout(false); }
    bool isOnStdout() const { return m_toStdout.load(std::memory_order_relaxed); }

    void setPrintLogLevel(int level);  // of the base runtime's log
    bool getUseInfroLog() const { return m_useInfraLog.load(std::memory_order_relaxed); }

    // Adds one finished line, at most 10239 characters with what is put in front.
    void logMessage(const char* text);
    void logPrinter(const char* text) { logMessage(text); }

    void setNoCache(bool noCache);  // every line is written at once
    void syncLog();                 // writes what the cache holds

    // Writes the cache and closes the file; lines that come later are dropped. For the end of
    // the process, at which the object itself stays.
    void close();

    // Makes the calling thread wait for the log no longer than this, all its waits together.
    // Lines that it cannot add then go straight into the file.
    static void limitWaits(int ms);

  private:
    CLog();
    ~CLog() = delete;

    std::unique_lock<std::mutex> lockPatiently();
    void setStdout(bool on);
    void flush();

    static constexpr size_t kCacheBytes = 524288;

    std::atomic<bool> m_useInfraLog{true};
    std::atomic<bool> m_closed{false};
    std::atomic<bool> m_toStdout{false};

    std::mutex m_mutex;  // guards what follows
    LogFile m_file;
    const std::unique_ptr<char[]> m_cache;
    size_t m_cached = 0;
    bool m_toCache = true;
};

}  // namespace Norvale::ZELK
