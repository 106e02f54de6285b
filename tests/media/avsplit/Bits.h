#pragma once

#include <initializer_list>
#include <string>
#include <utility>

// Puts bits together: {value, width} from the most significant bit on. Filled up with zeros to
// `size` bytes, or to whole ones.
inline std::string bits(std::initializer_list<std::pair<unsigned, int>> fields, size_t size = 0) {
    std::string text;
    size_t at = 0;
    for (auto [value, width] : fields)
        while (width--) {
            if (at % 8 == 0) text += '\0';
            if (value >> width & 1) text.back() |= static_cast<char>(0x80 >> at % 8);
            ++at;
        }
    if (text.size() < size) text.resize(size);
    return text;
}

// An unsigned Exp-Golomb code, for the list above.
inline std::pair<unsigned, int> ue(unsigned value) {
    int width = 0;
    while ((value + 1) >> (width + 1)) ++width;
    return {value + 1, 2 * width + 1};
}
