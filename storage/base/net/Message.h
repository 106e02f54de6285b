#pragma once

namespace Norvale::NetFramework {

class CThreadPool;
struct SEvent;

// Messages between handlers, named by their ids. What is sent to a handler that is closed, or to
// an id that is none (0 and above), is dropped.
struct CMessage {
    // With `io` the receiver runs on the file threads, else on its own pool.
    static void Notify(long from, long to, unsigned message, long param, bool io);
    // A handler's request to close itself, which overtakes all waiting events. False when its
    // pool is gone.
    static bool NotifyCloseObj(long handler);

    static bool IsClose(const SEvent* event);

    // On a worker: delivers the message.
    static void handle_message(CThreadPool& pool, SEvent* message);
    // On a file thread: delivers the messages with `io` that wait.
    static void handle_notify_IO();
};

}  // namespace Norvale::NetFramework
