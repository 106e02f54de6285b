#pragma once

#include <unistd.h>

#include <mutex>

namespace Norvale::ZELK {

// What the storage client needs once in a process: the reactor's threads, the log, the crash
// report, the pools and the erasure code. Made by the first object system and kept until the
// process exits; then the connections that are still open are closed before the reactor ends.
class CGlobalEvent {
  public:
    static constexpr int kMaxConnected = 128;  // object systems in a process

    static CGlobalEvent* instance();

    // Whether the threads run that every call needs. Those that the system refused before are
    // tried again.
    bool threadPoolCreated();

    // Whether this process was forked from the one that has the threads. What it inherited can't be
    // closed here, and is still in use there.
    bool isForkedChild() const { return getpid() != m_process; }

    // 0, or -1 when there are too many.
    int addZELKConnectedCnt();
    void subZELKConnectedCnt();

    CGlobalEvent();

  private:
    void end();

    const pid_t m_process = getpid();
    std::mutex m_mutex;  // guards what follows
    bool m_isPoolCreated = false;
    int m_connected = 0;
};

}  // namespace Norvale::ZELK
