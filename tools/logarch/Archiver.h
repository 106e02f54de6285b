#pragma once

#include <string>

// The 7-Zip command-line program: the one in a folder, else the system's.
class Archiver {
  public:
    explicit Archiver(std::string folder) : m_folder(std::move(folder)) {}

    // Adds an open file under that name, with its time; an archive that isn't there is made.
    // False when the archive holds such a name already, when the name has a line break, or when
    // 7-Zip reports anything but full success.
    bool add(const std::string& archive, const std::string& name, int file) const;

  private:
    std::string program() const;
    bool mayHold(const std::string& archive, const std::string& name) const;

    std::string m_folder;
};
