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
    if (int error = create()) fail(error);
}

// 0 or the system's error.
int FileReplacement::create() {
    struct stat old {};
    bool exists = stat(m_path.c_str(), &old) == 0;
    if (exists && !S_ISREG(old.st_mode)) return S_ISDIR(old.st_mode) ? EISDIR : EINVAL;
    if (exists && access(m_path.c_str(), W_OK) != 0) return errno;

    static std::atomic<unsigned> serial{0};
    m_beside = m_path + ".new" + std::to_string(getpid()) + "." + std::to_string(serial++);
    m_file = open(m_beside.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, exists ? 0600 : 0666);
    if (m_file < 0) return errno;
    if (!exists) return 0;
    m_rights = old.st_mode & 07777;
    return geteuid() != 0 || fchown(m_file, old.st_uid, old.st_gid) == 0 ? 0 : errno;
}

FileReplacement::~FileReplacement() {
    giveUp();
}

void FileReplacement::fail(int error) {
    m_error.assign(error, std::generic_category());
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
            fail(written == 0 ? ENOSPC : errno);
    }
    return m_file >= 0;
}

bool FileReplacement::commit() {
    if (m_file < 0) return false;
    if ((m_rights && fchmod(m_file, *m_rights) != 0) || fsync(m_file) != 0 ||
        rename(m_beside.c_str(), m_path.c_str()) != 0) {
        fail(errno);
        return false;
    }
    close(m_file);
    m_file = -1;
    return true;
}

}  // namespace windows
