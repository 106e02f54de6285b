#pragma once

#include "platform/infra/Function.h"
#include "platform/infra/Thread.h"

namespace Norvale::Infra {

// A thread that runs a delegate, which loops over looping() of the thread it is given.
class CThreadLite : public CThread {
  public:
    using Proc = TFunction1<void, CThreadLite&>;

    CThreadLite(const Proc& proc, const char* name, int priority = kPriorityNormal,
                int policy = policyNormal, int stackSize = 0)
        : CThread(name, priority, policy, stackSize), m_proc(proc) {}
    ~CThreadLite() override { stopAndWait(); }

    void threadProc() override { m_proc(*this); }

  private:
    const Proc m_proc;
};

}  // namespace Norvale::Infra
