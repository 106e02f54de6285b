#pragma once

#include "storage/base/infra/Mutex.h"
#include "storage/base/infra/Semaphore.h"
#include "storage/base/net/Event.h"
#include "storage/base/net/Multiplexer.h"

namespace Norvale::NetFramework {

// What a pool has to do: events that wait for a worker, and behind them the poll set, which the
// workers fetch new events from. Up to two workers wait in the poll set, so that one is left there
// when the other has found something and runs it: no thread has to be woken for a lone event. The
// rest sleep until there is more than the others can take.
class CEventQueue {
  public:
    explicit CEventQueue(CMultiplexer& poll) : m_poll(poll) {}
    CEventQueue(const CEventQueue&) = delete;
    CEventQueue& operator=(const CEventQueue&) = delete;

    void Push(SEvent* chain);  // with everything linked behind it
    void PushToHead(SEvent* event);
    SEvent* Pop();  // waits for an event; null once stopped
    void Stop();
    SEvent* Rest();  // once stopped and without workers: the events that are left

  private:
    void append(SEvent* chain);
    void wakeAnother();

    CMultiplexer& m_poll;
    Infra::CMutex m_lock;  // guards all below
    SEvent* m_head = nullptr;
    SEvent* m_tail = nullptr;
    int m_sincePoll = 0;    // events taken since the last look at the poll set
    int m_polling = 0;      // workers that wait in the poll set
    int m_sleeping = 0;     // workers that wait for m_wake and were not woken yet
    bool m_waking = false;  // one is on its way, and will wake the next
    bool m_stopped = false;
    Infra::CSemaphore m_wake;
};

}  // namespace Norvale::NetFramework
