#include "platform/crash/SignalGuard.h"

#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <string_view>

namespace {

std::atomic<bool> guarded{false};

// What the C library's sigaction does, under its other name.
extern "C" int __sigaction(int signal, const struct sigaction* action, struct sigaction* old);

bool refuses(int signal) {
    return guarded && std::find(std::begin(crash::kCrashSignals), std::end(crash::kCrashSignals),
                                signal) != std::end(crash::kCrashSignals);
}

// Takes the place of the function that would set a new filter.
void SetUnhandledExceptionFilter2() {
    constexpr std::string_view kLine = "enter SetUnhandledExceptionFilter2\n";
    [[maybe_unused]] ssize_t written = write(STDOUT_FILENO, kLine.data(), kLine.size());
}

}  // namespace

namespace crash {

void guardCrashSignals() {
    guarded = true;
}

void handleCrashSignals(void (*handler)(int, siginfo_t*, void*)) {
    static char stackMemory[128 * 1024];
    stack_t stack{};
    stack.ss_sp = stackMemory;
    stack.ss_size = sizeof stackMemory;
    sigaltstack(&stack, nullptr);
    struct sigaction action {};
    action.sa_sigaction = handler;
    action.sa_flags = SA_SIGINFO | SA_ONSTACK | SA_NODEFER;
    for (int signal : kCrashSignals) __sigaction(signal, &action, nullptr);
}

void restoreDefault(int signal) {
    struct sigaction action {};
    action.sa_handler = SIG_DFL;
    __sigaction(signal, &action, nullptr);
}

}  // namespace crash

extern "C" {

int sigaction(int signal, const struct sigaction* action, struct sigaction* old) noexcept {
    if (!action || !refuses(signal)) return __sigaction(signal, action, old);
    SetUnhandledExceptionFilter2();
    if (old) *old = {};
    return 0;
}

sighandler_t signal(int signal, sighandler_t handler) noexcept {
    struct sigaction action {
    }, old{};
    action.sa_handler = handler;
    action.sa_flags = SA_RESTART;
    return sigaction(signal, &action, &old) == 0 ? old.sa_handler : SIG_ERR;
}
}
