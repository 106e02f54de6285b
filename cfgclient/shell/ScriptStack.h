#pragma once

#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "platform/windows/ChildProcess.h"

// Batch scripts that wait to be opened: the last one added comes first. Any thread may call it.
class ScriptStack {
  public:
    void push(std::string path);
    std::string pop();  // empty when there is none

  private:
    std::mutex m_lock;
    std::vector<std::string> m_paths;
};

// Opens a script in its own folder; nothing when it can't be started.
std::optional<windows::ChildProcess> openScript(const std::string& path);
