#pragma once

#include <gtest/gtest.h>

#include <fstream>
#include <iterator>
#include <string>
#include <string_view>

#include "cfgclient/backend/documents/base/DataXmlBase.h"
#include "tests/support/TempFolder.h"

inline std::string sample(const std::string& name) {
    std::ifstream file(INSTALL_TREE "/" + name, std::ios::binary);
    std::string bytes{std::istreambuf_iterator<char>(file), {}};
    EXPECT_FALSE(bytes.empty()) << name;
    return bytes;
}

inline std::string replaced(std::string text, std::string_view from, std::string_view to) {
    size_t at = text.find(from);
    EXPECT_NE(at, text.npos) << from << " in\n" << text;
    return at == text.npos ? text : text.replace(at, from.size(), to);
}

// A document with a file of its own.
template <typename Document>
class DocumentFile : public Document {
  public:
    explicit DocumentFile(const std::string& text, const std::string& name = "file.xml")
        : m_name(name) {
        rewrite(text);
    }
    int rewrite(const std::string& text) {
        m_folder.write(m_name, text);
        return loadResult = load();
    }
    int load() { return this->Load(m_folder.path(m_name).c_str(), 0, nullptr); }
    std::string text() const { return m_folder.read(m_name); }
    std::string path() const { return m_folder.path(m_name); }
    std::string saved() {
        EXPECT_EQ(this->Save(), 0);
        return text();
    }
    std::string get(int id, std::string value = "unset") {
        EXPECT_EQ(this->GetValue(id, value), 0);
        return value;
    }

    int loadResult = 0;

  private:
    TempFolder m_folder;
    std::string m_name;
};
