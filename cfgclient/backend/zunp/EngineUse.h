#pragma once

#include <memory>

#include "platform/kbl/NetEngine.h"
#include "platform/kbl/TimerMgr.h"

// The process's one network engine and timer manager. They run while somebody uses them.
namespace opt_net {

// Each successful or failed start needs its stop. 0, or -1 when the engine doesn't run.
int StartNetEngine();
int StopNetEngine();

// Null when nobody has started them.
std::shared_ptr<kbl::DNetEngine> netEngine();
std::shared_ptr<kbl::DTimerMgr> timerManager();

}  // namespace opt_net
