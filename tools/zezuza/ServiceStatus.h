#pragma once

#include <chrono>
#include <mutex>
#include <string>

enum class ServicePhase { Stopped = 1, StartPending = 2, StopPending = 3, Running = 4 };

// Tells the service manager how far this service is, from any thread. Does nothing when the
// program was not started by it.
class ServiceStatus {
  public:
    // Takes the manager's address out of the environment: started programs must not report.
    ServiceStatus();

    bool isService() const { return !m_address.empty(); }
    // The hint is how long the phase may last. False when the manager can't be told.
    bool SetStatus(ServicePhase phase, std::chrono::milliseconds waitHint);

  private:
    bool send(const std::string& text) const;

    std::string m_address;
    std::mutex m_lock;
    int m_checkPoint = 0;  // counts the reports of pending phases
};
