#include "storage/protocol/runtime/LogFile.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>

#include "platform/infra/Time.h"
#include "storage/protocol/runtime/PathUtil.h"

namespace Norvale::ZELK {
namespace {

constexpr int kHistoryDays = 30;  // how far back files that are too old are looked for

std::string daySuffix(const Infra::CTime& day) {
    char suffix[64];
    snprintf(suffix, sizeof suffix, "_log_%04d%02d%02d.log", day.year, day.month, day.day);
    return suffix;
}

void deleteFile(const std::string& path) {
    if (unlink(path.c_str()) != 0 && errno != ENOENT)
        fprintf(stderr, "delete file %s!\n", path.c_str());
}

void moveFile(const std::string& from, const std::string& to) {
    if (rename(from.c_str(), to.c_str()) != 0 && errno != ENOENT)
        fprintf(stderr, "move %s to %s failed!\n", from.c_str(), to.c_str());
}

}  // namespace

void LogFile::configure(const LogFileSettings& settings) {
    if (settings.directory != m_settings.directory) close();
    m_settings = settings;
    m_suffix = getLogSuffixName();
    if (m_settings.directory.empty()) return;
    path::mkDir(m_settings.directory);
    if (!m_settings.bySize && m_settings.keepCount != 0) removeHistoryFile(kHistoryDays);
    if (!isOpen()) open();
}

std::string LogFile::getLogSuffixName() const {
    return m_settings.bySize ? "_log_current.log" : daySuffix(Infra::CTime::getCurrentTime());
}

// An older file: the one of so many days ago, or the one with that number.
std::string LogFile::getLogFileName(int number) const {
    const std::string suffix = m_settings.bySize
                                   ? "_log_" + std::to_string(number) + ".log"
                                   : daySuffix(Infra::CTime::getCurrentTime() - number * 86400L);
    return path::join(m_settings.directory, m_settings.name + suffix);
}

std::string LogFile::currentPath() const {
    return path::join(m_settings.directory, m_settings.name + m_suffix);
}

void LogFile::removeHistoryFile(int days) const {
    for (int i = 0; i <= days; i++) deleteFile(getLogFileName(m_settings.keepCount + i));
}

void LogFile::open() {
    const std::string path = currentPath();
    m_nLogFd = ::open(path.c_str(), O_RDWR | O_CREAT | O_APPEND | O_CLOEXEC, 0666);
    if (!isOpen()) fprintf(stderr, "open log file %s to write fail\r\n", path.c_str());
}

void LogFile::close() {
    const int descriptor = m_nLogFd.exchange(-1);
    if (descriptor >= 0) ::close(descriptor);
}

void LogFile::rotate() {
    if (m_settings.directory.empty()) return;
    if (m_settings.bySize)
        update_bysize();
    else
        update_byday();
}

void LogFile::update_byday() {
    const std::string suffix = getLogSuffixName();
    if (suffix == m_suffix) return;
    close();
    if (m_settings.keepCount != 0) removeHistoryFile(kHistoryDays);
    m_suffix = suffix;
    open();
}

void LogFile::update_bysize() {
    if (!isOpen() || lseek(descriptor(), 0, SEEK_END) < m_settings.maxFileBytes) return;
    close();
    if (m_settings.keepCount < 1) {
        deleteFile(currentPath());
    } else {
        for (int i = m_settings.keepCount - 1; i >= 1; i--)
            moveFile(getLogFileName(i), getLogFileName(i + 1));
        moveFile(currentPath(), getLogFileName(1));
    }
    open();
}

void LogFile::write(std::string_view text) {
    while (isOpen() && !text.empty()) {
        const ssize_t written = ::write(descriptor(), text.data(), text.size());
        if (written < 0 && errno == EINTR) continue;
        if (written <= 0) {
            fprintf(stderr, "write log file %s fail\r\n", currentPath().c_str());
            return;
        }
        text.remove_prefix(static_cast<size_t>(written));
    }
}

}  // namespace Norvale::ZELK
