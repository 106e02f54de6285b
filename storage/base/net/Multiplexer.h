#pragma once

#include <sys/epoll.h>

#include <atomic>
#include <cstdint>

#include "storage/base/net/BTree.h"

namespace Norvale::NetFramework {

// A pool's poll set. A socket is armed for one event: it reports nothing more until it is armed
// again. Each arming carries a new ticket, by which events that were overtaken are told, such as
// those of an earlier socket with the same descriptor.
class CMultiplexer {
  public:
    explicit CMultiplexer(CBTree& sockets) : m_sockets(sockets) {}
    ~CMultiplexer();
    CMultiplexer(const CMultiplexer&) = delete;
    CMultiplexer& operator=(const CMultiplexer&) = delete;

    // The number of workers for the pool that asked for `threads`, or -1.
    int Init(unsigned threads);

    // With the socket's record locked. 0 or -1.
    int Register(SEvent* socket);
    int Change(SEvent* socket);  // also when it is not in the set
    int Remove(SEvent* socket);

    // The sockets that something happened to, now in flight, as a chain; null when there are none.
    SEvent* Wait(bool block);
    void Wake();  // ends one Wait, now or later

  private:
    int arm(int operation, SEvent* socket);

    CBTree& m_sockets;
    int m_epoll_fd = -1;
    int m_wake_fd = -1;
    std::atomic<uint32_t> m_ticket{0};
};

}  // namespace Norvale::NetFramework
