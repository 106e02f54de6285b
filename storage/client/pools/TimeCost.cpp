#include "storage/client/pools/TimeCost.h"

#include <atomic>
#include <cstdlib>

namespace Norvale::ZELK {
namespace {

constinit std::atomic<bool> s_logged{false};

}  // namespace

bool isTimeCostLogged() {
    return s_logged.load(std::memory_order_relaxed);
}

void readTimeCostSetting() {
    s_logged = getenv("GET_TIME_COST") != nullptr;
}

}  // namespace Norvale::ZELK
