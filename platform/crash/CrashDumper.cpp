#include "platform/crash/CrashDumper.h"

#include <errno.h>
#include <fcntl.h>
#include <stdarg.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <time.h>
#include <unistd.h>

#include <atomic>
#include <chrono>

#include "platform/crash/DirectoryReader.h"
#include "platform/crash/SignalGuard.h"

namespace {

// printf, without the stream's lock and buffer: the failure may have come inside them.
__attribute__((format(printf, 1, 2))) void print(const char* format, ...) {
    char line[1024];
    va_list arguments;
    va_start(arguments, format);
    int length = vsnprintf(line, sizeof line, format, arguments);
    va_end(arguments);
    if (length > static_cast<int>(sizeof line) - 1) length = sizeof line - 1;
    [[maybe_unused]] ssize_t written = write(STDOUT_FILENO, line, static_cast<size_t>(length));
}

void reportFailure(const char* step) {
    const char* text = strerrordesc_np(errno);
    print("%s failed, error: %s\n", step, text ? text : "unknown");
}

// Lets the signal do what it would have done without us, but for the system's own core.
void endBySignal(int signal) {
    rlimit none{};
    setrlimit(RLIMIT_CORE, &none);
    crash::restoreDefault(signal);
    raise(signal);
}

void onCrashSignal(int signal, siginfo_t* info, void* context) {
    static std::atomic<long> owner{0};
    long self = syscall(SYS_gettid);
    long first = 0;
    if (owner.compare_exchange_strong(first, self)) {
        crash::Failure failure{signal, info, static_cast<const ucontext_t*>(context)};
        my_exception_handle(&failure);
    } else if (first != self) {
        // Another thread writes the dump, this one's state included, and then ends us all.
        for (;;) pause();
    }
    endBySignal(signal);
}

}  // namespace

CCrashDumper& GetCrashDumper() {
    static CCrashDumper& dumper = *new CCrashDumper;
    return dumper;
}

int CCrashDumper::InstallCrashHandler(const char* prefix, CrashDumpOptions options) {
    m_prefix = prefix ? prefix : " ";
    m_options = options;
    time_t now = time(nullptr);
    tm local{};
    localtime_r(&now, &local);
    m_secondsEastOfUtc = local.tm_gmtoff;
    crash::prepareCoreWriter();

    crash::handleCrashSignals(onCrashSignal);
    if (options.startLine) print("%s", options.startLine);
    return 0;
}

int CCrashDumper::PreventOtherExceptionHandling() {
    crash::guardCrashSignals();
    return 0;
}

int CCrashDumper::DoMiniDump(const crash::Failure* failure) {
    if (m_options.deleteOldDumps) DeleteOldDumps(".");
    if (CreateMiniDumpFile() != 0) return 1;
    WriteMiniDumpFile(failure);
    CloseMiniDumpFile();
    print("DoMiniDump OK...\n");
    return 1;
}

int CCrashDumper::CreateMiniDumpFile() {
    // The C library's calendar takes a lock that the failure may have left taken.
    namespace chrono = std::chrono;
    chrono::sys_seconds now{chrono::seconds(time(nullptr) + m_secondsEastOfUtc)};
    auto day = chrono::floor<chrono::days>(now);
    chrono::year_month_day date(day);
    chrono::hh_mm_ss clock(now - day);
    char name[260];
    snprintf(name, sizeof name, "%s-%04d%02u%02u-%02d%02d%02d-%ld.dmp", m_prefix.c_str(),
             static_cast<int>(date.year()), static_cast<unsigned>(date.month()),
             static_cast<unsigned>(date.day()), static_cast<int>(clock.hours().count()),
             static_cast<int>(clock.minutes().count()), static_cast<int>(clock.seconds().count()),
             static_cast<long>(getpid()));
    // The dump holds passwords: it must be a new file that only its owner reads.
    unlink(name);
    m_file = open(name, O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
    if (m_file >= 0) return 0;
    reportFailure("CreateMiniDumpFile");
    return 1;
}

int CCrashDumper::WriteMiniDumpFile(const crash::Failure* failure) {
    if (crash::writeCore(m_file, failure)) return 0;
    reportFailure("WriteMiniDumpFile");
    return 1;
}

void CCrashDumper::CloseMiniDumpFile() {
    if (m_file >= 0) close(m_file);
    m_file = -1;
}

void CCrashDumper::DeleteOldDumps(const char* folder) {
    crash::DirectoryReader files(folder);
    while (const char* name = files.next()) {
        struct stat status {};
        if (!strstr(name, ".dmp") ||
            fstatat(files.folder(), name, &status, AT_SYMLINK_NOFOLLOW) != 0 ||
            S_ISDIR(status.st_mode))
            continue;
        unlinkat(files.folder(), name, 0);
        print("Delete exist dmp file %s\n", name);
    }
}

int my_exception_handle(const crash::Failure* failure) {
    print("enter my_exception_handle handle\n");
    if (!failure) {
        print("struct _EXCEPTION_POINTERS* ExceptionInfo == NULL\n");
        return 0;
    }
    return GetCrashDumper().DoMiniDump(failure);
}

void purecall_handler() {
    print("enter purecall_handler handle\n");
    GetCrashDumper().DoMiniDump(nullptr);
}

void invalidparameter_handle(const wchar_t*, const wchar_t*, const wchar_t*, unsigned, uintptr_t) {
    print("enter invalidparameter_handle handle\n");
    GetCrashDumper().DoMiniDump(nullptr);
}

// The compiler's entry for a pure virtual function; its own would end the process at once.
extern "C" void __cxa_pure_virtual() {
    purecall_handler();
    endBySignal(SIGABRT);
    abort();
}
