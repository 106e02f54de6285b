// crashing_program WAY: installs the crash handler and fails in the way named.
#include <signal.h>
#include <stdlib.h>
#include <string.h>

#include <atomic>
#include <thread>
#include <vector>

#include "platform/crash/CrashDumper.h"

namespace {

struct Base {
    Base() { call(); }
    virtual ~Base() = default;
    void call() { virtualFunction(); }
    virtual void virtualFunction() = 0;
};
struct Derived : Base {
    void virtualFunction() override {}
};

std::atomic<bool> waiting{false};

__attribute__((noinline)) void otherThreadWaits(int marker) {
    volatile int inOtherThread = marker;
    waiting = true;
    while (inOtherThread) continue;
}

__attribute__((noinline)) void failingFunction(const char* text) {
    std::vector<int> onHeap(1000, 4711);
    int* heapValues = onHeap.data();
    volatile int* nowhere = nullptr;
    *nowhere = heapValues[999] + text[0];
}

__attribute__((noinline)) int overflowStack(int depth) {
    volatile char frame[4096] = {};
    frame[0] = static_cast<char>(depth);
    if (depth < 0) return 0;  // never, but the compiler can't tell
    return overflowStack(depth + 1) + frame[0];
}

}  // namespace

int main(int, char** arguments) {
    std::string way = arguments[1];
    CCrashDumper& dumper = GetCrashDumper();
    dumper.InstallCrashHandler("test.dmp", {way == "deleting", "installed\n"});

    if (way == "guarded") {
        dumper.PreventOtherExceptionHandling();
        signal(SIGSEGV, SIG_IGN);
        struct sigaction ignore {};
        ignore.sa_handler = SIG_IGN;
        sigaction(SIGSEGV, &ignore, nullptr);
    }
    if (way == "thread") {
        std::thread(otherThreadWaits, 815).detach();
        while (!waiting) std::this_thread::yield();
    }
    if (way == "purecall") Derived();
    if (way == "abort") abort();
    if (way == "overflow") return overflowStack(0);
    if (way == "invalid") {
        invalidparameter_handle(nullptr, nullptr, nullptr, 0, 0);
        return 0;
    }
    failingFunction("argument");
}
