#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>

#include "platform/windows/LetterCase.h"
#include "platform/windows/RegistryStore.h"

namespace windows {

using RegistryKey = std::map<std::string, RegistryValue, LessWithoutCase>;
// Keys by their whole path.
using RegistryTree = std::map<std::string, RegistryKey, LessWithoutCase>;

// The file of a tree: a line ["key"] for each key, then its values as "name"=type:"data".
// In the quotes, bytes that could end the text or the line stand as %xx.
std::string formatRegistry(const RegistryTree& tree);
// Nothing when the text is no such file.
std::optional<RegistryTree> parseRegistry(std::string_view text);

}  // namespace windows
