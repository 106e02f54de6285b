#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <mutex>

#include "platform/infra/Function.h"

namespace Norvale::ZELK {

// Calls every attached proc about every 500 ms until it is detached. Made for many short procs:
// those of one thread run one after the other, and a slow one delays the rest. No lock is held
// during a call, so a proc may attach and detach, itself included.
class CTimer {
  public:
    using Proc = Infra::TFunction1<void, long>;  // called with its timer id

    // Two services, each with its own threads. They live until the process ends; from then on
    // attach returns 0 and detach does nothing.
    static CTimer* instance();          // of the client runtime
    static CTimer* internalInstance();  // of the streams

    // Starts the threads that the system refused so far; without all of them procs may never be
    // called. False when it refuses again.
    bool start();

    // Returns the timer id, never 0 while the services live.
    long attach(const Proc& proc);

    // Each id is detached once; 0 is ignored. With `wait` a call that is under way on another
    // thread has returned afterwards: hold no lock that the proc takes.
    void detach(long id, bool wait);

    CTimer(const CTimer&) = delete;
    CTimer& operator=(const CTimer&) = delete;

  private:
    class Wheel;

    CTimer();
    ~CTimer() = delete;  // objects that are destroyed late at exit still call it

    template <class AtExit>
    static CTimer* create(std::atomic<CTimer*>& service, const char* creator, AtExit end);
    void end();

    static std::atomic<CTimer*> m_instance;
    static std::atomic<CTimer*> m_internal_instance;
    static std::atomic<bool> m_is_destroy;

    const unsigned m_threadCount;
    std::atomic<uint8_t> m_attachCount{0};
    const std::unique_ptr<Wheel[]> m_wheels;  // one per thread
    std::mutex m_startMutex;                  // guards m_started
    unsigned m_started = 0;                   // wheels whose threads the system has granted
};

}  // namespace Norvale::ZELK
