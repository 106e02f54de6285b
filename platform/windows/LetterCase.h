#pragma once

#include <algorithm>
#include <string_view>

namespace windows {

// The C library folds letters by the user's language, and in Turkish "i" isn't the small "I".
constexpr unsigned char smallLetter(char c) {
    return static_cast<unsigned char>(c >= 'A' && c <= 'Z' ? c - 'A' + 'a' : c);
}

// Names have no letter case on Windows.
inline bool isSameName(std::string_view a, std::string_view b) {
    return std::ranges::equal(a, b, {}, smallLetter, smallLetter);
}

struct LessWithoutCase {
    using is_transparent = void;
    bool operator()(std::string_view a, std::string_view b) const {
        return std::ranges::lexicographical_compare(a, b, {}, smallLetter, smallLetter);
    }
};

}  // namespace windows
