#pragma once

#include <string_view>

#include "media/avremux/include/avremux.h"

namespace Norvale::Avremux {

// The target that a component knows by a name, given all in capitals or all in small letters.
// SC_NONE for any other.
SC_TYPE fileTarget(std::string_view name);
SC_TYPE streamTarget(std::string_view name);

}  // namespace Norvale::Avremux
