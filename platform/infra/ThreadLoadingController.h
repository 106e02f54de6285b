#pragma once

#include <map>

#include "platform/infra/Mutex.h"
#include "platform/infra/Singleton.h"
#include "platform/infra/Thread.h"

namespace Norvale::Infra {

// Limits threads to a share of the processor, by stopping them for single milliseconds with a
// signal. Its own thread runs while it has threads to limit.
class CThreadLoadingController : public CThread {
  public:
    static CThreadLoadingController* instance();
    static void removeCurrentThread();  // does nothing when no thread was ever limited

    void addThread(int tid, int runShare, int idleShare);
    void removeThread(int tid);

    void threadProc() override;

  private:
    friend Singleton<CThreadLoadingController>;
    CThreadLoadingController();

    static void onSignal(int signal);

    struct Share {
        int run = 0;  // of 100 ticks
        int idle = 0;
        int ticksRun = 0;
        int ticksStopped = 0;

        bool tick(int tid);  // false when the thread is gone
    };

    CMutex m_startMutex;            // held while the controller's thread is started or stopped
    CMutex m_mutex;                 // taken by that thread in every pass
    std::map<int, Share> m_shares;  // by kernel thread id; guarded by m_mutex
};

}  // namespace Norvale::Infra
