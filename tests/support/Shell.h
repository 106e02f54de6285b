#pragma once

#include <string>

// A path or another text as one word of a shell command.
inline std::string quoted(const std::string& text) {
    std::string word = "'";
    for (char letter : text) word += letter == '\'' ? "'\\''" : std::string(1, letter);
    return word + "'";
}
