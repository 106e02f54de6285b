#pragma once

#include <algorithm>
#include <string_view>

namespace Norvale::Media {

// Components know formats by names that callers write all in capitals or all in small letters.
inline bool isNamed(std::string_view name, std::string_view capitals) {
    auto small = [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c; };
    return name == capitals || std::ranges::equal(name, capitals, {}, {}, small);
}

}  // namespace Norvale::Media
