#include "platform/windows/Paths.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>

#include "platform/windows/FileReplacement.h"
#include "platform/windows/LetterCase.h"

namespace fs = std::filesystem;

namespace windows {
namespace {

bool isSeparator(char c) {
    return c == '\\' || c == '/';
}

// The entry of `folder` that is `name` but for letter case, else `name` itself. Of several
// the first in byte order is taken, so that the answer does not depend on the disk.
std::string findEntry(const fs::path& folder, const std::string& name) {
    std::error_code error;
    if (fs::exists(fs::symlink_status(folder / name, error))) return name;
    std::string found;
    for (fs::directory_iterator it(folder.empty() ? "." : folder, error), end; !error && it != end;
         it.increment(error)) {
        std::string entry = it->path().filename();
        if (isSameName(entry, name) && (found.empty() || entry < found)) found = entry;
    }
    return found.empty() ? name : found;
}

}  // namespace

size_t lastSeparator(std::string_view path) {
    return path.find_last_of("\\/");
}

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
    if (!isSameName(std::string_view(program).substr(stem), kExe)) return program;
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
    FileReplacement file(path);
    return file.write(content) && file.commit();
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
