#pragma once

namespace kbl {

// Starts and ends the base library; the name marks this process in the system log.
// Calls nest: the first Init with a name decides it, the last Uninit closes the log.
class DBaseLib {
  public:
    static int Init(const char* logName = nullptr);
    static void Uninit();
};

// Diagnostics of a program, to standard error and the system log (both off at first).
class DPrintLog {
  public:
    static void SetStderr(bool on);
    static void SetSyslog(bool on);

    // Level 4 is routine information; smaller numbers are more severe.
    static void Log(const char* file, int line, const char* function, const char* module, int level,
                    const char* format, ...) __attribute__((format(printf, 6, 7)));
};

}  // namespace kbl

#define KBL_LOG(level, ...) \
    ::kbl::DPrintLog::Log(__FILE__, __LINE__, __func__, "", level, __VA_ARGS__)
