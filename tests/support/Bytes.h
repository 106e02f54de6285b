#pragma once

#include <cctype>
#include <cstdlib>
#include <string>
#include <string_view>

// The bytes of a text like "01 10 'abc' 00": pairs of hex digits, and characters in quotes.
inline std::string bytes(std::string_view text) {
    std::string result;
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] == '\'') {
            size_t end = text.find('\'', i + 1);
            result += text.substr(i + 1, end - i - 1);
            i = end;
        } else if (isxdigit(static_cast<unsigned char>(text[i]))) {
            result +=
                static_cast<char>(strtol(std::string(text.substr(i++, 2)).c_str(), nullptr, 16));
        }
    }
    return result;
}
