#include "cfgclient/backend/os/AxString.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <cstring>
#include <string_view>

namespace {

constexpr auto kNone = std::string_view::npos;

int index(size_t position) {
    return position == kNone ? -1 : static_cast<int>(position);
}

int boundedCopy(std::string_view text, char* out, int size) {
    if (!out || size < 1) return 0;
    size_t count = std::min(text.size(), static_cast<size_t>(size) - 1);
    if (count) memmove(out, text.data(), count);
    out[count] = '\0';
    return static_cast<int>(count);
}

size_t findNth(std::string_view text, std::string_view part, int n) {
    if (n < 1) return kNone;
    size_t found = text.find(part);
    while (--n > 0 && found != kNone) found = text.find(part, found + part.size());
    return found;
}

template <typename Change>
int changeEach(char* text, char first, char last, Change change) {
    char* end = text + strlen(text);
    for (char* c = text; c != end; ++c)
        if (*c >= first && *c <= last) *c = change(*c);
    return static_cast<int>(end - text);
}

}  // namespace

int AX_IndexOfChar(const char* text, char character) {
    return AX_IndexOfNthChar(1, text, character);
}
int AX_IndexOfNthChar(int n, const char* text, char character) {
    return index(findNth(text, {&character, 1}, n));
}
int AX_IndexOfString(const char* text, const char* part) {
    return index(findNth(text, part, 1));
}
int AX_IndexOfNthString(int n, const char* text, const char* part) {
    if (strlen(part) > strlen(text)) return -3;
    return index(findNth(text, part, n));
}

int AX_StrUpper(char* text) {
    return changeEach(text, 'a', 'z', [](char c) { return static_cast<char>(c - 'a' + 'A'); });
}
int AX_StrLower(char* text) {
    return changeEach(text, 'A', 'Z', [](char c) { return static_cast<char>(c - 'A' + 'a'); });
}

char* AX_SubString(const char* text, int start, int end, char* out, int size) {
    int length = static_cast<int>(strlen(text));
    start = std::clamp(start, 0, length);
    end = std::clamp(end, start, length);
    boundedCopy({text + start, static_cast<size_t>(end - start)}, out, size);
    return out;
}

int AX_CopyToSeparator(const char* text, char separator, char* out, int size) {
    std::string_view all(text);
    boundedCopy(all.substr(0, std::min(all.find(separator), all.find("\r\n"))), out, size);
    return 0;
}

int AX_GetField(const char* text, char separator, int n, char* out, int size) {
    int before = n > 1 ? AX_IndexOfNthChar(n - 1, text, separator) : -1;
    if (n < 1 || (n > 1 && before < 0)) {
        boundedCopy({}, out, size);
        return -1;
    }
    return AX_CopyToSeparator(text + before + 1, separator, out, size);
}

int AX_CopyAfterChar(const char* text, char character, char* out, int size) {
    const char* found = strchr(text, character);
    boundedCopy(found ? found + 1 : "", out, size);
    return 0;
}

int AX_CopyBeforeChar(const char* text, char character, char* out, int size) {
    const char* found = strchr(text, character);
    boundedCopy({text, found ? static_cast<size_t>(found - text) : 0}, out, size);
    return 0;
}

int AX_CopyHeaderBlock(const char* text, char* out, int size) {
    constexpr std::string_view kBlankLine = "\r\n\r\n";
    std::string_view all(text);
    size_t end = all.find(kBlankLine);
    bool found = end != kNone && end != 0;
    boundedCopy(found ? all.substr(0, end + kBlankLine.size()) : "", out, size);
    return found ? 0 : -1;
}

char* AX_Trim(char* text) {
    constexpr char kBlanks[] = " \t\r\n\b\f";
    std::string_view all(text);
    size_t first = std::min(all.find_first_not_of(kBlanks), all.size());
    size_t end = all.find_last_not_of(kBlanks) + 1;  // none: 0
    std::string_view kept = end > first ? all.substr(first, end - first) : "";
    boundedCopy(kept, text, static_cast<int>(all.size()) + 1);
    return text;
}

int AX_StrCat(char* destination, const char* source, int size) {
    if (size < 1) return 0;
    auto* end = static_cast<char*>(memchr(destination, '\0', static_cast<size_t>(size)));
    if (!end) {
        destination[size - 1] = '\0';
        return 0;
    }
    return boundedCopy(source ? source : "", end, size - static_cast<int>(end - destination));
}
int AX_StrCopy(char* destination, const char* source, int size) {
    return boundedCopy(source ? source : "", destination, size);
}
int AX_StrCopyN(char* destination, int size, const char* source, int n) {
    if (!source || n < 0) n = 0;
    return boundedCopy({source, n ? strnlen(source, static_cast<size_t>(n)) : 0}, destination,
                       size);
}

int AX_Snprintf(char* buffer, int size, const char* format, ...) {
    if (size < 1) return -1;
    va_list arguments;
    va_start(arguments, format);
    int length = vsnprintf(buffer, static_cast<size_t>(size), format, arguments);
    va_end(arguments);
    return std::min(length, size - 1);
}
