#pragma once

#include <sys/stat.h>

#include <optional>
#include <string>

// The next version of an archive. It is written beside the old one, which stays whole until the
// new one is on the disk. One archiver at a time can do that in a folder.
class ArchiveUpdate {
  public:
    // Makes the archive's folder when it is missing, and removes what a killed archiver left.
    explicit ArchiveUpdate(std::string archive);
    ~ArchiveUpdate();
    ArchiveUpdate(const ArchiveUpdate&) = delete;
    ArchiveUpdate& operator=(const ArchiveUpdate&) = delete;

    // False when another archiver is at work, or when the folder can't be written to.
    bool mayWrite() const { return !m_workFolder.empty(); }
    bool hasOld() const { return m_old.has_value(); }
    // Where to write the new version.
    std::string path() const { return m_workFolder + "/new.7z"; }

    // Puts the new version in the old one's place. True when a power cut can't undo that. Nobody
    // may read it who can't read the log that was added.
    bool commit(const struct stat& log);

  private:
    bool lock();
    bool readOld();
    bool isOldUnchanged() const;

    std::string m_archive;
    std::string m_folder;
    std::string m_workFolder;  // closed to others; empty: none
    std::optional<struct stat> m_old;
    int m_lock = -1;
};
