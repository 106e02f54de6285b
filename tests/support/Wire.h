#pragma once

#include <sstream>
#include <string>

// Packs the body of a storage packet without the code under test: "4:-1" is a number in so many
// bytes, "s'ab'" a text with its count and end.
inline std::string wire(const std::string& items) {
    std::istringstream in(items);
    std::string result;
    auto number = [&](long value, int size) {
        for (int i = 0; i < size; ++i) result += static_cast<char>(value >> 8 * i);
    };
    for (std::string item; in >> item;) {
        if (item[1] == ':') {
            number(std::stol(item.substr(2)), item[0] - '0');
        } else {  // s'text'
            std::string text = item.substr(2, item.size() - 3);
            number(text.empty() ? 0 : static_cast<long>(text.size()) + 1, 4);
            if (!text.empty()) result += text + '\0';
        }
    }
    return result;
}
