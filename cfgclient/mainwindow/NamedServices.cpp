#include "cfgclient/mainwindow/NamedServices.h"

#include <chrono>
#include <thread>

#include "platform/windows/ServiceControl.h"

using std::chrono::steady_clock;
using windows::ServiceControl;
using windows::ServiceState;

namespace {

bool await(const ServiceControl& control, const std::string& service, ServiceState wanted) {
    const auto end = steady_clock::now() + std::chrono::seconds(30);
    while (steady_clock::now() < end) {
        ServiceState state = control.state(service);
        if (state == wanted) return true;
        if (state == ServiceState::Unknown || state == ServiceState::Missing) return false;
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    }
    return false;
}

}  // namespace

bool StopNamedService(const std::string& service, bool wait) {
    ServiceControl control;
    return control.state(service) == ServiceState::Running && control.stop(service) &&
           (!wait || await(control, service, ServiceState::Stopped));
}

bool StartNamedService(const std::string& service, bool wait) {
    ServiceControl control;
    return control.state(service) == ServiceState::Stopped && control.start(service) &&
           (!wait || await(control, service, ServiceState::Running));
}
