#include "media/avsplit/io/ZelkUrl.h"

#include <charconv>

namespace Norvale::Avsplit {

bool ParseUrl(std::string_view url, URLInfo& info) {
    info = {};
    if (!url.starts_with(kZelkPrefix)) return false;
    url.remove_prefix(kZelkPrefix.size());

    size_t userEnd = url.find(':');
    size_t passwordEnd = url.rfind('@');
    size_t addressEnd = url.rfind(':');
    constexpr size_t kNone = std::string_view::npos;
    if (userEnd == kNone || passwordEnd == kNone) return false;
    size_t portEnd = url.find('/', addressEnd);
    if (userEnd == 0 || userEnd + 1 >= passwordEnd || passwordEnd + 1 >= addressEnd ||
        portEnd == kNone || addressEnd + 1 >= portEnd)
        return false;

    std::string_view port = url.substr(addressEnd + 1, portEnd - addressEnd - 1);
    int number = 0;
    std::from_chars(port.data(), port.data() + port.size(), number);
    info.nPort = number;
    info.strUserName = url.substr(0, userEnd);
    info.strPassword = url.substr(userEnd + 1, passwordEnd - userEnd - 1);
    info.strIP = url.substr(passwordEnd + 1, addressEnd - passwordEnd - 1);
    info.strFileName = url.substr(portEnd + 1);
    return true;
}

}  // namespace Norvale::Avsplit
