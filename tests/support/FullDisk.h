#pragma once

#include <sys/resource.h>

#include <csignal>

// For a time this process writes no file beyond a size.
class FullDisk {
  public:
    explicit FullDisk(rlim_t size) : m_handler(signal(SIGXFSZ, SIG_IGN)) {
        getrlimit(RLIMIT_FSIZE, &m_old);
        const rlimit limit{size, m_old.rlim_max};
        setrlimit(RLIMIT_FSIZE, &limit);
    }
    ~FullDisk() {
        setrlimit(RLIMIT_FSIZE, &m_old);
        signal(SIGXFSZ, m_handler);
    }

  private:
    rlimit m_old;
    sighandler_t m_handler;
};
