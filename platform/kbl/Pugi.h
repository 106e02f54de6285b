#pragma once

#include <pugixml.hpp>

namespace kbl {
namespace pugi = ::pugi;
}
