#pragma once

#include "storage/base/infra/Mutex.h"
#include "storage/base/infra/Semaphore.h"
#include "storage/base/net/Event.h"

namespace Norvale::NetFramework {

// The events that wait for a worker.
class CEventQueue {
  public:
    CEventQueue() = default;
    ~CEventQueue();  // recycles what is left, except sockets: their pool's index owns them
    CEventQueue(const CEventQueue&) = delete;
    CEventQueue& operator=(const CEventQueue&) = delete;

    void Push(SEvent* chain);  // with everything linked behind it
    void PushToHead(SEvent* event);
    SEvent* Pop();  // waits for one

  private:
    SEvent* m_head = nullptr;
    SEvent* m_tail = nullptr;
    Infra::CMutex m_lock;
    Infra::CSemaphore m_count;
};

}  // namespace Norvale::NetFramework
