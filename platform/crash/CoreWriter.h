#pragma once

#include <signal.h>
#include <sys/ucontext.h>

namespace crash {

// What a signal handler learns about a failure.
struct Failure {
    int signal;
    const siginfo_t* info;
    const ucontext_t* context;
};

// Call once at start-up, before writeCore can be needed.
void prepareCoreWriter();

// Writes this process, as it is, into an empty file that debuggers open as an ELF core:
// all its memory and the registers of every thread, the failing one first. Without a
// failure the caller's own thread comes first. Allocates nothing and takes no lock. False,
// with errno, when the file can't take it.
bool writeCore(int file, const Failure* failure);

}  // namespace crash
