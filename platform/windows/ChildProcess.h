#pragma once

#include <optional>
#include <string>
#include <utility>
#include <vector>

namespace windows {

// What to start, without a shell in between. A script without a "#!" line runs by /bin/sh.
struct Launch {
    std::string program;  // its path on this system
    std::vector<std::string> arguments{};
    std::string folder{};  // to work in; empty: the caller's
    bool silent = false;   // without the caller's terminal
    int output = -1;       // descriptors that take its standard output and errors;
    int errors = -1;       // -1: the caller's
    int input = -1;        // the same for what it reads
};

// A program started by this one, in a session of its own, so that it can outlive it.
// One that nobody waits for is cleaned up by a later reap.
class ChildProcess {
  public:
    // Nothing, with errno, when the system refuses.
    static std::optional<ChildProcess> start(const Launch& launch);
    // Starts a program, waits for its end and returns its exit code; nothing when it did not
    // start. `output` receives what it wrote, errors included.
    static std::optional<int> run(Launch launch, std::string* output = nullptr);
    // Cleans up after ended programs that nobody waits for.
    static void reap();

    ChildProcess(ChildProcess&& other) noexcept : m_id(std::exchange(other.m_id, 0)) {}
    ChildProcess& operator=(ChildProcess&& other) noexcept {
        std::swap(m_id, other.m_id);
        return *this;
    }
    ~ChildProcess();

    int id() const { return m_id; }
    // The exit code; 128 and the signal's number when a signal ended it. Call it once.
    int wait();

  private:
    explicit ChildProcess(int id) : m_id(id) {}

    int m_id;
};

}  // namespace windows
