#include "platform/crash/ThreadSnapshot.h"

#include <asm/prctl.h>
#include <errno.h>
#include <stdlib.h>
#include <string.h>
#include <time.h>

#include <algorithm>
#include <atomic>

#include "platform/crash/DirectoryReader.h"

namespace crash {
namespace {

constexpr size_t kMaxThreads = 1024;
constexpr int kAnswerTimeMs = 1000;

// Filled by the threads themselves, each in its handler of the signal.
ThreadState states[kMaxThreads];
std::atomic<size_t> claimed{0};
std::atomic<size_t> filled{0};
std::atomic<bool> held{false};

int holdSignal() {
    return SIGRTMAX - 2;
}

void sleepOneMs() {
    timespec time{0, 1'000'000};
    nanosleep(&time, nullptr);
}

void storeState(ThreadState& state, const ucontext_t& context) {
    const greg_t* from = context.uc_mcontext.gregs;
    user_regs_struct to{};
    to.r15 = from[REG_R15];
    to.r14 = from[REG_R14];
    to.r13 = from[REG_R13];
    to.r12 = from[REG_R12];
    to.rbp = from[REG_RBP];
    to.rbx = from[REG_RBX];
    to.r11 = from[REG_R11];
    to.r10 = from[REG_R10];
    to.r9 = from[REG_R9];
    to.r8 = from[REG_R8];
    to.rax = from[REG_RAX];
    to.rcx = from[REG_RCX];
    to.rdx = from[REG_RDX];
    to.rsi = from[REG_RSI];
    to.rdi = from[REG_RDI];
    to.orig_rax = ~0ull;  // not inside a system call
    to.rip = from[REG_RIP];
    to.eflags = from[REG_EFL];
    to.rsp = from[REG_RSP];
    to.cs = from[REG_CSGSFS] & 0xffff;
    to.ss = from[REG_CSGSFS] >> 48 & 0xffff;
    syscall(SYS_arch_prctl, ARCH_GET_FS, &to.fs_base);
    syscall(SYS_arch_prctl, ARCH_GET_GS, &to.gs_base);

    state.id = static_cast<pid_t>(syscall(SYS_gettid));
    static_assert(sizeof state.registers == sizeof to);
    memcpy(&state.registers, &to, sizeof to);
    static_assert(sizeof state.floatingPoint == sizeof *context.uc_mcontext.fpregs);
    if (context.uc_mcontext.fpregs)
        memcpy(&state.floatingPoint, context.uc_mcontext.fpregs, sizeof state.floatingPoint);
}

void holdThread(int, siginfo_t*, void* context) {
    if (!held) return;  // an answer that came too late
    int error = errno;
    size_t index = claimed.fetch_add(1);
    if (index < kMaxThreads) storeState(states[index], *static_cast<ucontext_t*>(context));
    ++filled;
    while (held) sleepOneMs();
    errno = error;
}

}  // namespace

void ThreadSnapshot::prepare() {
    struct sigaction action {};
    action.sa_sigaction = holdThread;
    action.sa_flags = SA_SIGINFO | SA_RESTART | SA_ONSTACK;
    sigaction(holdSignal(), &action, nullptr);
}

ThreadSnapshot::ThreadSnapshot(const ucontext_t& context) {
    storeState(states[0], context);
    claimed = filled = 1;
    held = true;

    size_t asked = 1;
    DirectoryReader tasks("/proc/self/task");
    while (const char* name = tasks.next()) {
        pid_t id = atoi(name);
        if (id > 0 && id != states[0].id && syscall(SYS_tgkill, getpid(), id, holdSignal()) == 0)
            ++asked;
    }
    for (int waited = 0; filled < asked && waited < kAnswerTimeMs; ++waited) sleepOneMs();
    m_threads = {states, std::min<size_t>(filled, kMaxThreads)};
}

ThreadSnapshot::~ThreadSnapshot() {
    held = false;
}

}  // namespace crash
