#pragma once

#include <pthread.h>
#include <signal.h>

#include <atomic>
#include <functional>
#include <initializer_list>
#include <thread>

// Hands signals of the process to a function, on a thread of its own. Create it before any
// thread that must not get them.
class SignalThread {
  public:
    SignalThread(std::initializer_list<int> signals, std::function<void(int)> handler) {
        sigemptyset(&m_signals);
        for (int signal : signals) sigaddset(&m_signals, signal);
        sigaddset(&m_signals, kEnd);
        pthread_sigmask(SIG_BLOCK, &m_signals, nullptr);
        m_thread = std::thread([this, handler = std::move(handler)] {
            for (int signal; sigwait(&m_signals, &signal) == 0 && !m_ended;)
                if (signal != kEnd) handler(signal);
        });
    }
    ~SignalThread() {
        m_ended = true;
        pthread_kill(m_thread.native_handle(), kEnd);
        m_thread.join();
    }
    SignalThread(const SignalThread&) = delete;
    SignalThread& operator=(const SignalThread&) = delete;

  private:
    static constexpr int kEnd = SIGUSR2;  // which anybody may send as well

    sigset_t m_signals;
    std::atomic<bool> m_ended = false;
    std::thread m_thread;
};
