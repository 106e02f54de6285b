#include "tools/logarch/CrashMode.h"

#include <fcntl.h>
#include <limits.h>
#include <signal.h>
#include <stdio.h>
#include <string.h>
#include <unistd.h>

#include <atomic>

#include "platform/crash/CoreWriter.h"
#include "platform/crash/SignalGuard.h"

namespace {

char dumpPath[PATH_MAX + 4];

template <typename... Values>
void print(const char* format, Values... values) {
    char line[128];
    int length = snprintf(line, sizeof line, format, values...);
    [[maybe_unused]] ssize_t written = write(STDOUT_FILENO, line, static_cast<size_t>(length));
}

// The number under which the Windows programs know a failure.
unsigned exceptionCode(int signal, const siginfo_t& info) {
    switch (signal) {
        case SIGSEGV:
            return 0xC0000005;
        case SIGBUS:
            return 0xC0000006;
        case SIGILL:
            return info.si_code == ILL_PRVOPC ? 0xC0000096 : 0xC000001D;
        case SIGFPE:
            return info.si_code == FPE_INTDIV ? 0xC0000094 : 0xC000008E;
        default:
            return 0xE06D7363;  // an exception of the program's own
    }
}

int OpenCrashDumpFile() {
    unlink(dumpPath);
    return open(dumpPath, O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
}

void WriteCrashDump(const crash::Failure& failure) {
    print("createMiniDump\n");
    int file = OpenCrashDumpFile();
    if (file < 0) {
        print("Create Dump File Failed\n");
        return;
    }
    crash::writeCore(file, &failure);
    close(file);
}

void UnhandledCrashFilter(int signal, siginfo_t* info, void* context) {
    static std::atomic<int> count{0};
    if (int calls = ++count; calls > 1) {
        print("SEH:Must Exit Without Dump,Fatal Exception Count=%d\n", calls);
        _exit(23);
    }
    print("SEH Exception Caught,Code=%x\n", exceptionCode(signal, *info));
    WriteCrashDump({signal, info, static_cast<const ucontext_t*>(context)});
    _exit(1);
}

void VectoredCrashHandler(int signal, siginfo_t* info, void* context) {
    print("VEH Exception Caught,Code=%x\n", exceptionCode(signal, *info));
    if (signal == SIGABRT) {
        crash::restoreDefault(signal);
        return;
    }
    static std::atomic<bool> dumping{false};
    if (dumping.exchange(true)) _exit(2);
    WriteCrashDump({signal, info, static_cast<const ucontext_t*>(context)});
    _exit(2);
}

void prepareDump() {
    ssize_t length = readlink("/proc/self/exe", dumpPath, PATH_MAX);
    strcpy(dumpPath + (length > 0 ? length : 0), ".dmp");
    crash::prepareCoreWriter();
}

}  // namespace

void InstallCrashMode(bool structured) {
    if (!structured) {
        RunUnderVectoredHandler([](int, void*) { return 0; }, 1, nullptr);
        return;
    }
    print("SEH Enabled\n");
    prepareDump();
    crash::handleCrashSignals(UnhandledCrashFilter);
}

int RunUnderVectoredHandler(int (*procedure)(int, void*), int argument, void* userData) {
    print("VEH Enabled\n");
    if (!procedure) {
        print("runVEH,MainProc is NULL\n");
        return 1;
    }
    prepareDump();
    crash::handleCrashSignals(VectoredCrashHandler);
    int result = procedure(argument, userData);
    for (int signal : crash::kCrashSignals) crash::restoreDefault(signal);
    return result;
}
