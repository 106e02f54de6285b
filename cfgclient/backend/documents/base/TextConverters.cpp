#include "cfgclient/backend/documents/base/TextConverters.h"

#include <iconv.h>

#include <cstring>
#include <cwchar>

namespace zunp_client {
namespace {

// Converts `size` bytes, the terminator among them; both code pages are named, so the
// process's locale plays no part.
template <typename Unit>
Unit* convert(const char* to, const char* from, const void* text, size_t size, Unit* buffer) {
    iconv_t converter = iconv_open(to, from);
    char* in = static_cast<char*>(const_cast<void*>(text));
    char* out = reinterpret_cast<char*>(buffer);
    size_t room = kConvertedUnits * sizeof(Unit);
    bool done = converter != reinterpret_cast<iconv_t>(-1) &&
                iconv(converter, &in, &size, &out, &room) != static_cast<size_t>(-1);
    if (!done) buffer[0] = 0;
    if (converter != reinterpret_cast<iconv_t>(-1)) iconv_close(converter);
    return buffer;
}

}  // namespace

wchar_t* AnsiToWide(wchar_t* buffer, const char* text) {
    return convert("WCHAR_T", "UTF-8", text, strlen(text) + 1, buffer);
}

char* WideToAnsi(char* buffer, const wchar_t* text) {
    return convert("UTF-8", "WCHAR_T", text, (wcslen(text) + 1) * sizeof(wchar_t), buffer);
}

Utf8ToWide::Utf8ToWide(const char* text) {
    convert("WCHAR_T", "UTF-8", text, strlen(text) + 1, m_buffer);
}

WideToUtf8::WideToUtf8(const wchar_t* text) {
    convert("UTF-8", "WCHAR_T", text, (wcslen(text) + 1) * sizeof(wchar_t), m_buffer);
}

std::optional<std::string> ansiFromUtf8(const std::string& text) {
    char ansi[kConvertedUnits];
    std::string converted = WideToAnsi(ansi, Utf8ToWide(text.c_str()));
    if (converted.empty() && !text.empty()) return std::nullopt;
    return converted;
}

std::optional<std::string> utf8FromAnsi(const std::string& text) {
    wchar_t wide[kConvertedUnits];
    std::string converted(WideToUtf8(AnsiToWide(wide, text.c_str())));
    if (converted.empty() && !text.empty()) return std::nullopt;
    return converted;
}

}  // namespace zunp_client
