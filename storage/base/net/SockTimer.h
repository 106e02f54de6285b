#pragma once

#include <atomic>
#include <cstdint>
#include <memory>

#include "platform/infra/Mutex.h"
#include "platform/infra/ThreadLite.h"
#include "storage/base/net/Event.h"

namespace Norvale::NetFramework {

// The time-outs of all registered sockets: an unordered list that one thread scans every 200 ms,
// so that arming, arming again and disarming cost next to nothing. All functions for one socket
// are called with its record locked. Lock order: a record, then the list; the thread, which
// holds the list, only tries the records.
class CSockTimer {
  public:
    static CSockTimer& instance();  // the one of the process

    bool Init();
    void Destory();

    void Set(SEvent* socket, int ms);  // from now on; 0 or less: no time-out
    void Delete(SEvent* socket);       // also when it has none
    // Takes no lock: the entry stays in the list.
    static void Cancel(SEvent* socket) { socket->sock.timer.expiry = 0; }

    void DropPool(int pool);  // forgets the sockets of a pool whose workers have ended

  private:
    void ThreadProc(Infra::CThreadLite& thread);
    void scan();
    bool fire(SEvent* socket);
    void delete_internal(STimer& entry);

    Infra::CMutex m_lock;  // guards the list
    STimer* m_head = nullptr;
    std::unique_ptr<Infra::CThreadLite> m_thread;
    std::atomic<int64_t> m_clock{0};  // milliseconds, counted in the thread's ticks
};

}  // namespace Norvale::NetFramework
