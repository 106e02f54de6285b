#pragma once

#include <sys/types.h>

#include <atomic>
#include <string>

#include "platform/infra/Semaphore.h"
#include "platform/infra/Timer.h"

namespace Norvale::ZELK {

// Counts time-outs and reconnections of the calls to the metadata server (mds), the catalog
// service (cs) and the data nodes (dn), and publishes them every minute as a small JSON file. A
// reader always finds a whole one; of several processes the last writer wins.
class CSdkStat {
  public:
    static CSdkStat* instance();  // writes /dev/shm/sdk.stat; ends with the process

    CSdkStat();
    ~CSdkStat() { stop(); }

    void incMdsTimeoutCnt() { m_counts[mdsTimeout]++; }
    void incCsTimeoutCnt() { m_counts[csTimeout]++; }
    void incDnTimeoutCnt() { m_counts[dnTimeout]++; }
    void incMdsReconnectCnt() { m_counts[mdsReconnect]++; }
    void incCsReconnectCnt() { m_counts[csReconnect]++; }
    void incDnReconnectCnt() { m_counts[dnReconnect]++; }

    void init(std::string path, int seconds);  // the file, and how often it is written
    void start();                              // with the file and period of the product
    void stop();                               // ends a write that is under way

    // Writes the counts since the last document; those of a failed write are lost.
    void updateStatFile(unsigned long param = 0);

    static void getCurrentStatTime(char* buffer);  // "2016-04-21 12:00:05"

  private:
    enum Count {
        mdsTimeout,
        csTimeout,
        dnTimeout,
        mdsReconnect,
        csReconnect,
        dnReconnect,
        kCounts
    };

    std::string getJsonStatFile();
    bool dumpToStatFile(const std::string& document);
    void renameStatFile();
    bool isFileJustWritten() const;

    std::atomic<unsigned> m_counts[kCounts] = {};
    Infra::CTimer m_timer;
    Infra::CSemaphore m_stopped;  // ends the wait between two attempts
    unsigned m_periodMs = 0;
    std::string m_path;
    std::string m_temporaryPath;
    dev_t m_device = 0;  // with m_inode: the temporary file that was written last
    ino_t m_inode = 0;
};

}  // namespace Norvale::ZELK
