#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace Norvale::Avsplit {

inline constexpr std::string_view kZelkPrefix = "zelk://";

// The parts of "zelk://user:password@address:port/bucket/file". The password may hold ":" and "@"
// and goes to the storage library only, never into a log.
struct URLInfo {
    std::string strIP;
    int nPort = 0;
    std::string strUserName;
    std::string strPassword;
    std::string strFileName;
};

// False, with the fields left empty, for anything else.
bool ParseUrl(std::string_view url, URLInfo& info);

}  // namespace Norvale::Avsplit
