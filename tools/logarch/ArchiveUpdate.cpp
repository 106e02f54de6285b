#include "tools/logarch/ArchiveUpdate.h"

#include <errno.h>
#include <fcntl.h>
#include <stdio.h>
#include <stdlib.h>
#include <sys/file.h>
#include <unistd.h>

#include <filesystem>

#include "platform/windows/Paths.h"
#include "tools/logarch/FileStatus.h"

namespace fs = std::filesystem;

namespace {

constexpr char kLock[] = "/.logarch.lock";
constexpr char kWorkFolder[] = ".logarch-";

void removeWorkFolders(const std::string& folder) {
    std::error_code error;
    for (fs::directory_iterator entry(folder, error), end; !error && entry != end;
         entry.increment(error)) {
        std::error_code ignored;
        if (entry->path().filename().string().starts_with(kWorkFolder))
            fs::remove_all(entry->path(), ignored);
    }
}

// What is left of a new file's rights when only those who can read another one may use them.
mode_t limitedRights(const struct stat& file, const struct stat& other) {
    mode_t strangers = other.st_mode & 07;
    mode_t group = file.st_gid == other.st_gid ? other.st_mode & 070 : strangers << 3;
    return file.st_mode & (0600 | group | strangers);
}

// Makes a new name last. With a folder that we may write to but not read, its whole disk is synced.
bool syncName(const std::string& path) {
    int place = open(fs::path(path).parent_path().c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    const bool isFolder = place >= 0;
    if (!isFolder) place = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    // Some disks can't do it for folders, and say so by EINVAL.
    bool synced = (isFolder ? fsync(place) : syncfs(place)) == 0 || errno == EINVAL;
    if (place >= 0) close(place);
    return synced;
}

}  // namespace

ArchiveUpdate::ArchiveUpdate(std::string archive)
    : m_archive(std::move(archive)), m_folder(fs::path(m_archive).parent_path()) {
    if (!windows::createFolders(m_folder) || !lock() || !readOld()) return;
    std::string folder = m_folder + "/" + kWorkFolder + "XXXXXX";
    if (mkdtemp(folder.data())) m_workFolder = folder;
}

ArchiveUpdate::~ArchiveUpdate() {
    std::error_code ignored;
    if (!m_workFolder.empty()) fs::remove_all(m_workFolder, ignored);
    if (m_lock < 0) return;
    unlink((m_folder + kLock).c_str());
    close(m_lock);
}

// Strangers can't open the lock's file, so they can't hold it.
bool ArchiveUpdate::lock() {
    m_lock = open((m_folder + kLock).c_str(), O_RDWR | O_CREAT | O_NOFOLLOW | O_CLOEXEC, 0600);
    if (m_lock < 0) return true;  // another user's, who may be gone: nobody would pack again
    struct stat status {};
    bool locked = flock(m_lock, LOCK_EX | LOCK_NB) == 0;
    if (!locked && errno != EWOULDBLOCK) return true;  // a disk that knows no locks
    // Its last holder may have removed it meanwhile.
    if (locked && fstat(m_lock, &status) == 0 && status.st_nlink > 0) {
        removeWorkFolders(m_folder);
        return true;
    }
    close(m_lock);
    m_lock = -1;
    return false;
}

bool ArchiveUpdate::readOld() {
    struct stat old {};
    if (stat(m_archive.c_str(), &old) != 0) return errno == ENOENT;
    m_old = old;
    return true;
}

bool ArchiveUpdate::isOldUnchanged() const {
    struct stat now {};
    if (stat(m_archive.c_str(), &now) != 0) return errno == ENOENT && !m_old;
    return m_old && isUnchanged(now, *m_old);
}

bool ArchiveUpdate::commit(const struct stat& log) {
    int file = open(path().c_str(), O_RDONLY | O_CLOEXEC);
    struct stat status {};
    bool synced = file >= 0 && fstat(file, &status) == 0;
    status.st_mode = limitedRights(status, log);
    if (m_old) status.st_mode = limitedRights(status, *m_old);
    fchmod(file, status.st_mode);  // refused by disks that know no rights of single files
    synced = synced && fsync(file) == 0;
    if (file >= 0) close(file);
    return synced && isOldUnchanged() && rename(path().c_str(), m_archive.c_str()) == 0 &&
           syncName(m_archive);
}
