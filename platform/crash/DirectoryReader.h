#pragma once

#include <dirent.h>
#include <fcntl.h>
#include <sys/syscall.h>
#include <unistd.h>

namespace crash {

// The names in a folder, read without allocating.
class DirectoryReader {
  public:
    explicit DirectoryReader(const char* path)
        : m_folder(open(path, O_RDONLY | O_DIRECTORY | O_CLOEXEC)) {}
    ~DirectoryReader() {
        if (m_folder >= 0) close(m_folder);
    }
    DirectoryReader(const DirectoryReader&) = delete;
    DirectoryReader& operator=(const DirectoryReader&) = delete;

    // Null at the end; valid until the next call.
    const char* next() {
        if (m_position == m_filled) {
            m_position = 0;
            m_filled = syscall(SYS_getdents64, m_folder, m_buffer, sizeof m_buffer);
            if (m_filled <= 0) {
                m_filled = 0;
                return nullptr;
            }
        }
        auto* entry = reinterpret_cast<const dirent64*>(m_buffer + m_position);
        m_position += entry->d_reclen;
        return entry->d_name;
    }

    int folder() const { return m_folder; }

  private:
    int m_folder;
    long m_position = 0;
    long m_filled = 0;
    alignas(dirent64) char m_buffer[4096];
};

}  // namespace crash
