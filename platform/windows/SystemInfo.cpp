#include "platform/windows/SystemInfo.h"

#include <arpa/inet.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <sys/statvfs.h>

#include <filesystem>

#include "platform/windows/Paths.h"

namespace windows {

std::vector<std::string> localIpv4Addresses() {
    std::vector<std::string> addresses;
    ifaddrs* list = nullptr;
    if (getifaddrs(&list) != 0) return addresses;
    for (const ifaddrs* entry = list; entry; entry = entry->ifa_next) {
        if (!entry->ifa_addr || entry->ifa_addr->sa_family != AF_INET) continue;
        if (!(entry->ifa_flags & IFF_UP) || (entry->ifa_flags & IFF_LOOPBACK)) continue;
        char text[INET_ADDRSTRLEN];
        auto* address = reinterpret_cast<const sockaddr_in*>(entry->ifa_addr);
        addresses.push_back(inet_ntop(AF_INET, &address->sin_addr, text, sizeof text));
    }
    freeifaddrs(list);
    return addresses;
}

std::optional<uint64_t> freeDiskSpace(std::string_view path) {
    std::error_code error;
    std::filesystem::path place = std::filesystem::absolute(localPath(path), error);
    struct statvfs status {};
    while (statvfs(place.c_str(), &status) != 0) {
        if (errno != ENOENT || !place.has_relative_path()) return std::nullopt;
        place = place.parent_path();
    }
    return uint64_t{status.f_bavail} * status.f_frsize;
}

OsVersion osVersion(const RegistryStore& registry) {
    auto number = [&](std::string_view name) {
        auto value = registry.read(RegistryRoot::LocalMachine,
                                   "SOFTWARE\\Microsoft\\Windows NT\\CurrentVersion", name);
        return value ? value->asNumber() : std::nullopt;
    };
    OsVersion version;
    std::optional<uint32_t> major = number("CurrentMajorVersionNumber");
    if (!major) return version;
    version.windowsNt = true;
    version.major = *major;
    version.minor = number("CurrentMinorVersionNumber").value_or(0);
    version.productType = number("ProductType").value_or(1);
    version.suiteMask = number("SuiteMask").value_or(0);
    version.processorArchitecture = number("ProcessorArchitecture").value_or(9);
    version.serverR2 = number("ServerR2").value_or(0);
    return version;
}

}  // namespace windows
