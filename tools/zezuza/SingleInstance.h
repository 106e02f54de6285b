#pragma once

#include <chrono>
#include <string>

// Held by the one watchdog that may run from a folder, until it is destroyed or the
// process ends. Copies in other folders have their own.
class SingleInstance {
  public:
    SingleInstance() = default;
    ~SingleInstance();
    SingleInstance(const SingleInstance&) = delete;
    SingleInstance& operator=(const SingleInstance&) = delete;

    // False when another process still holds the folder after that many tries. Standard error
    // tells the reason.
    bool acquire(const std::string& folder, int tries = 60,
                 std::chrono::milliseconds pause = std::chrono::seconds(1));

  private:
    int m_lock = -1;
};
