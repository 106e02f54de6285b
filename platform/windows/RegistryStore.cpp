#include "platform/windows/RegistryStore.h"

#include <fcntl.h>
#include <pwd.h>
#include <stdlib.h>
#include <string.h>
#include <sys/file.h>
#include <unistd.h>

#include "platform/windows/Paths.h"
#include "platform/windows/RegistryTree.h"

namespace windows {
namespace {

constexpr struct {
    RegistryRoot root;
    std::string_view key;
} kSystemKeys[] = {
    {RegistryRoot::CurrentUser, "Control Panel\\Desktop\\ResourceLocale"},
    {RegistryRoot::LocalMachine, "SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\Run"},
    {RegistryRoot::LocalMachine, "SOFTWARE\\Microsoft\\Windows NT\\CurrentVersion"},
    {RegistryRoot::LocalMachine, "SYSTEM\\CurrentControlSet\\Services\\EventLog\\Application"},
    {RegistryRoot::LocalMachine, "SYSTEM\\CurrentControlSet\\Services\\W32Time\\Config"},
    {RegistryRoot::LocalMachine, "SYSTEM\\CurrentControlSet\\Services\\W32Time\\Parameters"},
    {RegistryRoot::LocalMachine,
     "SYSTEM\\CurrentControlSet\\Services\\W32Time\\TimeProviders\\NtpClient"},
    {RegistryRoot::LocalMachine,
     "SYSTEM\\CurrentControlSet\\Services\\W32Time\\TimeProviders\\NtpServer"},
};

std::string userFolder() {
    if (const char* set = getenv("REGISTRY_FOLDER")) return set;
    if (const char* settings = getenv("XDG_CONFIG_HOME"); settings && *settings)
        return std::string(settings) + "/VideoServerTools/registry";
    const char* home = getenv("HOME");
    const passwd* user = home ? nullptr : getpwuid(getuid());
    if (user) home = user->pw_dir;
    return std::string(home ? home : "/") + "/.config/VideoServerTools/registry";
}

std::string fileOf(const std::string& folder, RegistryRoot root) {
    return folder + (root == RegistryRoot::CurrentUser ? "/CurrentUser" : "/LocalMachine");
}

std::string_view withoutEnd(std::string_view key) {
    while (key.ends_with('\\')) key.remove_suffix(1);
    return key;
}

void addKey(RegistryTree& tree, std::string_view key) {
    for (size_t end = 0; end != key.npos;) {
        end = key.find('\\', end + 1);
        tree.try_emplace(std::string(key.substr(0, end)));
    }
}

// Nothing when there is a file that can't be read: a change must not replace it.
std::optional<RegistryTree> load(const std::string& folder, RegistryRoot root) {
    std::string file = fileOf(folder, root);
    std::string text;
    std::optional<RegistryTree> tree;
    if (readFileWhole(file, text))
        tree = parseRegistry(text);
    else if (access(file.c_str(), F_OK) != 0)
        tree.emplace();
    if (tree)
        for (const auto& system : kSystemKeys)
            if (system.root == root) addKey(*tree, system.key);
    return tree;
}

}  // namespace

RegistryValue RegistryValue::number(uint32_t number) {
    std::string data(sizeof number, '\0');
    memcpy(data.data(), &number, sizeof number);
    return {RegistryType::Dword, data};
}

std::optional<uint32_t> RegistryValue::asNumber() const {
    uint32_t number = 0;
    if (type != RegistryType::Dword || data.size() != sizeof number) return std::nullopt;
    memcpy(&number, data.data(), sizeof number);
    return number;
}

RegistryStore::RegistryStore() : m_folder(userFolder()) {}

// Makes `edit` on the current tree and stores the result when it returns true.
template <typename Edit>
bool RegistryStore::change(RegistryRoot root, Edit edit) {
    if (!createFolders(m_folder)) return false;
    // The files are replaced on every change, so the lock stands on their folder.
    int lock = open(m_folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (lock < 0) return false;
    bool done = flock(lock, LOCK_EX) == 0;
    std::optional<RegistryTree> tree;
    if (done) tree = load(m_folder, root);
    done = tree && edit(*tree) && writeFileWhole(fileOf(m_folder, root), formatRegistry(*tree));
    close(lock);
    return done;
}

bool RegistryStore::hasKey(RegistryRoot root, std::string_view key) const {
    std::optional<RegistryTree> tree = load(m_folder, root);
    return tree && tree->contains(withoutEnd(key));
}

std::optional<RegistryValue> RegistryStore::read(RegistryRoot root, std::string_view key,
                                                 std::string_view name) const {
    std::optional<RegistryTree> tree = load(m_folder, root);
    if (!tree) return std::nullopt;
    auto values = tree->find(withoutEnd(key));
    if (values == tree->end()) return std::nullopt;
    auto value = values->second.find(name);
    if (value == values->second.end()) return std::nullopt;
    return value->second;
}

bool RegistryStore::createKey(RegistryRoot root, std::string_view key) {
    return change(root, [&](RegistryTree& tree) {
        addKey(tree, withoutEnd(key));
        return true;
    });
}

bool RegistryStore::write(RegistryRoot root, std::string_view key, std::string_view name,
                          const RegistryValue& value) {
    return change(root, [&](RegistryTree& tree) {
        auto values = tree.find(withoutEnd(key));
        if (values == tree.end()) return false;
        values->second.insert_or_assign(std::string(name), value);
        return true;
    });
}

bool RegistryStore::deleteValue(RegistryRoot root, std::string_view key, std::string_view name) {
    return change(root, [&](RegistryTree& tree) {
        auto values = tree.find(withoutEnd(key));
        if (values == tree.end()) return false;
        auto value = values->second.find(name);
        if (value == values->second.end()) return false;
        values->second.erase(value);
        return true;
    });
}

bool RegistryStore::deleteKey(RegistryRoot root, std::string_view key) {
    return change(root, [&](RegistryTree& tree) {
        auto values = tree.find(withoutEnd(key));
        if (values == tree.end()) return false;
        tree.erase(values);
        return true;
    });
}

}  // namespace windows
