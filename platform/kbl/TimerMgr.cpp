#include "platform/kbl/TimerMgr.h"

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <thread>
#include <vector>

namespace kbl {
namespace {

using Clock = std::chrono::steady_clock;

struct Timer {
    DTimerHandler* handler;
    std::chrono::seconds period;
    Clock::time_point due;
};

}  // namespace

class DTimerMgr::Impl {
  public:
    Impl() : m_thread([this] { run(); }) {}

    ~Impl() {
        {
            std::lock_guard guard(m_lock);
            m_ending = true;
        }
        m_changed.notify_all();
        m_thread.join();
    }

    void start(DTimerHandler* handler, int seconds) {
        std::chrono::seconds period(std::max(seconds, 1));
        std::lock_guard guard(m_lock);
        remove(handler);
        m_timers.push_back({handler, period, Clock::now() + period});
        m_changed.notify_all();
    }

    void stop(DTimerHandler* handler) {
        std::unique_lock guard(m_lock);
        remove(handler);
        if (std::this_thread::get_id() == m_thread.get_id()) return;
        m_changed.wait(guard, [&] { return m_running != handler; });
    }

  private:
    void remove(DTimerHandler* handler) {
        std::erase_if(m_timers, [&](const Timer& timer) { return timer.handler == handler; });
    }

    void run() {
        std::unique_lock guard(m_lock);
        while (!m_ending) {
            auto next = std::min_element(m_timers.begin(), m_timers.end(),
                                         [](auto& a, auto& b) { return a.due < b.due; });
            if (next == m_timers.end()) {
                m_changed.wait(guard);
            } else if (Clock::time_point due = next->due; due > Clock::now()) {
                m_changed.wait_until(guard, due);
            } else {
                next->due = Clock::now() + next->period;
                m_running = next->handler;
                guard.unlock();
                m_running->OnTimeout();
                guard.lock();
                m_running = nullptr;
                m_changed.notify_all();
            }
        }
    }

    std::mutex m_lock;  // guards all below but the thread
    std::condition_variable m_changed;
    std::vector<Timer> m_timers;
    DTimerHandler* m_running = nullptr;  // the handler being called
    bool m_ending = false;
    std::thread m_thread;
};

DTimerMgr::DTimerMgr() : m_impl(std::make_unique<Impl>()) {}
DTimerMgr::~DTimerMgr() = default;

int DTimerMgr::Start(DTimerHandler* handler, int seconds) {
    m_impl->start(handler, seconds);
    return 0;
}

void DTimerMgr::Stop(DTimerHandler* handler) {
    m_impl->stop(handler);
}

}  // namespace kbl
