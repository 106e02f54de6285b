#include "storage/protocol/runtime/SdkStat.h"

#include <fcntl.h>
#include <json/value.h>
#include <json/writer.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <string_view>

#include "platform/infra/AtExit.h"
#include "platform/infra/Time.h"
#include "storage/protocol/runtime/Log.h"
#include "storage/protocol/runtime/LogWriter.h"

#define LOG_STAT(log, format, ...)                                                                \
    log("[%s:%s:%d]#%d,CSdkStat::%s %d, " format, __FILE_NAME__, __func__, __LINE__, 0, __func__, \
        __LINE__ __VA_OPT__(, ) __VA_ARGS__)

namespace Norvale::ZELK {
namespace {

std::string styled(const Json::Value& document) {
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wdeprecated-declarations"  // its successor writes other text
    return Json::StyledWriter().write(document);
#pragma GCC diagnostic pop
}

bool writeAll(int file, std::string_view text) {
    while (!text.empty()) {
        const ssize_t written = write(file, text.data(), text.size());
        if (written < 0 && errno == EINTR) continue;
        if (written <= 0) return false;
        text.remove_prefix(static_cast<size_t>(written));
    }
    return true;
}

}  // namespace

CSdkStat* CSdkStat::instance() {
    static CSdkStat* const stat = [] {
        CLog::instance();  // made first, so that the log ends after the statistics
        Infra::atExit([] { instance()->stop(); });
        auto made = new CSdkStat;  // never destroyed, as clients count until the very end
        made->start();
        return made;
    }();
    return stat;
}

CSdkStat::CSdkStat() : m_timer("SDK_STAT_TIMER_NAME") {}

void CSdkStat::init(std::string path, int seconds) {
    m_path = std::move(path);
    m_temporaryPath = m_path + ".tmp";
    m_periodMs = static_cast<unsigned>(seconds) * 1000;
}

void CSdkStat::start() {
    init("/dev/shm/sdk.stat", 60);
    m_timer.start({&CSdkStat::updateStatFile, this}, 1000, m_periodMs, 0, m_periodMs);
    LOG_STAT(zelkLogInfo, "Start Sdk Timer to record status info.\n\n");
}

void CSdkStat::stop() {
    m_stopped.post();
    if (m_timer.isStarted()) m_timer.stopAndWait();
}

void CSdkStat::updateStatFile(unsigned long /*param*/) {
    if (dumpToStatFile(getJsonStatFile())) renameStatFile();
}

std::string CSdkStat::getJsonStatFile() {
    static constexpr const char* kKeys[kCounts] = {"mds.timeout.count",  "cs.timeout.count",
                                                   "dn.timeout.count",   "mds.reconnect.count",
                                                   "cs.reconnect.count", "dn.reconnect.count"};
    Json::Value document;
    document["name"] = "sdk";
    document["ip"] = "";
    for (int i = 0; i < kCounts; i++) document[kKeys[i]] = m_counts[i].exchange(0);
    document["ctime"] = Json::UInt64(Infra::CTime::getCurrentUTCtime());
    return styled(document);
}

// Never writes through a file or link that somebody else has put there.
bool CSdkStat::dumpToStatFile(const std::string& document) {
    unlink(m_temporaryPath.c_str());
    const int file =
        open(m_temporaryPath.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_NOFOLLOW | O_CLOEXEC, 0666);
    if (file < 0) {
        LOG_STAT(zelkLogError, "failed to open status file(%s).\n\n", m_temporaryPath.c_str());
        return false;
    }
    struct stat status;
    const bool written = fstat(file, &status) == 0 && writeAll(file, document);
    close(file);
    if (!written) {
        LOG_STAT(zelkLogError, "failed to write status file(%s).\n\n", m_temporaryPath.c_str());
        return false;
    }
    m_device = status.st_dev;
    m_inode = status.st_ino;
    return true;
}

// Another process may have put a half-written file under the name that all share.
bool CSdkStat::isFileJustWritten() const {
    struct stat status;
    return lstat(m_temporaryPath.c_str(), &status) == 0 && status.st_dev == m_device &&
           status.st_ino == m_inode;
}

void CSdkStat::renameStatFile() {
    for (int attempt = 0; attempt < 11; attempt++) {
        if (!isFileJustWritten()) return;  // that process publishes its own
        if (rename(m_temporaryPath.c_str(), m_path.c_str()) == 0) return;
        if (errno == EPERM || errno == EACCES) break;  // the file is somebody else's
        if (m_stopped.pend(1000) >= 0) return;
    }
    LOG_STAT(zelkLogError, "Rename stat file failed\n\n");
}

void CSdkStat::getCurrentStatTime(char* buffer) {
    Infra::CTime::getCurrentTime().format(buffer, "yyyy-MM-dd HH:mm:ss");
}

}  // namespace Norvale::ZELK
