#include "cfgclient/shell/WorkerQueue.h"

#include <utility>

int WorkerQueue::push(WorkerCommand command) {
    std::lock_guard lock(m_lock);
    if (command.run == 0) command.run = ++m_lastRun;
    m_commands.push_back(std::move(command));
    m_changed.notify_all();
    return m_commands.back().run;
}

void WorkerQueue::pushFront(WorkerCommand command) {
    std::lock_guard lock(m_lock);
    m_commands.push_front(std::move(command));
    m_changed.notify_all();
}

int WorkerQueue::peek() {
    std::lock_guard lock(m_lock);
    return m_commands.empty() ? EM_POLL_THREAD_RUN_STAT_NONE : m_commands.front().code;
}

std::optional<WorkerCommand> WorkerQueue::take() {
    std::unique_lock lock(m_lock);
    for (;;) {
        m_changed.wait(lock, [this] { return !m_commands.empty(); });
        WorkerCommand command = std::move(m_commands.front());
        m_commands.pop_front();
        m_runningRun = command.run;
        if (command.code != EM_POLL_THREAD_RUN_STAT_THREAD_EXIT) return command;
        if (m_commands.empty()) {
            m_ended = true;
            return std::nullopt;
        }
    }
}

bool WorkerQueue::reopen() {
    std::lock_guard lock(m_lock);
    return std::exchange(m_ended, false);
}

void WorkerQueue::requestExit() {
    std::lock_guard lock(m_lock);
    m_stoppedRun = m_runningRun;
    m_commands.clear();
    if (!m_ended) m_commands.push_back({.code = EM_POLL_THREAD_RUN_STAT_THREAD_EXIT});
    m_changed.notify_all();
}

bool WorkerQueue::pause(std::chrono::milliseconds time) {
    std::unique_lock lock(m_lock);
    m_changed.wait_for(lock, time, [this] { return m_woken || stopping(); });
    m_woken = false;
    return !stopping();
}

void WorkerQueue::wake() {
    std::lock_guard lock(m_lock);
    m_woken = true;
    m_changed.notify_all();
}

bool WorkerQueue::stopping() const {
    return m_stoppedRun == m_runningRun ||
           (!m_commands.empty() && m_commands.front().code == EM_POLL_THREAD_RUN_STAT_THREAD_STOP);
}
