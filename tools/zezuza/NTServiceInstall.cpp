// How the service is put into the service manager's care, and taken out again.
#include <errno.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <thread>
#include <vector>

#include "tools/zezuza/NTService.h"

using windows::RegistryRoot;
using windows::RegistryType;
using windows::RegistryValue;
using windows::ServiceControl;
using windows::ServiceState;

namespace {

constexpr char kEventLog[] = "SYSTEM\\CurrentControlSet\\Services\\EventLog\\Application";

template <typename... Arguments>
void say(const char* format, const Arguments&... arguments) {
    printf(format, arguments.c_str()...);
    fflush(stdout);
}

// Writes a dot for every second that the service takes to leave a state.
ServiceState waitWhile(ServiceState pending, const ServiceControl& services,
                       const std::string& name) {
    ServiceState state;
    while ((state = services.state(name)) == pending) {
        say(".");
        std::this_thread::sleep_for(std::chrono::seconds(1));
    }
    return state;
}

// A value for a unit file, where a single "%" begins a name for something else.
std::string plainValue(const std::string& text) {
    std::string result;
    for (char c : text) result.append(c == '%' ? 2 : 1, c);
    return result;
}

std::string unitText(const std::string& name, const std::string& program,
                     const std::string& account) {
    std::string text = "[Unit]\nDescription=" + plainValue(name) +
                       "\n\n"
                       "[Service]\nType=notify\nExecStart=\"" +
                       plainValue(program) +
                       "\"\n"
                       // The programs it watches go on when it stops.
                       "KillMode=process\n"
                       // So do all when one of them runs out of memory.
                       "OOMPolicy=continue\nRestart=on-failure\n";
    if (!account.empty()) text.append("User=").append(plainValue(account)).append("\n");
    return text + "\n[Install]\nWantedBy=multi-user.target\n";
}

// Whether the text can't stand in a unit file, as a path in which the manager takes no quotes
// either.
bool isRefused(const std::string& text, std::string_view quotes = {}) {
    return std::any_of(text.begin(), text.end(), [&](unsigned char c) {
        return c < ' ' || c == 0x7f || c == '\\' || quotes.find(c) != quotes.npos;
    });
}

std::vector<std::string> splitTexts(const std::string& data) {
    std::vector<std::string> texts;
    for (size_t begin = 0; begin < data.size();) {
        texts.emplace_back(data.c_str() + begin);
        begin += texts.back().size() + 1;
        if (texts.back().empty()) texts.pop_back();
    }
    return texts;
}

RegistryValue multiString(const std::vector<std::string>& texts) {
    RegistryValue value{RegistryType::MultiString, ""};
    for (const std::string& text : texts) value.data.append(text).push_back('\0');
    value.data.push_back('\0');
    return value;
}

}  // namespace

std::string CNTService::unitFile() const {
    const char* folder = getenv("SYSTEMD_UNIT_FOLDER");
    return std::string(folder ? folder : "/etc/systemd/system") + "/" +
           ServiceControl::unitName(m_name);
}

bool CNTService::openManager() {
    std::string error;
    if (m_services.state(m_name, &error) != ServiceState::Unknown) return true;
    say("OpenSCManager failed - %s\n", error);
    return false;
}

bool CNTService::openService() {
    if (!openManager()) return false;
    if (m_services.state(m_name) != ServiceState::Missing) return true;
    say("OpenService failed - %s\n", std::string("There is no such service"));
    return false;
}

bool CNTService::createUnit(const std::string& program, const std::string& account,
                            std::string& error) {
    if (isRefused(m_name + account) || isRefused(program, "\"'")) {
        error = "Names with backslashes or control characters can't be used, nor paths with quotes";
        return false;
    }
    // It may be one of the system's own, which a file of ours would replace.
    if (m_services.state(m_name) != ServiceState::Missing) {
        error = "There is such a service already";
        return false;
    }
    std::string path = unitFile();
    FILE* file = fopen(path.c_str(), "wxe");
    if (!file) {
        error = path + ": " + strerror(errno);
        return false;
    }
    bool written = fputs(unitText(m_name, program, account).c_str(), file) >= 0;
    written = fclose(file) == 0 && written;
    if (!written) error = path + ": " + strerror(errno);
    if (written && m_services.call({"daemon-reload"}, &error) &&
        m_services.call({"enable", "--", ServiceControl::unitName(m_name)}, &error))
        return true;
    unlink(path.c_str());
    return false;
}

bool CNTService::Install(const std::string& account) {
    std::error_code pathError;
    std::string program = std::filesystem::read_symlink("/proc/self/exe", pathError);
    if (pathError) {
        say("Unable to install %s - %s\n", m_name, pathError.message());
        return false;
    }
    if (!openManager()) return false;
    std::string error;
    if (!createUnit(program, account, error)) {
        say("CreateService failed - %s\n", error);
        return false;
    }
    say("%s installed.\n", m_name);
    AddEventLogSource(program, 7);
    LogEvent("Service installed");
    return true;
}

// True when the service runs no more. One that doesn't run refuses, without a word.
bool CNTService::stopAndWait() {
    ServiceState state = m_services.state(m_name);
    bool stoppable = state == ServiceState::Running || state == ServiceState::Starting;
    if (!stoppable || !m_services.stop(m_name)) return false;
    say("Stopping %s.", m_name);
    bool stopped = waitWhile(ServiceState::Stopping, m_services, m_name) == ServiceState::Stopped;
    say(stopped ? "\n%s stopped.\n" : "\n%s failed to stop.\n", m_name);
    return stopped;
}

bool CNTService::Uninstall() {
    if (!openService()) return false;
    stopAndWait();
    std::string error;
    bool removed = m_services.call({"disable", "--", ServiceControl::unitName(m_name)}, &error);
    if (removed && unlink(unitFile().c_str()) != 0) {
        error = unitFile() + ": " + strerror(errno);
        removed = false;
    }
    if (!removed) {
        say("DeleteService failed - %s\n", error);
        return false;
    }
    m_services.call({"daemon-reload"});
    say("%s removed.\n", m_name);
    RemoveEventLogSource();
    return true;
}

bool CNTService::StopRunning() {
    return openService() && stopAndWait();
}

bool CNTService::StartRunning() {
    if (!openService()) return false;
    say("Starting up %s.", m_name);
    std::string error;
    if (!m_services.start(m_name, &error)) {
        say("\n%s failed to start: %s\n", m_name, error);
        return false;
    }
    bool started = waitWhile(ServiceState::Starting, m_services, m_name) == ServiceState::Running;
    say(started ? "\n%s started.\n" : "\n%s failed to start.\n", m_name);
    return started;
}

bool CNTService::AddEventLogSource(const std::string& messageFile, uint32_t types) {
    constexpr auto kRoot = RegistryRoot::LocalMachine;
    std::string key = std::string(kEventLog) + "\\" + m_name;
    if (!m_registry.createKey(kRoot, key)) return false;
    m_registry.write(kRoot, key, "EventMessageFile", {RegistryType::ExpandString, messageFile});
    m_registry.write(kRoot, key, "TypesSupported", RegistryValue::number(types));

    auto value = m_registry.read(kRoot, kEventLog, "Sources");
    std::vector<std::string> sources = splitTexts(value ? value->data : "");
    if (std::find(sources.begin(), sources.end(), m_name) != sources.end()) return true;
    sources.push_back(m_name);
    return m_registry.write(kRoot, kEventLog, "Sources", multiString(sources));
}

bool CNTService::RemoveEventLogSource() {
    constexpr auto kRoot = RegistryRoot::LocalMachine;
    m_registry.deleteKey(kRoot, std::string(kEventLog) + "\\" + m_name);
    auto value = m_registry.read(kRoot, kEventLog, "Sources");
    std::vector<std::string> sources = splitTexts(value ? value->data : "");
    if (std::erase(sources, m_name) == 0) return true;
    return m_registry.write(kRoot, kEventLog, "Sources", multiString(sources));
}
