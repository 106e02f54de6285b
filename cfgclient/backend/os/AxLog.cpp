#include "cfgclient/backend/os/AxLog.h"

#include <fcntl.h>
#include <syslog.h>
#include <time.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <mutex>

#include "cfgclient/backend/os/AxThread.h"
#include "platform/windows/Paths.h"

namespace {

constexpr size_t kMaxPrefix = 2047;
constexpr size_t kMaxPath = 4095;
constexpr size_t kLineSize = 4096;

const char* levelText(int level) {
    constexpr const char* kTexts[] = {"[]", "[DEBUG]", "[INFO]", "[ERR]"};
    return level >= 0 && level < 4 ? kTexts[level] : "";
}

void writeLine(int file, const char* line, size_t length) {
    // A log that can't be written is no reason to stop.
    [[maybe_unused]] ssize_t written = write(file, line, length);
}

}  // namespace

bool AX_MakeDirs(const char* path) {
    std::string_view walked(path, strnlen(path, kMaxPath));
    size_t last = windows::lastSeparator(walked);
    return last == std::string_view::npos || last == 0 ||
           windows::createFolders(walked.substr(0, last));
}

int AxLog::SetPath(const char* prefix) {
    if (!prefix || !*prefix || !AX_MakeDirs(prefix)) return -1;
    std::lock_guard lock(m_lock);
    closeFile();
    m_prefix.assign(prefix, strnlen(prefix, kMaxPrefix));
    return 0;
}

int AxLog::SetEchoStderr(bool on) {
    std::lock_guard lock(m_lock);
    m_echoStderr = on;
    return 0;
}

int AxLog::SetEchoDebugger(bool on) {
    std::lock_guard lock(m_lock);
    m_echoDebugger = on;
    return 0;
}

int AxLog::SetLevel(int level) {
    std::lock_guard lock(m_lock);
    m_level = level;
    return 0;
}

void AxLog::Reset() {
    std::lock_guard lock(m_lock);
    m_echoStderr = m_echoDebugger = false;
    m_prefix.clear();
    closeFile();
}

void AxLog::closeFile() {
    if (m_file >= 0) close(m_file);
    m_file = -1;
}

void AxLog::openFile(int year, int month, int day) {
    if (m_file >= 0 && year == m_year && month == m_month && day == m_day) return;
    closeFile();
    char date[48];
    snprintf(date, sizeof date, "-%04d-%02d-%02d.log", year, month, day);
    m_file = open(windows::localPath(m_prefix + date).c_str(),
                  O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0666);
    m_year = year;
    m_month = month;
    m_day = day;
}

void AxLog::Write(const char* file, int line, int level, const char* format, va_list arguments) {
    std::lock_guard lock(m_lock);
    if (level < m_level) return;
    timespec now;
    clock_gettime(CLOCK_REALTIME, &now);
    tm local;
    localtime_r(&now.tv_sec, &local);
    if (!m_prefix.empty()) openFile(local.tm_year + 1900, local.tm_mon + 1, local.tm_mday);
    if (!m_echoStderr && !m_echoDebugger && m_file < 0) return;

    constexpr size_t kMaxText = kLineSize - 3;  // leaves room for the line end and a terminator
    char text[kLineSize];
    const char* name = file + windows::lastSeparator(file) + 1;  // none: npos + 1 = 0
    int length = snprintf(text, kMaxText + 1, "[%02d%02d %02d:%02d:%02d.%03d][%s:%d] TID %u %s",
                          local.tm_mon + 1, local.tm_mday, local.tm_hour, local.tm_min,
                          local.tm_sec, static_cast<int>(now.tv_nsec / 1000000), name, line,
                          AX_CurrentThreadId(), levelText(level));
    size_t used = std::min(static_cast<size_t>(length), kMaxText);
    length = vsnprintf(text + used, kMaxText + 1 - used, format, arguments);
    if (length > 0) used = std::min(used + static_cast<size_t>(length), kMaxText);
    memcpy(text + used, "\r\n", 3);
    used += 2;

    if (m_echoStderr) writeLine(STDERR_FILENO, text, used);
    if (m_echoDebugger) syslog(LOG_DEBUG, "%s", text);
    if (m_file >= 0) writeLine(m_file, text, used);
}

void AX_LogTo(AxLog& log, const char* file, int line, int level, const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    log.Write(file, line, level, format, arguments);
    va_end(arguments);
}

void AX_Log(const AxLogPlace& place, const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    AX_ProcessLog().Write(place.file, place.line, place.level, format, arguments);
    va_end(arguments);
}

AxLog& AX_ProcessLog() {
    static AxLog log;
    return log;
}
