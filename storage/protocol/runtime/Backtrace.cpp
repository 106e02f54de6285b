#include "storage/protocol/runtime/Backtrace.h"

#include <execinfo.h>
#include <fcntl.h>
#include <poll.h>
#include <signal.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <mutex>
#include <vector>

#include "platform/infra/KeepErrno.h"
#include "platform/infra/SignalStack.h"
#include "platform/infra/Thread.h"
#include "platform/infra/Time.h"
#include "storage/protocol/runtime/Log.h"
#include "storage/protocol/runtime/LogWriter.h"
#include "storage/protocol/runtime/ProcessState.h"

namespace Norvale::ZELK {
namespace {

constexpr int kMaxFrames = 100;
constexpr int kReportMs = 5000;  // how long a crashed thread waits for its report
constexpr int kLogWaitMs = 500;  // how much of that may go into waiting for the log

constexpr int kFatalSignals[] = {SIGINT, SIGQUIT, SIGILL,  SIGTRAP, SIGABRT, SIGBUS,
                                 SIGFPE, SIGSEGV, SIGTERM, SIGPWR,  SIGSYS};

constexpr const char* sig_names[] = {
    "ZERO",      "SIGHUP",  "SIGINT",    "SIGQUIT", "SIGILL",   "SIGTRAP", "SIGABRT", "SIGBUS",
    "SIGFPE",    "SIGKILL", "SIGUSR1",   "SIGSEGV", "SIGUSR2",  "SIGPIPE", "SIGALRM", "SIGTERM",
    "SIGSTKFLT", "SIGCHLD", "SIGCONT",   "SIGSTOP", "SIGTSTP",  "SIGTTIN", "SIGTTOU", "SIGURG",
    "SIGXCPU",   "SIGXFSZ", "SIGVTALRM", "SIGPROF", "SIGWINCH", "SIGIO",   "SIGPWR",  "SIGSYS"};

struct Triggers {
    std::mutex mutex;
    std::vector<SignalTrigger> usr1, usr2;
    SignalTrigger exit;
};

Triggers& triggers() {
    static Triggers& triggers = *new Triggers;  // signals come until the very end
    return triggers;
}

// Whether a signal runs the exit trigger; the handler may not take the lock.
constinit std::atomic<bool> s_hasExitTrigger{false};

bool runsExitTrigger(int signal) {
    return (signal == SIGINT || signal == SIGQUIT || signal == SIGTERM) && s_hasExitTrigger;
}

void runTriggers(std::vector<SignalTrigger> Triggers::*list, int signal, const char* name) {
    std::unique_lock lock(triggers().mutex);
    const std::vector<SignalTrigger> found = triggers().*list;
    lock.unlock();
    if (found.empty()) zelkLogWarn("#%d,Not registe %s Trigger\n", 0, name);
    for (const SignalTrigger& trigger : found) trigger(signal);
}

void runExitTrigger(int signal) {
    std::unique_lock lock(triggers().mutex);
    const SignalTrigger trigger = triggers().exit;
    lock.unlock();
    trigger(signal);
}

// What a handler passes to the helper thread; small enough for a pipe to take it in one piece.
struct SignalEvent {
    int signal = 0;
    bool crash = false;
    int frameCount = 0;
    void* frames[kMaxFrames] = {};
};
static_assert(sizeof(SignalEvent) <= 4096);

// Does the work for the handlers, which themselves may do next to nothing.
class SignalThread : public Infra::CThread {
  public:
    SignalThread() : CThread("SignalTriggers") {}

    // False when the system refuses.
    bool start() {
        m_process = getpid();
        if (pipe2(m_events, O_CLOEXEC) != 0 || pipe2(m_reported, O_CLOEXEC) != 0 ||
            fcntl(m_events[1], F_SETFL, O_NONBLOCK) != 0)
            return false;
        // Handlers run on the threads that the signals are meant for. This one never takes any,
        // also while it starts: it would wait for itself.
        sigset_t all, before;
        sigfillset(&all);
        pthread_sigmask(SIG_BLOCK, &all, &before);
        const bool isStarted = createThread();
        pthread_sigmask(SIG_SETMASK, &before, nullptr);
        return isStarted;
    }

    // The rest is for handlers. A forked child has the handlers but not the thread, and the
    // thread cannot wait for itself.
    bool serves() const { return getpid() == m_process && gettid() != m_self; }
    // A trigger may get lost in a flood, as signals of one number do anyway.
    void passTrigger(const SignalEvent& event) { (void)!write(m_events[1], &event, sizeof event); }
    void report(const SignalEvent& crash) {
        m_crashed = true;
        const uint64_t end = Infra::CTime::getCurrentMilliSecond() + kReportMs;
        if (waitFor(m_events[1], POLLOUT, end) &&
            write(m_events[1], &crash, sizeof crash) == sizeof crash)
            waitFor(m_reported[0], POLLIN, end);
    }

  private:
    static bool waitFor(int pipe, short events, uint64_t end) {
        pollfd wanted{.fd = pipe, .events = events, .revents = 0};
        for (uint64_t now; (now = Infra::CTime::getCurrentMilliSecond()) < end;) {
            const int ready = poll(&wanted, 1, static_cast<int>(end - now));
            if (ready >= 0 || errno != EINTR) return ready > 0;
        }
        return false;
    }

    void threadProc() override {
        m_self = gettid();

        SignalEvent event;
        for (;;) {
            const ssize_t got = read(m_events[0], &event, sizeof event);
            if (got < 0 && errno == EINTR) continue;
            if (got != sizeof event) return;
            if (m_crashed && !event.crash) continue;  // the report is more urgent
            CLog::limitWaits(kLogWaitMs);
            handle(event);
        }
    }

    void handle(const SignalEvent& event) {
        if (event.signal == SIGUSR1) {
            runTriggers(&Triggers::usr1, event.signal, "SIGUSR1");
        } else if (event.signal == SIGUSR2) {
            runTriggers(&Triggers::usr2, event.signal, "SIGUSR2");
        } else if (!event.crash) {
            runExitTrigger(event.signal);
        } else {
            zelkLogFatal("#%d,oops! Interrupt sign: %d   %s\n", 0, event.signal,
                         sig_names[event.signal]);
            printStackTrace({event.frames, static_cast<size_t>(event.frameCount)});
            printProcessMaps();
            CLog::instance()->close();
            (void)!write(m_reported[1], "", 1);  // never read: it wakes every crashed thread
        }
    }

    pid_t m_process = 0;
    std::atomic<pid_t> m_self{0};
    std::atomic<bool> m_crashed{false};
    int m_events[2] = {-1, -1};
    int m_reported[2] = {-1, -1};
};

SignalThread* s_thread = nullptr;  // set before the handlers are installed

void interruptTrigger(int signal, siginfo_t* /*info*/, void* /*context*/) {
    const Infra::KeepErrno keep;
    const bool userSignal = signal == SIGUSR1 || signal == SIGUSR2;
    const bool serves = s_thread->serves();
    SignalEvent event{.signal = signal};
    if (userSignal || (serves && runsExitTrigger(signal))) {
        if (serves) s_thread->passTrigger(event);
    } else {
        if (serves) {
            event.crash = true;
            event.frameCount = backtrace(event.frames, kMaxFrames);
            s_thread->report(event);
        }
        raise(signal);  // ends the process when this handler returns
    }
}

void install(int signal, int flags) {
    struct sigaction action {};
    action.sa_sigaction = interruptTrigger;
    action.sa_flags = SA_SIGINFO | SA_ONSTACK | flags;
    sigaction(signal, &action, nullptr);
}

bool installHandlers() {
    zelkLogInfo("Norvale Backtrace init\n");
    void* frame;
    backtrace(&frame, 1);  // its first call allocates memory, which a handler must not
    auto thread = new SignalThread;
    if (!thread->start()) {
        zelkLogError("#%d,no thread for signals, handlers are not installed\n", errno);
        return false;
    }
    s_thread = thread;
    // Stays, as the handlers do. Volatile, so that leak detectors find the pointer.
    [[maybe_unused]] static const Infra::SignalStack* volatile s_stack;
    s_stack = new Infra::SignalStack;
    for (int signal : kFatalSignals) install(signal, SA_RESETHAND);
    for (int signal : {SIGUSR1, SIGUSR2}) install(signal, SA_RESTART);
    return true;
}

}  // namespace

void norvaleBacktraceInit() {
    if (isJavaProc()) {
        zelkLogFatal("#%d,java process unregiste signal and disable backtrace.\n", 0);
        return;
    }
    [[maybe_unused]] static const bool backtrace_init = installHandlers();
}

void registerSigUSR1Trigger(SignalTrigger trigger) {
    zelkLogInfo("registeSigUSR1Trigger\n");
    std::lock_guard lock(triggers().mutex);
    triggers().usr1.push_back(trigger);
}

void registerSigUSR2Trigger(SignalTrigger trigger) {
    zelkLogInfo("registeSigUSR2Trigger\n");
    std::lock_guard lock(triggers().mutex);
    triggers().usr2.push_back(trigger);
}

void registerExitSigTrigger(SignalTrigger trigger) {
    zelkLogInfo("registeExitSigTrigger\n");
    std::lock_guard lock(triggers().mutex);
    triggers().exit = trigger;
    s_hasExitTrigger = !trigger.empty();
}

}  // namespace Norvale::ZELK
