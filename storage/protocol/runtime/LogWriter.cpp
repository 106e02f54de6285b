#include "storage/protocol/runtime/LogWriter.h"

#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstring>

#include "platform/infra/AtExit.h"
#include "platform/infra/Log.h"
#include "platform/infra/Thread.h"
#include "platform/infra/Time.h"
#include "storage/protocol/runtime/Backtrace.h"
#include "storage/protocol/runtime/LineStamp.h"
#include "storage/protocol/runtime/Log.h"
#include "storage/protocol/runtime/ProtocolVersion.h"

namespace Norvale::ZELK {
namespace {

constexpr int kUnlimited = -1;
thread_local int t_patienceMs = kUnlimited;  // what is left of the thread's waits for the log

void user1SyncLog(int /*signal*/) {
    CLog::instance()->logMessage("get USR1 sync log\n");
    CLog::instance()->syncLog();
}

}  // namespace

CLog* CLog::instance() {
    // Never destroyed, as lines are logged until the very end.
    static CLog* const log = [] {
        Infra::atExit([] { instance()->close(); });
        return new CLog;
    }();
    return log;
}

CLog::CLog() : m_cache(new char[kCacheBytes]) {
    fputs("CLOG CACHE MODE default is cached\n", stderr);
}

void CLog::init(std::string dir, std::string name, int level, bool toStdout, bool rotateBySize,
                int maxFileMiB, int keepCount, int /*cacheBytes*/, bool useInfraLog) {
    const LogFileSettings settings{.directory = std::move(dir),
                                   .name = std::move(name),
                                   .bySize = rotateBySize,
                                   .maxFileBytes = std::min(maxFileMiB, 1024) * 1048576L,
                                   .keepCount = keepCount < 0 ? 3 : keepCount};
    {
        std::lock_guard lock(m_mutex);
        if (m_closed) return;
        if (settings != m_file.settings() || toStdout != m_toStdout) {
            if (settings.directory != m_file.settings().directory && m_file.isOpen()) flush();
            m_toStdout = toStdout;
            m_file.configure(settings);
            if (m_file.isOpen()) flush();
        }
    }

    if (useInfraLog) {
        attachPrinter();
        setPrintLogLevel(level);
    } else {
        setZelkPrintLogLevel(level);
    }
    m_useInfraLog = useInfraLog;
    CProtocolVersion::printProtocolVersion();
    registerSigUSR1Trigger(user1SyncLog);
}

void CLog::attachPrinter() {
    Infra::setLogPrinter({&CLog::logPrinter, this});
}

void CLog::detachPrinter() {
    if (auto lock = lockPatiently(); lock && m_toCache) flush();
    Infra::setLogPrinter({});
}

void CLog::setStdout(bool on) {
    std::lock_guard lock(m_mutex);
    if (m_toCache) flush();
    m_toStdout = on;
}

void CLog::setPrintLogLevel(int level) {
    Infra::setPrintLogLevel(level);
}

void CLog::setNoCache(bool noCache) {
    std::lock_guard lock(m_mutex);
    m_toCache = !noCache;
    fprintf(stderr, "CLOG CACHE MODE set to line cache (%d)\n", m_toCache);
}

void CLog::logMessage(const char* text) {
    if (!text || m_closed) return;
    constexpr size_t kMaxLine = 10239;
    const std::string_view front = currentLineStamp().front;
    const size_t length = strnlen(text, kMaxLine - front.size());

    auto lock = lockPatiently();
    if (!lock) {
        const int file = m_file.descriptor();
        dprintf(file >= 0 ? file : STDERR_FILENO, "%s%.*s", front.data(), static_cast<int>(length),
                text);
        return;
    }
    if (m_closed) return;
    if (m_cached + front.size() + length > kCacheBytes) flush();
    memcpy(m_cache.get() + m_cached, front.data(), front.size());
    memcpy(m_cache.get() + m_cached + front.size(), text, length);
    m_cached += front.size() + length;
    if (!m_toCache) flush();
}

void CLog::syncLog() {
    if (auto lock = lockPatiently()) flush();
}

// Under the lock. Only here the file may change, so a new day begins with its first flush.
void CLog::flush() {
    if (m_cached == 0) return;
    const std::string_view lines(m_cache.get(), m_cached);
    m_file.rotate();

    const auto start = Infra::CTime::getCurrentMicroSecond();
    if (m_toStdout) fwrite(lines.data(), 1, lines.size(), stdout);
    m_file.write(lines);
    m_cached = 0;
    const auto cost = Infra::CTime::getCurrentMicroSecond() - start;
    if (cost <= 500000) return;
    const LineStamp& stamp = currentLineStamp();
    char line[160];
    const int length =
        snprintf(line, sizeof line, "%s%s |warn Log::%s(%d) write log cost %luMicroseconds\n",
                 stamp.front, stamp.time, "log_fsync", __LINE__, cost);
    m_file.write({line, static_cast<size_t>(length)});
}

void CLog::close() {
    if (m_closed) return;
    detachPrinter();
    auto lock = lockPatiently();
    m_closed = true;
    if (lock) {
        flush();
        m_file.close();
    } else {
        // Most likely a crashed thread has the lock, and stands still.
        m_file.write({m_cache.get(), m_cached});
    }
}

void CLog::limitWaits(int ms) {
    t_patienceMs = ms;
}

std::unique_lock<std::mutex> CLog::lockPatiently() {
    if (t_patienceMs == kUnlimited) return std::unique_lock(m_mutex);
    constexpr int kStepMs = 10;
    std::unique_lock lock(m_mutex, std::try_to_lock);
    while (!lock && t_patienceMs >= kStepMs) {
        Infra::CThread::sleep(kStepMs);
        t_patienceMs -= kStepMs;
        (void)lock.try_lock();
    }
    return lock;
}

}  // namespace Norvale::ZELK
