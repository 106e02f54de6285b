#pragma once

#include <optional>
#include <string>

namespace zunp_client {

// Texts in memory are in the local code page ("ANSI"), which is UTF-8 on this system. Some
// files hold UTF-8 whatever the code page is; these converters stand between the two. Each
// fills a buffer of 1024 units and leaves it empty for a text that does not convert or fit.
constexpr int kConvertedUnits = 1024;

wchar_t* AnsiToWide(wchar_t* buffer, const char* text);
char* WideToAnsi(char* buffer, const wchar_t* text);

class Utf8ToWide {
  public:
    explicit Utf8ToWide(const char* text);
    operator const wchar_t*() const { return m_buffer; }

  private:
    wchar_t m_buffer[kConvertedUnits];
};

class WideToUtf8 {
  public:
    explicit WideToUtf8(const wchar_t* text);
    operator const char*() const { return m_buffer; }

  private:
    char m_buffer[kConvertedUnits];
};

// The whole way, or nothing for a text that does not convert.
std::optional<std::string> ansiFromUtf8(const std::string& text);
std::optional<std::string> utf8FromAnsi(const std::string& text);

}  // namespace zunp_client
