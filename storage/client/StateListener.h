#pragma once

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

namespace Norvale::ZELK {

// Tells a listener about the changes of a state: each once, in order, without a lock held. When
// set() has returned the old listener isn't called any more, unless set() was called from within
// that very call.
template <class Listener, class Owner, class State>
class StateListener {
  public:
    using Tell = void (Listener::*)(Owner*, State);

    explicit StateListener(Tell tell, State first = {}) : m_tell(tell), m_state(first) {}

    void set(Listener* listener, Owner* owner) {
        std::unique_lock lock(m_mutex);
        m_listener = listener;
        m_owner = owner;
        m_changed.wait(lock, [this] { return !isTellingElsewhere(); });
    }

    State state() const {
        std::lock_guard lock(m_mutex);
        return m_state;
    }

    // `next` gets the old state and gives the new one, with the lock held: what it is made from may
    // be kept under the same lock. The second one tells nobody.
    template <class Next>
    void change(Next next) {
        std::unique_lock lock(m_mutex);
        const State state = next(m_state);
        if (state == m_state) return;
        m_state = state;
        m_pending.push_back(state);
        if (m_teller != std::thread::id()) return;  // who is telling goes on with this one
        m_teller = std::this_thread::get_id();
        while (!m_pending.empty()) {
            State next = m_pending.front();
            m_pending.pop_front();
            Listener* listener = m_listener;
            Owner* owner = m_owner;
            if (!listener) continue;
            lock.unlock();
            (listener->*m_tell)(owner, next);
            lock.lock();
            m_changed.notify_all();
        }
        m_teller = {};
        m_changed.notify_all();
    }
    template <class Next>
    void reset(Next next) {
        std::lock_guard lock(m_mutex);
        m_state = next(m_state);
    }

  private:
    bool isTellingElsewhere() const {
        return m_teller != std::thread::id() && m_teller != std::this_thread::get_id();
    }

    const Tell m_tell;
    mutable std::mutex m_mutex;  // guards what follows
    std::condition_variable m_changed;
    Listener* m_listener = nullptr;
    Owner* m_owner = nullptr;
    State m_state;
    std::deque<State> m_pending;
    std::thread::id m_teller;  // none when nobody is told anything
};

}  // namespace Norvale::ZELK
