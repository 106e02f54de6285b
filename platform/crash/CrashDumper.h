#pragma once

#include <string>

#include "platform/crash/CoreWriter.h"

struct CrashDumpOptions {
    bool deleteOldDumps = false;      // before a new one is written
    const char* startLine = nullptr;  // printed once the handler is installed
};

// Turns a fatal error of this process into a dump of its whole memory in the working
// folder, readable by its owner only, which debuggers open as a core. The process writes it
// itself and then ends as it would have without the handler. There is one such object.
class CCrashDumper {
  public:
    // Call once, early and on the main thread, whose stack may overflow then.
    int InstallCrashHandler(const char* prefix, CrashDumpOptions options = {});
    // Keeps all other code in the process from replacing the handlers. 0, or 1 if not possible.
    int PreventOtherExceptionHandling();

    // Writes one dump; without a failure the process can go on afterwards. Always 1.
    int DoMiniDump(const crash::Failure* failure);
    // These return 0, or 1 after printing what failed.
    int CreateMiniDumpFile();
    int WriteMiniDumpFile(const crash::Failure* failure);
    // Deletes the folder's files whose names hold ".dmp".
    void DeleteOldDumps(const char* folder);

  private:
    void CloseMiniDumpFile();

    int m_file = -1;
    std::string m_prefix;
    CrashDumpOptions m_options;
    long m_secondsEastOfUtc = 0;  // as of the installation; a handler can't ask for it
};

CCrashDumper& GetCrashDumper();

// The handlers: of the crash signals, of calls to pure virtual functions, and of invalid
// parameters, after which the program goes on. The first returns 1 when it wrote a dump.
int my_exception_handle(const crash::Failure* failure);
void purecall_handler();
void invalidparameter_handle(const wchar_t* expression, const wchar_t* function,
                             const wchar_t* file, unsigned line, uintptr_t reserved);
