#pragma once

#include <csignal>
#include <memory>

namespace Norvale::Infra {

// A stack for the signal handlers of the thread that makes it, so that they can run when its own
// one has overflowed. A thread that has such a stack already keeps it.
class SignalStack {
  public:
    SignalStack() {
        stack_t present{};
        if (sigaltstack(nullptr, &present) != 0 || !(present.ss_flags & SS_DISABLE)) return;
        m_memory = std::make_unique_for_overwrite<char[]>(kSize);
        stack_t stack{.ss_sp = m_memory.get(), .ss_flags = 0, .ss_size = kSize};
        sigaltstack(&stack, nullptr);
    }
    ~SignalStack() {
        if (!m_memory) return;
        stack_t none{.ss_sp = nullptr, .ss_flags = SS_DISABLE, .ss_size = 0};
        sigaltstack(&none, nullptr);
    }
    SignalStack(const SignalStack&) = delete;
    SignalStack& operator=(const SignalStack&) = delete;

  private:
    static constexpr size_t kSize = 64 * 1024;  // takes memory only when it is used
    std::unique_ptr<char[]> m_memory;
};

}  // namespace Norvale::Infra
