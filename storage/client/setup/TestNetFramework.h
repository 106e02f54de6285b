#pragma once

#include <condition_variable>
#include <mutex>

#include "storage/base/net/NetHandler.h"

namespace Norvale::ZELK {

// Ticks once a second on the reactor's threads, and says in the log when they are all blocked.
class CTestNetFramework final : public NetFramework::CNetHandler {
  public:
    CTestNetFramework();
    ~CTestNetFramework() override;  // waits until the reactor has let go of it

  private:
    long handle_timeout(long timerId) override;
    int handle_close(CNetHandler* self) override;

    std::mutex m_mutex;  // guards what follows
    std::condition_variable m_changed;
    bool m_isClosed = false;
    unsigned long m_lastTick;  // microseconds
    const long m_timerId;
};

}  // namespace Norvale::ZELK
