#pragma once

#include <signal.h>

namespace crash {

// The signals that a failing program gets.
constexpr int kCrashSignals[] = {SIGSEGV, SIGBUS, SIGILL, SIGFPE, SIGABRT};

// From now on nobody in this process can replace the handlers of these signals: signal and
// sigaction, which the program then defines itself, refuse to and say so.
void guardCrashSignals();

// Sets a handler past that guard.
int setSignalHandler(int signal, const struct sigaction* action);

}  // namespace crash
