#include "platform/infra/ThreadLoadingController.h"

#include <signal.h>

#include "platform/infra/Assert.h"
#include "platform/infra/KeepErrno.h"

namespace Norvale::Infra {
namespace {

constinit Singleton<CThreadLoadingController> s_instance;

}  // namespace

CThreadLoadingController* CThreadLoadingController::instance() {
    return s_instance.instance([] {
        CThreadLoadingController& controller = *s_instance.existing();
        if (!controller.isThreadOver()) controller.destroyThread();
    });
}

void CThreadLoadingController::removeCurrentThread() {
    if (auto controller = s_instance.existing()) controller->removeThread(getCurrentThreadID());
}

CThreadLoadingController::CThreadLoadingController()
    : CThread("ThreadLoadingControl", kPriorityHighest, policyRealTime) {
    struct sigaction action {
    }, oldact{};
    action.sa_handler = onSignal;
    action.sa_flags = SA_NODEFER | SA_RESTART;
    int ret = sigaction(SIGUSR2, &action, &oldact);
    INFRA_ASSERT(ret == 0);
    INFRA_ASSERT(oldact.sa_handler == 0 && oldact.sa_sigaction == 0);
}

void CThreadLoadingController::onSignal(int) {
    const KeepErrno keep;
    CThread::sleep(1);
}

void CThreadLoadingController::addThread(int tid, int runShare, int idleShare) {
    CGuard start(m_startMutex);
    {
        CGuard guard(m_mutex);
        m_shares[tid] = {.run = runShare, .idle = idleShare};
    }
    if (isThreadOver()) createThread();
}

void CThreadLoadingController::removeThread(int tid) {
    CGuard start(m_startMutex);
    {
        CGuard guard(m_mutex);
        m_shares.erase(tid);
        if (!m_shares.empty()) return;
    }
    if (!isThreadOver()) destroyThread();
}

void CThreadLoadingController::threadProc() {
    while (looping()) {
        {
            CGuard guard(m_mutex);
            for (auto entry = m_shares.begin(); entry != m_shares.end();)
                entry = entry->second.tick(entry->first) ? std::next(entry) : m_shares.erase(entry);
        }
        sleep(1);
    }
}

bool CThreadLoadingController::Share::tick(int tid) {
    if (ticksStopped * run > idle * ticksRun) {
        ticksRun++;
    } else {
        if (tgkill(getpid(), tid, SIGUSR2) != 0) return false;
        ticksStopped++;
    }
    if (ticksRun == run && ticksStopped == idle) ticksRun = ticksStopped = 0;
    return true;
}

}  // namespace Norvale::Infra
