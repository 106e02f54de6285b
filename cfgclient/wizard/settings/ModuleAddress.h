#pragma once

#include <string>

// The documents hold a module's address as "host:port", divided at the last colon. "NULL"
// stands for no address.

// Empty without a colon.
inline std::string HostPart(const std::string& address) {
    size_t colon = address.rfind(':');
    return colon == address.npos ? "" : address.substr(0, colon);
}

inline std::string PortPart(const std::string& address) {
    size_t colon = address.rfind(':');
    return colon == address.npos ? "" : address.substr(colon + 1);
}

inline std::string JoinAddress(const std::string& host, const std::string& port) {
    return host.empty() || port.empty() ? "NULL" : host + ":" + port;
}
