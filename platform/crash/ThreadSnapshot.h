#pragma once

#include <signal.h>
#include <sys/procfs.h>
#include <sys/ucontext.h>
#include <sys/user.h>

#include <span>

namespace crash {

struct ThreadState {
    pid_t id;
    elf_gregset_t registers;
    user_fpregs_struct floatingPoint;
};

// Holds all other threads of the process still, with their registers, until it is
// destroyed. Nothing is allocated, so it works in a process whose memory is damaged; only
// one may exist at a time. Threads that block the signal used for this are missing.
class ThreadSnapshot {
  public:
    // Once at start-up.
    static void prepare();

    // `context` holds the calling thread's registers; it comes first.
    explicit ThreadSnapshot(const ucontext_t& context);
    ~ThreadSnapshot();
    ThreadSnapshot(const ThreadSnapshot&) = delete;
    ThreadSnapshot& operator=(const ThreadSnapshot&) = delete;

    std::span<const ThreadState> threads() const { return m_threads; }

  private:
    std::span<const ThreadState> m_threads;
};

}  // namespace crash
