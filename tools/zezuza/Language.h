#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// The user's language as a Windows language identifier, 0 when not known.
uint16_t GetUiLanguage();

// The watchdog's texts, from the language files in its folder.
class Language {
  public:
    explicit Language(const std::string& folder);

    // The text's translation, or the text itself.
    std::string TranslateText(const std::string& text) const;

  private:
    std::string m_file;
};
