#pragma once

#include "platform/infra/Function.h"
#include "platform/infra/Semaphore.h"
#include "platform/infra/Thread.h"

namespace Norvale::ZELK {

// Calls a pool every ten minutes, so that it gives idle memory back.
class CTrimThread final : public Infra::CThread {
  public:
    using Trim = Infra::TFunction<void>;

    CTrimThread(const char* name, Trim trim) : CThread(name), m_trim(trim) { createThread(); }
    ~CTrimThread() override { stop(); }

    void stop();  // at once; waits for a running call

  private:
    void threadProc() override;

    Trim m_trim;
    Infra::CSemaphore m_stop;
};

}  // namespace Norvale::ZELK
