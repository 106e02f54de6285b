// failing_archiver MODE FAILURE: fails under one of the archiver's crash handlers.
#include <signal.h>
#include <stdlib.h>

#include <string>

#include "tools/logarch/CrashMode.h"

static int fail(int, void* how) {
    if (*static_cast<std::string*>(how) == "abort") abort();
    if (*static_cast<std::string*>(how) == "memory") raise(SIGSEGV);
    return 5;
}

int main(int, char** arguments) {
    std::string mode = arguments[1];
    std::string failure = arguments[2];
    if (mode == "vectored") return RunUnderVectoredHandler(fail, 0, &failure);
    if (mode == "none") return RunUnderVectoredHandler(nullptr, 0, nullptr);
    InstallCrashMode(true);
    return fail(0, &failure);
}
