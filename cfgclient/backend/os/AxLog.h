#pragma once

#include <cstdarg>
#include <string>

#include "cfgclient/backend/os/AxCriticalSection.h"

// Writes lines to one file a day, to standard error and to the system's debug log, each of
// them only when it is switched on. Levels: 0 none, 1 debug, 2 information, 3 error.
class AxLog {
  public:
    AxLog() = default;
    ~AxLog() { Reset(); }

    // The files are named "<prefix>-<year>-<month>-<day>.log". Creates missing folders;
    // -1 for an empty prefix or when a folder can't be created.
    int SetPath(const char* prefix);
    int SetEchoStderr(bool on);
    int SetEchoDebugger(bool on);
    int SetLevel(int level);
    // Switches every output off.
    void Reset();

    void Write(const char* file, int line, int level, const char* format, va_list arguments);

  private:
    void openFile(int year, int month, int day);
    void closeFile();

    AxCriticalSection m_lock;  // guards all below, and keeps lines whole
    bool m_echoStderr = false;
    bool m_echoDebugger = false;
    int m_level = 2;
    std::string m_prefix;
    int m_file = -1;
    int m_year = 0, m_month = 0, m_day = 0;  // of the open file
};

// Where a line comes from, and its level.
struct AxLogPlace {
    const char* file;
    int line;
    int level;
};

void AX_LogTo(AxLog& log, const char* file, int line, int level, const char* format, ...)
    __attribute__((format(printf, 5, 6)));

// Writes to the log of the process, which is silent until it is configured.
void AX_Log(const AxLogPlace& place, const char* format, ...) __attribute__((format(printf, 2, 3)));
AxLog& AX_ProcessLog();

// Creates each folder that stands before a separator of the path; false when one fails.
bool AX_MakeDirs(const char* path);
