#include "cfgclient/shell/BatchArgument.h"

std::optional<std::string> batchArgument(const std::string& text) {
    if (text.find_first_of("\"\r\n") != text.npos) return std::nullopt;
    if (text.find_first_of(" \t&|<>^,;=%") == text.npos) return text;
    std::string quoted = "\"";
    // The one character with a meaning between quotes, unless it is doubled.
    for (char c : text) quoted += c == '%' ? "%%" : std::string(1, c);
    return quoted + '"';
}
