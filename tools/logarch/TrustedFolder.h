#pragma once

#include <string>

// A folder that stays the one found at first, wherever its name leads to later. Whoever can write
// to a folder above it could lead the archiver, which may be root, to others' logs by a link: one
// is followed only if it was made by root, by this user or by the owner of what it leads to.
class TrustedFolder {
  public:
    explicit TrustedFolder(const std::string& path);
    ~TrustedFolder();
    TrustedFolder(const TrustedFolder&) = delete;
    TrustedFolder& operator=(const TrustedFolder&) = delete;

    // Leads to the folder as long as this object lives, and nowhere without one.
    std::string path() const { return "/proc/self/fd/" + std::to_string(m_folder); }
    // The link that wasn't followed; empty: none.
    const std::string& strangersLink() const { return m_strangersLink; }

  private:
    int walk(int from, const std::string& path);
    int enter(int folder, const char* name);
    int follow(int folder, int link);

    std::string m_strangersLink;
    int m_links = 0;
    int m_folder;
};
