#pragma once

#include <strings.h>

#include <map>
#include <optional>
#include <string>
#include <string_view>

#include "platform/windows/RegistryStore.h"

namespace windows {

struct LessWithoutCase {
    using is_transparent = void;
    bool operator()(std::string_view a, std::string_view b) const {
        int order = strncasecmp(a.data(), b.data(), std::min(a.size(), b.size()));
        return order ? order < 0 : a.size() < b.size();
    }
};

using RegistryKey = std::map<std::string, RegistryValue, LessWithoutCase>;
// Keys by their whole path.
using RegistryTree = std::map<std::string, RegistryKey, LessWithoutCase>;

// The file of a tree: a line ["key"] for each key, then its values as "name"=type:"data".
// In the quotes, bytes that could end the text or the line stand as %xx.
std::string formatRegistry(const RegistryTree& tree);
// Nothing when the text is no such file.
std::optional<RegistryTree> parseRegistry(std::string_view text);

}  // namespace windows
