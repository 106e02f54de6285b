#pragma once

#include <mutex>

namespace Norvale::ZELK {

// What the storage client needs once in a process: the reactor's threads, the log, the crash
// report, the pools and the erasure code. Made by the first object system and kept until the
// process exits; then the connections that are still open are closed before the reactor ends.
class CGlobalEvent {
  public:
    static constexpr int kMaxConnected = 128;  // object systems in a process

    static CGlobalEvent* instance();

    bool threadPoolCreated() const { return m_isPoolCreated; }

    // 0, or -1 when there are too many.
    int addZELKConnectedCnt();
    void subZELKConnectedCnt();

    CGlobalEvent();

  private:
    void end();

    bool m_isPoolCreated;
    std::mutex m_mutex;
    int m_connected = 0;  // guarded by m_mutex
};

}  // namespace Norvale::ZELK
