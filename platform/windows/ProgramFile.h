#pragma once

#include <string>

#include "platform/windows/ProcessList.h"

namespace windows {

// A program on disk, to tell which processes run it.
class ProgramFile {
  public:
    // `foundByName`: it was looked up along PATH, as others may do who start it.
    explicit ProgramFile(const std::string& path, bool foundByName = false);

    // Also when the program was replaced or moved since the process began. Where the path is a
    // link, only processes that were started under its name count: others run the same file for
    // purposes of their own.
    bool isRunBy(const Process& process) const;

  private:
    std::string m_path;
    std::string m_target;  // the same without links
    bool m_isLink;
    bool m_foundByName;
};

// Whether the process is the interpreter that this script asks for, and runs it.
bool runsScript(const Process& process, const std::string& script);

}  // namespace windows
