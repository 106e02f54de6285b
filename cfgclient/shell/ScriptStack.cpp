#include "cfgclient/shell/ScriptStack.h"

#include "platform/windows/Paths.h"
#include "platform/windows/ShellOpen.h"

void ScriptStack::push(std::string path) {
    std::lock_guard lock(m_lock);
    m_paths.push_back(std::move(path));
}

std::string ScriptStack::pop() {
    std::lock_guard lock(m_lock);
    if (m_paths.empty()) return {};
    std::string path = std::move(m_paths.back());
    m_paths.pop_back();
    return path;
}

std::optional<windows::ChildProcess> openScript(const std::string& path) {
    return windows::shellOpen(
        {.file = path, .folder = path.substr(0, windows::lastSeparator(path) + 1)});
}
