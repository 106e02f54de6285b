#pragma once

#include <mutex>

namespace kbl {

// A lock that its holder may take again.
using DMutex = std::recursive_mutex;
using DMutexGuard = std::lock_guard<DMutex>;

}  // namespace kbl
