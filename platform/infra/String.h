#pragma once

#include <string>

namespace Norvale::Infra {

// The text type at the surface of the runtime and of the media components.
using CString = std::string;

}  // namespace Norvale::Infra
