#pragma once

#include <sys/types.h>

#include <optional>
#include <string>
#include <string_view>
#include <system_error>

namespace windows {

// New content for a file, written beside it and put in its place as a whole: readers see the
// old bytes or the new ones, never a part. Keeps the access rights. Without a successful
// commit the old file stays.
class FileReplacement {
  public:
    explicit FileReplacement(std::string_view path);
    ~FileReplacement();
    FileReplacement(const FileReplacement&) = delete;
    FileReplacement& operator=(const FileReplacement&) = delete;

    // After a failure, such as a file that may not be written, all later calls fail too.
    bool write(std::string_view bytes);
    bool commit();
    // Of the first failure.
    const std::error_code& error() const { return m_error; }

  private:
    int create();
    void fail(int error);
    void giveUp();

    std::string m_path;
    std::string m_beside;
    int m_file = -1;
    std::optional<mode_t> m_rights;  // the old file's; only its owner can open the new one before
    std::error_code m_error;
};

}  // namespace windows
