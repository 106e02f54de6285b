#pragma once

#include <memory>

#include "platform/infra/Function.h"

namespace Norvale::Infra {

class TimerInternal;

// Calls a delegate once or periodically, on a pooled thread. Accurate to 10 to 20 ms. Calls of
// one timer never overlap: firings due while one runs are skipped. All operations may be used
// from the callback, except destroying the timer.
class CTimer {
  public:
    using Proc = TFunction1<void, unsigned long>;

    explicit CTimer(const char* name);  // 31 characters are kept
    virtual ~CTimer();                  // waits for a running callback
    CTimer(const CTimer&) = delete;
    CTimer& operator=(const CTimer&) = delete;

    void setName(const char* name);
    const char* getName() const;

    // Schedules the timer anew. Period 0: one call only. `timeoutMs` marks the callback as
    // stuck in the thread table when it takes longer; 0 never does. With delay 0 the call is
    // made at once; false then means that the last callback still runs and this call is lost.
    bool start(const Proc& proc, unsigned delayMs, unsigned periodMs = 0, unsigned long param = 0,
               unsigned timeoutMs = 0);
    // False when it was not started. With `callNow` a timer that has one call to make makes it
    // now. A running callback goes on.
    bool stop(bool callNow = false);
    // Also waits for a running callback, unless called from it.
    bool stopAndWait();
    // Keeps the phase: the next call moves by the difference of the periods.
    bool setPeriodTime(unsigned periodMs);

    // Measures the time spent in callbacks, for the timer table, until the next start.
    void enableStat(bool enable);

    bool isStarted() const;
    bool isCalled() const;  // the one call was made since the last start
    bool isRunning() const;

  private:
    std::unique_ptr<TimerInternal> m_internal;
};

}  // namespace Norvale::Infra
