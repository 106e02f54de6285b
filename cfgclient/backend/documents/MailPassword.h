#pragma once

#include <string>
#include <string_view>

namespace zunp_client {

// The reversible form in which Mail.xml holds its password: four decimal digits a byte.
std::string ScrambleMailPassword(std::string_view password);
std::string UnscrambleMailPassword(std::string_view scrambled);

}  // namespace zunp_client
