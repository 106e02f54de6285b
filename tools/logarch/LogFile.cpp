#include "tools/logarch/LogFile.h"

#include <ctype.h>
#include <fcntl.h>
#include <signal.h>
#include <sys/stat.h>
#include <unistd.h>

#include <filesystem>

namespace fs = std::filesystem;

namespace {

LogState stateOf(const struct stat& status) {
    return {status.st_dev, status.st_ino, status.st_size, status.st_mtim.tv_sec,
            status.st_mtim.tv_nsec};
}

// Looks through the files of all processes. Those of its owner may have it open when they don't
// let us look; other users' seldom write it.
bool mayBeOpenElsewhere(const struct stat& log) {
    std::error_code error;
    for (fs::directory_iterator process("/proc", error), end; !error && process != end;
         process.increment(error)) {
        std::string id = process->path().filename();
        if (!isdigit(static_cast<unsigned char>(id[0])) || id == std::to_string(getpid())) continue;
        struct stat other {};
        std::error_code closed;
        fs::directory_iterator file(process->path() / "fd", closed);
        if (closed == std::errc::permission_denied && stat(process->path().c_str(), &other) == 0 &&
            other.st_uid == log.st_uid)
            return true;
        for (; !closed && file != end; file.increment(closed))
            if (stat(file->path().c_str(), &other) == 0 && other.st_dev == log.st_dev &&
                other.st_ino == log.st_ino)
                return true;
    }
    return false;
}

// The one holder of a log: who opens it meanwhile waits until this ends.
class ExclusiveLog {
  public:
    explicit ExclusiveLog(const std::string& path)
        : m_file(open(path.c_str(), O_RDONLY | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC)) {
        if (m_file < 0 || fstat(m_file, &m_status) != 0 || !S_ISREG(m_status.st_mode)) return;
        signal(SIGIO, SIG_IGN);  // tells that somebody waits
        if (fcntl(m_file, F_SETLEASE, F_WRLCK) == 0)
            m_held = true;
        else if (errno != EAGAIN)  // another user's file, or a disk that knows no leases
            m_held = !mayBeOpenElsewhere(m_status);
        // What was written until now counts.
        m_held = fstat(m_file, &m_status) == 0 && m_held;
    }
    ~ExclusiveLog() {
        if (m_file >= 0) close(m_file);
    }
    ExclusiveLog(const ExclusiveLog&) = delete;
    ExclusiveLog& operator=(const ExclusiveLog&) = delete;

    bool held() const { return m_held; }
    LogState state() const { return stateOf(m_status); }

  private:
    int m_file;
    struct stat m_status {};
    bool m_held = false;
};

}  // namespace

std::optional<LogState> readUnusedLog(const std::string& path) {
    ExclusiveLog log(path);
    if (!log.held()) return std::nullopt;
    return log.state();
}

bool deleteUnchangedLog(const std::string& path, const LogState& archived) {
    ExclusiveLog log(path);
    return log.held() && log.state() == archived && unlink(path.c_str()) == 0;
}
