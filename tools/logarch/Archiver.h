#pragma once

#include <string>

#include "tools/logarch/LogFile.h"

// The 7-Zip command-line program: the one in a folder, else the system's.
class Archiver {
  public:
    explicit Archiver(std::string folder) : m_folder(std::move(folder)) {}

    bool isInstalled() const { return !program().empty(); }

    // Adds a log under that name, with its time; an archive that isn't there is made. True when
    // the archive is safely on the disk, with this log and all that it held. It never is when the
    // archive holds such a name already, or when the name has a line break.
    bool add(const std::string& archive, const std::string& name, const LogFile& log) const;

  private:
    std::string program() const;
    bool mayHold(const std::string& archive, const std::string& name) const;

    std::string m_folder;
};
