#include "storage/client/setup/Backtrace.h"

#include <atomic>

#include "storage/protocol/runtime/Backtrace.h"

namespace Norvale::ZELK {

namespace {

enum Status { kAllowed, kDisabled, kInstalled };
std::atomic<Status> s_status{kAllowed};

}  // namespace

bool refuseBacktrace() {
    Status status = kAllowed;
    return s_status.compare_exchange_strong(status, kDisabled) || status == kDisabled;
}

void installBacktrace() {
    Status status = kAllowed;
    if (s_status.compare_exchange_strong(status, kInstalled)) norvaleBacktraceInit();
}

}  // namespace Norvale::ZELK
