#include "platform/windows/ProfileFile.h"

#include <unistd.h>

#include "platform/windows/Paths.h"
#include "platform/windows/ProfileText.h"

namespace windows {
namespace {

ProfileText load(const std::string& path) {
    std::string text;
    readFileWhole(path, text);
    return ProfileText(std::move(text));
}

}  // namespace

ProfileFile::ProfileFile(std::string path) : m_path(std::move(path)) {}

std::string ProfileFile::read(std::string_view section, std::string_view key,
                              std::string_view fallback) const {
    return std::string(load(m_path).find(section, key).value_or(fallback));
}

int ProfileFile::readInt(std::string_view section, std::string_view key, int fallback) const {
    return load(m_path).findInt(section, key, fallback);
}

bool ProfileFile::write(std::string_view section, std::string_view key,
                        std::string_view value) const {
    std::string text;
    // A file that is there but can't be read must not be replaced by one line.
    if (!readFileWhole(m_path, text) && access(localPath(m_path).c_str(), F_OK) == 0) return false;
    ProfileText profile(std::move(text));
    return profile.set(section, key, value) && writeFileWhole(m_path, profile.text());
}

}  // namespace windows
