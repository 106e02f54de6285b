#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/windows/RegistryStore.h"

// What the programs ask about this machine.
namespace windows {

// The IPv4 addresses in use, in dotted form, without the machine's link to itself.
std::vector<std::string> localIpv4Addresses();

// The bytes this user may still write to the disk that holds the path, or will hold it;
// nothing when that can't be told.
std::optional<uint64_t> freeDiskSpace(std::string_view path);

// The Windows that this machine stands for.
struct OsVersion {
    bool windowsNt = false;
    uint32_t major = 0;
    uint32_t minor = 0;
    uint32_t productType = 0;            // 1: workstation
    uint32_t suiteMask = 0;              // 0x2000: Home Server suite
    uint32_t processorArchitecture = 0;  // 9: 64-bit x86
    uint32_t serverR2 = 0;               // not 0: Server 2003 R2
};

// From the number values of the registry's key SOFTWARE\Microsoft\Windows NT\CurrentVersion:
// CurrentMajorVersionNumber, CurrentMinorVersionNumber, ProductType, SuiteMask,
// ProcessorArchitecture and ServerR2. Without the first, the system is no Windows.
OsVersion osVersion(const RegistryStore& registry = {});

}  // namespace windows
