#include "tools/logarch/TrustedFolder.h"

#include <fcntl.h>
#include <limits.h>
#include <sys/stat.h>
#include <unistd.h>

#include <filesystem>

namespace fs = std::filesystem;

namespace {

constexpr int kPlace = O_PATH | O_NOFOLLOW | O_CLOEXEC;
constexpr int kMostLinks = 40;  // as the system's own

}  // namespace

TrustedFolder::TrustedFolder(const std::string& path) : m_folder(walk(AT_FDCWD, path)) {}

TrustedFolder::~TrustedFolder() {
    if (m_folder >= 0) close(m_folder);
}

// These return an open folder, or -1.
int TrustedFolder::walk(int from, const std::string& path) {
    int folder = openat(from, path.starts_with('/') ? "/" : ".", kPlace | O_DIRECTORY);
    for (const fs::path& name : fs::path(path).relative_path()) {
        if (folder < 0) break;
        int next = enter(folder, name.empty() ? "." : name.c_str());
        close(folder);
        folder = next;
    }
    return folder;
}

int TrustedFolder::enter(int folder, const char* name) {
    int next = openat(folder, name, kPlace | O_DIRECTORY);
    if (next >= 0) return next;
    int link = openat(folder, name, kPlace);
    if (link < 0) return -1;
    next = follow(folder, link);
    close(link);
    return next;
}

int TrustedFolder::follow(int folder, int link) {
    struct stat made {
    }, target{};
    char text[PATH_MAX];
    if (fstat(link, &made) != 0 || !S_ISLNK(made.st_mode) || ++m_links > kMostLinks) return -1;
    ssize_t length = readlinkat(link, "", text, sizeof text);
    if (length <= 0) return -1;
    int next = walk(folder, std::string(text, static_cast<size_t>(length)));
    if (next < 0 || made.st_uid == 0 || made.st_uid == geteuid()) return next;
    if (fstat(next, &target) == 0 && target.st_uid == made.st_uid) return next;
    std::error_code ignored;
    m_strangersLink = fs::read_symlink("/proc/self/fd/" + std::to_string(link), ignored);
    close(next);
    return -1;
}
