#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "platform/infra/String.h"

namespace Norvale::Component {

// How media components describe a frame to one another: "width", "timestamp" and so on.
using AttrMap = std::map<Infra::CString, int64_t, std::less<>>;

// Keys of numbered attributes: blockString("blockpos_top_", 3) is "blockpos_top_3".
template <class Integer>
Infra::CString toSting(Integer number) {
    return std::to_string(number);
}
template <class Integer>
Infra::CString blockString(const char* prefix, Integer number) {
    return prefix + toSting(number);
}

}  // namespace Norvale::Component
