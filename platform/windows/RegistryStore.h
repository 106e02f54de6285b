#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace windows {

enum class RegistryRoot { CurrentUser, LocalMachine };

// The numbers are the system's own.
enum class RegistryType { String = 1, ExpandString = 2, Dword = 4, MultiString = 7 };

// Text without an end mark, a number's four bytes, or texts that each end in a zero.
struct RegistryValue {
    RegistryType type = RegistryType::String;
    std::string data;

    static RegistryValue text(std::string text) { return {RegistryType::String, std::move(text)}; }
    static RegistryValue number(uint32_t number);
    // Nothing when it is no number.
    std::optional<uint32_t> asNumber() const;

    bool operator==(const RegistryValue&) const = default;
};

// The registry of the Windows programs: a tree of keys with typed values for each root,
// each kept in one file. Names match without regard to letter case. Programs may share
// it: a change is made under a lock, and readers see whole files only. The keys that
// every Windows has are always there.
class RegistryStore {
  public:
    // The user's own: the folder named by REGISTRY_FOLDER, else one among the settings.
    RegistryStore();
    explicit RegistryStore(std::string folder) : m_folder(std::move(folder)) {}

    bool hasKey(RegistryRoot root, std::string_view key) const;
    std::optional<RegistryValue> read(RegistryRoot root, std::string_view key,
                                      std::string_view name) const;

    // These return false when the file can't be written, or there is no such key (or
    // value); only createKey makes a key, with those above it.
    bool createKey(RegistryRoot root, std::string_view key);
    bool write(RegistryRoot root, std::string_view key, std::string_view name,
               const RegistryValue& value);
    bool deleteValue(RegistryRoot root, std::string_view key, std::string_view name);
    bool deleteKey(RegistryRoot root, std::string_view key);

  private:
    template <typename Edit>
    bool change(RegistryRoot root, Edit edit);

    std::string m_folder;
};

}  // namespace windows
