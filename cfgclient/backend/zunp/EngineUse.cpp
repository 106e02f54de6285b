#include "cfgclient/backend/zunp/EngineUse.h"

#include <mutex>
#include <utility>

#include "platform/kbl/Log.h"

namespace opt_net {
namespace {

struct Engine {
    std::mutex lock;  // guards all below
    int users = 0;
    std::shared_ptr<kbl::DNetEngine> network;
    std::shared_ptr<kbl::DTimerMgr> timers;
};

// Never destroyed: threads may still send when the program ends.
Engine& engine() {
    static Engine& instance = *new Engine;
    return instance;
}

}  // namespace

int StartNetEngine() {
    constexpr int kType = 3, kMaxSockets = 2048, kThreads = 4;
    Engine& self = engine();
    std::lock_guard lock(self.lock);
    ++self.users;
    if (!self.network) {
        kbl::DBaseLib::Init();
        self.network = std::make_shared<kbl::DNetEngine>();
        self.timers = std::make_shared<kbl::DTimerMgr>();
    }
    return self.network->StartEngine(kType, kMaxSockets, kThreads);
}

int StopNetEngine() {
    std::shared_ptr<kbl::DNetEngine> network;
    std::shared_ptr<kbl::DTimerMgr> timers;
    Engine& self = engine();
    {
        std::lock_guard lock(self.lock);
        if (self.users == 0 || --self.users > 0) return 0;
        network = std::move(self.network);
        timers = std::move(self.timers);
    }
    timers.reset();
    network->StopEngine();
    kbl::DBaseLib::Uninit();
    return 0;
}

std::shared_ptr<kbl::DNetEngine> netEngine() {
    std::lock_guard lock(engine().lock);
    return engine().network;
}
std::shared_ptr<kbl::DTimerMgr> timerManager() {
    std::lock_guard lock(engine().lock);
    return engine().timers;
}

}  // namespace opt_net
