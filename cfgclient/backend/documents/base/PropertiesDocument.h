#pragma once

#include <span>
#include <string>
#include <vector>

#include "cfgclient/backend/documents/base/CodePage.h"
#include "cfgclient/backend/documents/base/DataXmlBase.h"

namespace zunp_client {

// What the next Save makes of the lines of a properties file that begin with "#".
enum class Comments {
    kKept,
    kDropped,
    kLikeOthers,  // blanks around a "=" go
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
    int EnterValue(int id, const std::string& value) override;

  protected:
    PropertiesDocument(std::span<const char* const> keys, Comments comments)
        : m_keys(keys), m_comments(comments) {}

    bool isField(int id) const { return id >= 1 && id <= static_cast<int>(m_keys.size()); }
    std::string* findLine(const std::string& key);               // null when no line has the key
    std::string lineOf(int id, const std::string& value) const;  // by Java's rules
    // Whether the folder that a field names exists; an empty name is the working folder.
    bool isFolder(int id);

    const std::span<const char* const> m_keys;
    std::vector<std::string> m_lines;

  private:
    void addLine(std::string line);

    const Comments m_comments;
    CodePage m_codePage;
};

}  // namespace zunp_client
