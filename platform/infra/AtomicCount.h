#pragma once

#include <atomic>

namespace Norvale::Infra {
namespace Detail {

// The use count of shared objects.
class atomic_count {
  public:
    explicit atomic_count(long initial) : value_(static_cast<int>(initial)) {}

    int operator++() { return value_.fetch_add(1) + 1; }
    int operator--() { return value_.fetch_sub(1) - 1; }

  private:
    std::atomic<int> value_;
};

// Adds `delta` to the shared int at `p`; returns its value before.
inline int atomic_exchange_and_add(int* p, int delta) {
    return std::atomic_ref<int>(*p).fetch_add(delta);
}

}  // namespace Detail

using CAtomicCount = Detail::atomic_count;

}  // namespace Norvale::Infra
