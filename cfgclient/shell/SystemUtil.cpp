#include "cfgclient/shell/SystemUtil.h"

#include <sys/utsname.h>

#include <string_view>

#include "platform/windows/Paths.h"
#include "platform/windows/ProcessList.h"
#include "platform/windows/SystemInfo.h"

using windows::RegistryRoot;
using windows::RegistryStore;
using windows::RegistryType;
using windows::RegistryValue;

namespace {

bool writeValue(RegistryRoot root, const std::string& key, const std::string& name,
                const RegistryValue& value) {
    RegistryStore registry;
    if (registry.hasKey(root, key)) return registry.write(root, key, name, value);
    registry.createKey(root, key);
    return false;
}

}  // namespace

std::string GetModulePath() {
    return windows::programFolder();
}

bool FindProcessByName(const wchar_t* name, uint32_t& id) {
    char text[zunp_client::kConvertedUnits];
    auto process = windows::findProcess(zunp_client::WideToAnsi(text, name));
    if (process) id = static_cast<uint32_t>(process->id);
    return process.has_value();
}

bool RegWriteString(RegistryRoot root, const std::string& key, const std::string& name,
                    const std::string& text, bool) {
    return writeValue(root, key, name, RegistryValue::text(text));
}

bool RegWriteDword(RegistryRoot root, const std::string& key, const std::string& name,
                   uint32_t number) {
    return writeValue(root, key, name, RegistryValue::number(number));
}

bool RegWriteMultiString(RegistryRoot root, const std::string& key, const std::string& name,
                         const std::string& texts) {
    return writeValue(root, key, name, {RegistryType::MultiString, texts});
}

bool RegDeleteValueByName(RegistryRoot root, const std::string& key, const std::string& name,
                          bool) {
    return RegistryStore().deleteValue(root, key, name);
}

bool IsWow64() {
    utsname system{};
    return sizeof(void*) == 4 && uname(&system) == 0 &&
           std::string_view(system.machine).ends_with("64");
}

uint64_t GetDiskFreeSpaceMB(const std::string& path) {
    if (windows::lastSeparator(path) == path.npos) return 0;
    return windows::freeDiskSpace(path).value_or(0) >> 20;
}
