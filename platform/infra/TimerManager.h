#pragma once

namespace Norvale::Infra {

template <class T>
class Singleton;

// The scheduler behind all timers of the process.
class CTimerManager {
  public:
    static CTimerManager* instance();

    void dumpTimers();                // prints the timer table at info level
    bool limitIdlePooled(int limit);  // idle callback threads that are kept; 0: all

  private:
    friend Singleton<CTimerManager>;
    CTimerManager();
};

}  // namespace Norvale::Infra
