#include "platform/windows/Paths.h"

#include <fcntl.h>
#include <strings.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <filesystem>

namespace fs = std::filesystem;

namespace windows {
namespace {

bool isSeparator(char c) { return c == '\\' || c == '/'; }

// The entry of `folder` that is `name` but for letter case, else `name` itself. Of several
// the first in byte order is taken, so that the answer does not depend on the disk.
std::string findEntry(const fs::path& folder, const std::string& name) {
    std::error_code error;
    if (fs::exists(fs::symlink_status(folder / name, error))) return name;
    std::string found;
    for (fs::directory_iterator it(folder.empty() ? "." : folder, error), end; !error && it != end;
         it.increment(error)) {
        std::string entry = it->path().filename();
        if (strcasecmp(entry.c_str(), name.c_str()) == 0 && (found.empty() || entry < found))
            found = entry;
    }
    return found.empty() ? name : found;
}

bool writeAll(int file, std::string_view bytes) {
    while (!bytes.empty()) {
        ssize_t written = ::write(file, bytes.data(), bytes.size());
        if (written < 0 && errno == EINTR) continue;
        if (written <= 0) return false;
        bytes.remove_prefix(static_cast<size_t>(written));
    }
    return true;
}

}  // namespace

size_t lastSeparator(std::string_view path) { return path.find_last_of("\\/"); }

std::string localPath(std::string_view path) {
    if (path.size() >= 2 && path[1] == ':' && isalpha(static_cast<unsigned char>(path[0])))
        path.remove_prefix(2);
    std::string plain(path);
    std::replace(plain.begin(), plain.end(), '\\', '/');
    std::error_code error;
    if (fs::exists(fs::symlink_status(plain, error))) return plain;

    fs::path result = !plain.empty() && isSeparator(plain[0]) ? "/" : "";
    for (size_t begin = 0; begin < plain.size();) {
        size_t end = std::min(plain.find('/', begin), plain.size());
        if (end > begin) result /= findEntry(result, plain.substr(begin, end - begin));
        begin = end + 1;
    }
    if (!plain.empty() && plain.back() == '/') result /= "";
    return result;
}

std::string localProgram(std::string_view path) {
    std::string program = localPath(path);
    constexpr std::string_view kExe = ".exe";
    if (program.size() <= kExe.size() || access(program.c_str(), F_OK) == 0) return program;
    size_t stem = program.size() - kExe.size();
    if (strcasecmp(program.c_str() + stem, kExe.data()) != 0) return program;
    std::string plain = localPath(program.substr(0, stem));
    return access(plain.c_str(), F_OK) == 0 ? plain : program;
}

std::string programFolder() {
    std::error_code error;
    return fs::read_symlink("/proc/self/exe", error).parent_path();
}

bool createFolders(std::string_view path) {
    std::error_code error;
    std::string local = localPath(path);
    fs::create_directories(local, error);
    return fs::is_directory(local, error);
}

bool writeFileWhole(std::string_view path, std::string_view content) {
    std::error_code error;
    std::string local = localPath(path);
    // A link keeps pointing at the file that holds the bytes.
    if (fs::path target = fs::canonical(local, error); !error) local = target;

    struct stat old {};
    bool exists = stat(local.c_str(), &old) == 0;
    if (exists && (!S_ISREG(old.st_mode) || access(local.c_str(), W_OK) != 0)) return false;

    static std::atomic<unsigned> serial{0};
    std::string beside =
        local + ".new" + std::to_string(getpid()) + "." + std::to_string(serial.fetch_add(1));
    int file = open(beside.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0666);
    if (file < 0) return false;
    bool done = true;
    if (exists && geteuid() == 0) done = fchown(file, old.st_uid, old.st_gid) == 0;
    if (exists) done = fchmod(file, old.st_mode & 07777) == 0 && done;
    done = done && writeAll(file, content) && fsync(file) == 0;
    done = close(file) == 0 && done;
    done = done && rename(beside.c_str(), local.c_str()) == 0;
    if (!done) unlink(beside.c_str());
    return done;
}

bool readFileWhole(std::string_view path, std::string& content) {
    int file = open(localPath(path).c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0) return false;
    content.clear();
    char block[65536];
    ssize_t count;
    while ((count = read(file, block, sizeof block)) > 0 || (count < 0 && errno == EINTR))
        if (count > 0) content.append(block, static_cast<size_t>(count));
    close(file);
    return count == 0;
}

}  // namespace windows
