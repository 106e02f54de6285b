#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace windows {

enum class ServiceState { Unknown, Missing, Stopped, Starting, Running, Stopping };

// The services of this machine, which are the units of its service manager. "W32Time"
// is the one that keeps the clock.
class ServiceControl {
  public:
    // Calls the program named by SYSTEMCTL, else "systemctl".
    ServiceControl();
    explicit ServiceControl(std::string systemctl) : m_systemctl(std::move(systemctl)) {}

    // Unknown when the manager can't be asked; `error` then receives the reason.
    ServiceState state(std::string_view service, std::string* error = nullptr) const;
    // These ask for the change and don't wait for it: see state. False, with the reason, when
    // refused.
    bool start(std::string_view service, std::string* error = nullptr) const;
    bool stop(std::string_view service, std::string* error = nullptr) const;

    // Any other command of the manager; `output` receives what it says.
    bool call(std::vector<std::string> arguments, std::string* output = nullptr) const;

    static std::string unitName(std::string_view service);

  private:
    std::string m_systemctl;
};

}  // namespace windows
