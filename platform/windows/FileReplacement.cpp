#include "platform/windows/FileReplacement.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <filesystem>

#include "platform/windows/Paths.h"

namespace windows {

FileReplacement::FileReplacement(std::string_view path) : m_path(localPath(path)) {
    std::error_code error;
    // A link keeps pointing at the file that holds the bytes.
    if (auto target = std::filesystem::canonical(m_path, error); !error) m_path = target;

    struct stat old {};
    bool exists = stat(m_path.c_str(), &old) == 0;
    if (exists && (!S_ISREG(old.st_mode) || access(m_path.c_str(), W_OK) != 0)) return;

    static std::atomic<unsigned> serial{0};
    m_beside = m_path + ".new" + std::to_string(getpid()) + "." + std::to_string(serial++);
    m_file = open(m_beside.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0666);
    if (m_file < 0 || !exists) return;
    bool same = geteuid() != 0 || fchown(m_file, old.st_uid, old.st_gid) == 0;
    if (fchmod(m_file, old.st_mode & 07777) != 0 || !same) giveUp();
}

FileReplacement::~FileReplacement() {
    giveUp();
}

void FileReplacement::giveUp() {
    if (m_file < 0) return;
    close(m_file);
    unlink(m_beside.c_str());
    m_file = -1;
}

bool FileReplacement::write(std::string_view bytes) {
    while (m_file >= 0 && !bytes.empty()) {
        ssize_t written = ::write(m_file, bytes.data(), bytes.size());
        if (written > 0)
            bytes.remove_prefix(static_cast<size_t>(written));
        else if (written == 0 || errno != EINTR)
            giveUp();
    }
    return m_file >= 0;
}

bool FileReplacement::commit() {
    if (m_file < 0) return false;
    if (fsync(m_file) != 0 || rename(m_beside.c_str(), m_path.c_str()) != 0) {
        giveUp();
        return false;
    }
    close(m_file);
    m_file = -1;
    return true;
}

}  // namespace windows
