#pragma once

#include <string>
#include <string_view>

namespace windows {

// One INI file, read and written key by key. Section and key names match without regard
// to case; blanks around names and values don't count; one pair of quotes around a value
// is taken off on reading. Writing changes the one line and keeps all others, comments,
// order and line ends included.
class ProfileFile {
  public:
    explicit ProfileFile(std::string path);

    std::string read(std::string_view section, std::string_view key,
                     std::string_view fallback = {}) const;
    int readInt(std::string_view section, std::string_view key, int fallback) const;

    // Creates file, section and key when missing; false when the file can't be written.
    bool write(std::string_view section, std::string_view key, std::string_view value) const;

  private:
    std::string m_path;
};

}  // namespace windows
