#pragma once

#include "platform/infra/Mutex.h"
#include "platform/infra/Semaphore.h"
#include "storage/base/net/Event.h"
#include "storage/base/net/Multiplexer.h"

namespace Norvale::NetFramework {

// What a pool has to do: events that wait for a worker, and behind them the poll set, where the
// sockets' events come from.
//
// Waking a thread costs more than most callbacks. So up to two workers wait in the poll set, of
// which one is left when the other has found something, and the rest sleep. When the workers that
// are awake leave something undone, a sleeper is told to look after it in a millisecond: mostly it
// is done by then, and if a callback takes long, the others step in one after the other. For what
// comes from outside of the poll set a sleeper is woken at once.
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
    void waitForSockets(bool block);
    void sleep();
    void call(bool now);
    bool undone() const { return m_head || m_polling == 0; }

    CMultiplexer& m_poll;
    Infra::CMutex m_lock;  // guards all below
    SEvent* m_head = nullptr;
    SEvent* m_tail = nullptr;
    int m_sincePoll = 0;    // events taken since the last look at the poll set
    int m_polling = 0;      // workers that wait in the poll set
    int m_sleeping = 0;     // workers that wait for m_wake and were not called yet
    bool m_called = false;  // one was, and has not looked yet
    bool m_later = false;   // it shall take its time
    bool m_stopped = false;
    Infra::CSemaphore m_wake;
};

}  // namespace Norvale::NetFramework
