#pragma once

namespace Norvale::Infra {

// The scheduler behind all timers of the process.
class CTimerManager {
  public:
    static CTimerManager* instance();

    void dumpTimers();                // prints the timer table at info level
    bool limitIdlePooled(int limit);  // idle callback threads that are kept; 0: all
};

}  // namespace Norvale::Infra
