#pragma once

#include <fcntl.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <cstdio>
#include <stdexcept>
#include <string>
#include <thread>
#include <vector>

#include "tests/support/TempFolder.h"

// A running stand-in agent, ended with the object. Serves root(), which begins as a copy of
// the sample install tree. fake_agent/agent.py tells the options.
class FakeAgent {
  public:
    explicit FakeAgent(std::vector<std::string> options = {}) {
        // "-S" leaves out packages that the agent does not need; it starts faster.
        std::vector<std::string> line = {PYTHON3, "-S", FAKE_AGENT};
        line.insert(line.end(), {root(), "--until-eof", "--log", m_folder.path("log")});
        line.insert(line.end(), options.begin(), options.end());
        std::vector<char*> arguments;
        for (std::string& word : line) arguments.push_back(word.data());
        arguments.push_back(nullptr);

        int input[2], output[2];  // the agent ends with the test, however that ends
        if (pipe2(input, O_CLOEXEC) != 0 || pipe2(output, O_CLOEXEC) != 0)
            throw std::runtime_error("no pipe");
        m_input = input[1];
        posix_spawn_file_actions_t actions;
        posix_spawn_file_actions_init(&actions);
        posix_spawn_file_actions_adddup2(&actions, input[0], STDIN_FILENO);
        posix_spawn_file_actions_adddup2(&actions, output[1], STDOUT_FILENO);
        int error = posix_spawnp(&m_process, PYTHON3, &actions, nullptr, arguments.data(), environ);
        posix_spawn_file_actions_destroy(&actions);
        close(input[0]);
        close(output[1]);

        FILE* stream = fdopen(output[0], "r");
        bool ready = error == 0 && fscanf(stream, "port %d", &m_port) == 1;
        fclose(stream);
        if (!ready) throw std::runtime_error("the stand-in agent does not start");
    }
    ~FakeAgent() { stop(); }

    void stop() {
        if (m_process <= 0) return;
        kill(m_process, SIGKILL);
        waitpid(m_process, nullptr, 0);
        m_process = 0;
        close(m_input);
    }

    int port() const { return m_port; }
    std::string root() const { return m_folder.path("install"); }
    std::string read(const std::string& name) const { return m_folder.read("install/" + name); }

    // What the agent did so far, a line each.
    std::string log() const { return m_folder.read("log"); }
    // False when the line does not appear within a long time.
    bool awaitLog(const std::string& line) const {
        using std::chrono::steady_clock;
        auto end = steady_clock::now() + std::chrono::seconds(30);
        while (log().find(line) == std::string::npos) {
            if (steady_clock::now() > end) return false;
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return true;
    }

  private:
    TempFolder m_folder;
    pid_t m_process = 0;
    int m_input = -1;
    int m_port = 0;
};
