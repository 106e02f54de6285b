#pragma once

#include <optional>
#include <span>
#include <string>
#include <vector>

#include "cfgclient/backend/documents/base/CodePage.h"
#include "cfgclient/backend/documents/base/DataXmlBase.h"

namespace zunp_client {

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
    bool CanStore(int id) override;

  protected:
    explicit PropertiesDocument(std::span<const char* const> keys) : m_keys(keys) {}

    bool isField(int id) const { return id >= 1 && id <= static_cast<int>(m_keys.size()); }
    std::string keyOf(int id) const { return m_keys[static_cast<size_t>(id) - 1]; }
    void append(int id, const std::string& value);
    // A value as it stands in the file, escapes and all; nothing when no line has the key.
    std::optional<std::string> stored(const std::string& key);
    bool store(const std::string& key, const std::string& value);  // false likewise
    // Whether the folder that a field names exists; an empty name is the working folder.
    bool isFolder(int id);

  private:
    struct Place {  // of a value, up to the line's end
        std::string* line;
        size_t begin, end;
    };
    std::optional<Place> find(const std::string& key);
    std::string javaText(const std::string& value) const;
    void addLine(std::string line);

    const std::span<const char* const> m_keys;
    std::vector<std::string> m_lines;  // with their ends, and those on which their values go on
    CodePage m_codePage;
};

}  // namespace zunp_client
