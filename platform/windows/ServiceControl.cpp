#include "platform/windows/ServiceControl.h"

#include <ctype.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>

#include "platform/windows/ShellOpen.h"

namespace windows {
namespace {

constexpr char kTimeService[] = "W32Time";
constexpr char kTimeUnit[] = "systemd-timesyncd.service";

// The value of a "Name=value" line.
std::string_view property(std::string_view text, std::string_view name) {
    while (!text.empty()) {
        std::string_view line = text.substr(0, text.find('\n'));
        text.remove_prefix(std::min(line.size() + 1, text.size()));
        if (line.starts_with(name) && line.substr(name.size()).starts_with('='))
            return line.substr(name.size() + 1);
    }
    return {};
}

}  // namespace

ServiceControl::ServiceControl() {
    const char* set = getenv("SYSTEMCTL");
    m_systemctl = set ? set : "systemctl";
}

std::string ServiceControl::unitName(std::string_view service) {
    if (service == kTimeService) return kTimeUnit;
    std::string unit;
    for (char c : service) {
        bool plain = isalnum(static_cast<unsigned char>(c)) || c == '_' || c == '-' ||
                     (c == '.' && !unit.empty());
        char escaped[8];
        snprintf(escaped, sizeof escaped, "\\x%02x", static_cast<unsigned char>(c));
        unit.append(plain ? std::string_view(&c, 1) : escaped);
    }
    return unit + ".service";
}

bool ServiceControl::call(std::vector<std::string> arguments, std::string* output) const {
    std::string text;
    // Never the one that lies in the folder we work in.
    Launch launch{findProgram(m_systemctl, "/usr/bin"), std::move(arguments)};
    std::optional<int> code = ChildProcess::run(std::move(launch), &text);
    if (!code) text = m_systemctl + ": " + strerror(errno);
    if (output) *output = text.substr(0, text.find_last_not_of("\r\n") + 1);
    return code == 0;
}

ServiceState ServiceControl::state(std::string_view service, std::string* error) const {
    std::string text;
    if (!call({"show", "--property=LoadState,ActiveState,Job", "--", unitName(service)}, &text)) {
        if (error) *error = text;
        return ServiceState::Unknown;
    }
    if (property(text, "LoadState") == "not-found") return ServiceState::Missing;
    std::string_view active = property(text, "ActiveState");
    std::string_view job = property(text, "Job");
    bool pending = !job.empty() && job != "0";
    if (active == "activating") return ServiceState::Starting;
    if (active == "deactivating") return ServiceState::Stopping;
    if (active == "active" || active == "reloading")
        return pending ? ServiceState::Stopping : ServiceState::Running;
    if (active == "inactive" || active == "failed")
        return pending ? ServiceState::Starting : ServiceState::Stopped;
    return ServiceState::Unknown;
}

bool ServiceControl::start(std::string_view service, std::string* error) const {
    return call({"--no-block", "start", "--", unitName(service)}, error);
}

bool ServiceControl::stop(std::string_view service, std::string* error) const {
    return call({"--no-block", "stop", "--", unitName(service)}, error);
}

}  // namespace windows
