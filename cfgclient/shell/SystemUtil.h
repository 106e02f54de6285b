#pragma once

#include <cstdint>
#include <string>

#include "cfgclient/backend/documents/base/TextConverters.h"
#include "platform/windows/RegistryStore.h"

using zunp_client::AnsiToWide;

// What the client asks of the system. All report a failure by their result alone.

// The program's folder, without a separator at its end.
std::string GetModulePath();

// The first running process whose program has this file name, in any letter case.
bool FindProcessByName(const wchar_t* name, uint32_t& id);

// These write a value into a key that exists. A missing key is only made, empty: then false.
// There is one registry view, so the flag for the 64-bit one changes nothing.
bool RegWriteString(windows::RegistryRoot root, const std::string& key, const std::string& name,
                    const std::string& text, bool view64 = false);
bool RegWriteDword(windows::RegistryRoot root, const std::string& key, const std::string& name,
                   uint32_t number);
// `texts` each end in a zero.
bool RegWriteMultiString(windows::RegistryRoot root, const std::string& key,
                         const std::string& name, const std::string& texts);
bool RegDeleteValueByName(windows::RegistryRoot root, const std::string& key,
                          const std::string& name, bool view64 = false);

// Whether this is a 32-bit program on a 64-bit system.
bool IsWow64();

// What the user may still write to the path's disk, in MiB; 0 when the path names no folder.
uint64_t GetDiskFreeSpaceMB(const std::string& path);
