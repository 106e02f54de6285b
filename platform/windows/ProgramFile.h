#pragma once

#include <optional>
#include <string>

#include "platform/windows/ProcessList.h"

namespace windows {

// A program as it lies on disk now, to tell which processes run it.
class ProgramFile {
  public:
    explicit ProgramFile(const std::string& path);

    // Also when the program was replaced since the process began. Where the path is a link,
    // only processes that were started under its name count: others run the same file for
    // purposes of their own.
    bool isRunBy(const Process& process) const;

  private:
    bool isSameFile(const Process& process) const;

    std::string m_path;
    std::string m_target;  // the same without links
    bool m_isLink;
    std::optional<FileId> m_file;
    timespec m_changed{};  // when the file came here, at the latest
};

// Whether the process is the interpreter that this script asks for, and runs it.
bool runsScript(const Process& process, const std::string& script);

}  // namespace windows
