#pragma once

#include <chrono>
#include <condition_variable>
#include <list>
#include <mutex>
#include <optional>
#include <string>

// What the worker thread can be told to do.
enum {
    EM_POLL_THREAD_RUN_STAT_NONE = 0,
    EM_POLL_THREAD_RUN_STAT_GET_ALL_CONFIG = 1,  // wait for the download that a login started
    EM_POLL_THREAD_RUN_STAT_SEND_ALL_CONFIG = 2,
    EM_POLL_THREAD_RUN_STAT_GET_DISK_LIST = 4,
    EM_POLL_THREAD_RUN_STAT_FORMAT_DISK = 8,
    EM_POLL_THREAD_RUN_STAT_THREAD_STOP = 16,  // at the front, it ends the running operation
    EM_POLL_THREAD_RUN_STAT_RUN_SCRIPT = 32,
    EM_POLL_THREAD_RUN_STAT_LOGIN = 64,
    EM_POLL_THREAD_RUN_STAT_THREAD_EXIT = 128,  // ends the thread, unless more was queued since
};

// A command with all that it needs. The commands of one operation share its run number.
struct WorkerCommand {
    int code = EM_POLL_THREAD_RUN_STAT_NONE;
    std::string address{};  // to log in to
    int port = 0;
    std::string disk{};  // to format
    int run = 0;         // 0: push gives it a new one
};

// The worker thread's commands, first in, first out, and the state of its loop, which change
// together. Any thread may call it.
class WorkerQueue {
  public:
    int push(WorkerCommand command);  // returns its run number
    void pushFront(WorkerCommand command);
    int peek();  // the code at the front, or none

    // Waits for a command. Nothing: the loop has ended and the thread has to finish.
    std::optional<WorkerCommand> take();
    // Whether the loop had ended; it counts as running from now on.
    bool reopen();
    // Drops what is queued, stops the operation that is running, and ends the loop.
    void requestExit();

    // For the running operation: sleeps for that time or until woken. False when it is to stop.
    bool pause(std::chrono::milliseconds time);
    void wake();

  private:
    bool stopping() const;

    std::mutex m_lock;  // guards all below
    std::condition_variable m_changed;
    std::list<WorkerCommand> m_commands;
    bool m_ended = true;
    bool m_woken = false;
    int m_lastRun = 0;
    int m_runningRun = 0;
    int m_stoppedRun = -1;
};
