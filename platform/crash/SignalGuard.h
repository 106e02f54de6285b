#pragma once

#include <signal.h>

namespace crash {

// The signals that a failing program gets.
constexpr int kCrashSignals[] = {SIGSEGV, SIGBUS, SIGILL, SIGFPE, SIGABRT};

// Gives these signals to a handler, on a stack of its own when the failure comes on this
// thread. A failure inside the handler calls it again.
void handleCrashSignals(void (*handler)(int signal, siginfo_t* info, void* context));

// Lets the system act on a signal again.
void restoreDefault(int signal);

// From now on nobody in this process can replace the handlers of these signals: signal and
// sigaction, which the program then defines itself, refuse to and say so.
void guardCrashSignals();

}  // namespace crash
