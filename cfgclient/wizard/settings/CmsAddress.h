#pragma once

#include <string>

// The port behind the one that the CMS listens on, where other services of its server listen.
std::string NextCmsPort();

// Where the other modules reach the CMS: at a host that the user gives, and at the port that
// the CMS listens on, as its own document tells.
class CmsAddress {
  public:
    explicit CmsAddress(std::string host);

    const std::string& port() const { return m_port; }
    std::string text() const { return m_host + ":" + m_port; }

    void writeToModules() const;      // the documents that every caller means
    void writeToMainModules() const;  // ASC, and PTS and EAS with the next port
    void writeToSubModules() const;   // PES, the controllers and the snapshot application

  private:
    std::string m_host;
    std::string m_port;
};
