#pragma once

#include <span>
#include <string>
#include <vector>

#include "cfgclient/backend/documents/base/DataXmlBase.h"

namespace zunp_client {

// Which lines of a properties file a document keeps, besides those of the form key=value.
// Lines that are not kept are gone from the file at the next Save.
enum class OtherLines {
    kCommentsAndBlank,  // a line that begins with "#", and an empty one
    kAllButComments,
    kAll,  // comments count as ordinary lines
};

// A properties file, held as its lines; a field is one key, its id the key's place in the
// document's table, from 1. Values are changed inside their line, so that all else stays.
class PropertiesDocument : public QDATAXmlBase {
  public:
    int Load(const char* path, int length, int* status) override;
    int Reset() override { return forgetPath(); }
    int Save() override;
    int SetValue(int id, const std::string& value) override;  // -1 when the key is not there
    int GetValue(int id, std::string& value) override;

  protected:
    PropertiesDocument(std::span<const char* const> keys, OtherLines otherLines)
        : m_keys(keys), m_otherLines(otherLines) {}

    bool isField(int id) const { return id >= 1 && id <= static_cast<int>(m_keys.size()); }
    std::string* findLine(const std::string& key);  // null when no line has the key
    // Whether the folder that a field names exists; an empty name is the working folder.
    bool isFolder(int id);

    const std::span<const char* const> m_keys;
    std::vector<std::string> m_lines;

  private:
    void addLine(std::string line);

    const OtherLines m_otherLines;
};

}  // namespace zunp_client
