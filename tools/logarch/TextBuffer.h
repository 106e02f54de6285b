#pragma once

#include <string>

// Composes a message of texts, some of which may be missing.
class CTextBuffer {
  public:
    void init(size_t chunk) {
        m_text.clear();
        m_text.reserve(chunk);
    }
    CTextBuffer& append(const char* text) {
        m_text += text ? text : "NULL";
        return *this;
    }
    const std::string& toString() const { return m_text; }

  private:
    std::string m_text;
};
