#include "platform/windows/RegistryTree.h"

#include <charconv>

namespace windows {
namespace {

constexpr struct {
    RegistryType type;
    std::string_view name;
} kTypes[] = {
    {RegistryType::String, "string"},
    {RegistryType::ExpandString, "expand"},
    {RegistryType::Dword, "dword"},
    {RegistryType::MultiString, "multi"},
};

// Text in quotes; what could end it or its line is written as %xx.
std::string quoted(std::string_view text) {
    constexpr char kDigits[] = "0123456789abcdef";
    std::string result = "\"";
    for (char c : text) {
        auto byte = static_cast<unsigned char>(c);
        if (byte >= 0x20 && c != '"' && c != '%' && byte != 0x7f) {
            result += c;
        } else {
            result += '%';
            result += kDigits[byte >> 4];
            result += kDigits[byte & 15];
        }
    }
    return result += '"';
}

// Takes such a text off the front of `rest`.
std::optional<std::string> takeQuoted(std::string_view& rest) {
    size_t end = rest.find('"', 1);
    if (!rest.starts_with('"') || end == rest.npos) return std::nullopt;
    std::string result;
    for (size_t i = 1; i < end; ++i) {
        if (rest[i] != '%') {
            result += rest[i];
            continue;
        }
        unsigned char byte = 0;
        const char* digits = rest.data() + i + 1;
        if (i + 2 >= end || std::from_chars(digits, digits + 2, byte, 16).ptr != digits + 2)
            return std::nullopt;
        result += static_cast<char>(byte);
        i += 2;
    }
    rest.remove_prefix(end + 1);
    return result;
}

bool takeWord(std::string_view& rest, std::string_view word) {
    if (!rest.starts_with(word)) return false;
    rest.remove_prefix(word.size());
    return true;
}

bool parseValue(std::string_view line, RegistryKey& key) {
    std::optional<std::string> name = takeQuoted(line);
    if (!name || !takeWord(line, "=")) return false;
    for (const auto& type : kTypes) {
        if (!takeWord(line, type.name)) continue;
        std::optional<std::string> data;
        if (takeWord(line, ":")) data = takeQuoted(line);
        if (!data || !line.empty()) return false;
        key[*name] = {type.type, std::move(*data)};
        return true;
    }
    return false;
}

}  // namespace

std::string formatRegistry(const RegistryTree& tree) {
    std::string text;
    for (const auto& [path, key] : tree) {
        text.append("[").append(quoted(path)).append("]\n");
        for (const auto& [name, value] : key) {
            text.append(quoted(name)).append("=");
            for (const auto& type : kTypes)
                if (type.type == value.type) text.append(type.name);
            text.append(":").append(quoted(value.data)).append("\n");
        }
    }
    return text;
}

std::optional<RegistryTree> parseRegistry(std::string_view text) {
    RegistryTree tree;
    RegistryKey* key = nullptr;
    while (!text.empty()) {
        std::string_view line = text.substr(0, text.find('\n'));
        text.remove_prefix(std::min(line.size() + 1, text.size()));
        if (takeWord(line, "[")) {
            std::optional<std::string> path = takeQuoted(line);
            if (!path || line != "]") return std::nullopt;
            key = &tree[*path];
        } else if (!key || !parseValue(line, *key)) {
            return std::nullopt;
        }
    }
    return tree;
}

}  // namespace windows
