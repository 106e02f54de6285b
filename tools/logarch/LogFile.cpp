#include "tools/logarch/LogFile.h"

#include <ctype.h>
#include <fcntl.h>
#include <signal.h>
#include <sys/stat.h>
#include <unistd.h>

#include <filesystem>

#include "tools/logarch/FileStatus.h"

namespace fs = std::filesystem;

namespace {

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
            if (stat(file->path().c_str(), &other) == 0 && isSameFile(other, log)) return true;
    }
    return false;
}

}  // namespace

LogFile::LogFile(std::string path)
    : m_path(std::move(path)),
      m_file(open(m_path.c_str(), O_RDONLY | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC)) {
    if (m_file < 0 || fstat(m_file, &m_status) != 0 || !S_ISREG(m_status.st_mode)) return;
    m_unused = hold();
    fcntl(m_file, F_SETLEASE, F_UNLCK);  // packing takes too long to let others wait
}

LogFile::~LogFile() {
    if (m_file >= 0) close(m_file);
}

// True when nobody else has the log open. Who opens it from now on waits until it is let go.
bool LogFile::hold() {
    signal(SIGIO, SIG_IGN);  // tells that somebody waits
    bool held = fcntl(m_file, F_SETLEASE, F_WRLCK) == 0;
    if (!held && errno != EAGAIN)  // another user's file, or a disk that knows no leases
        held = !mayBeOpenElsewhere(m_status);
    // What was written until now counts.
    return fstat(m_file, &m_status) == 0 && held;
}

bool LogFile::deleteUnchanged() {
    const struct stat packed = m_status;
    struct stat named {};
    return hold() && isUnchanged(m_status, packed) && lstat(m_path.c_str(), &named) == 0 &&
           isSameFile(named, packed) && unlink(m_path.c_str()) == 0;
}
