#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace windows {

// The text of an INI file, searched and changed in place; the rules are ProfileFile's.
// For callers that read or change many keys at once.
class ProfileText {
  public:
    explicit ProfileText(std::string text) : m_text(std::move(text)) {}

    // The value of the section's first key of that name. Valid until the next set.
    std::optional<std::string_view> find(std::string_view section, std::string_view key) const;
    int findInt(std::string_view section, std::string_view key, int fallback) const;

    // False, and nothing changed, when one of the texts cannot stand in such a file.
    bool set(std::string_view section, std::string_view key, std::string_view value);

    const std::string& text() const { return m_text; }

  private:
    std::string m_text;
};

}  // namespace windows
