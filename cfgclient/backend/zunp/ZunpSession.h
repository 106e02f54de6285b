#pragma once

#include <atomic>
#include <condition_variable>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <vector>

#include "cfgclient/backend/os/ThreadBase.h"
#include "cfgclient/backend/zunp/OptCallBackBase.h"
#include "cfgclient/backend/zunp/ZunpDataMessage.h"
#include "cfgclient/backend/zunp/ZunpFrameReader.h"
#include "cfgclient/backend/zunp/ZunpFrameWriter.h"
#include "platform/kbl/Mutex.h"
#include "platform/kbl/TimerMgr.h"

namespace opt_net {

// One connection to the configuration agent: decodes what arrives on a thread of its own and
// hands the messages to the handlers of their commands; encodes what is sent; closes the
// connection when nothing has happened on it for ten minutes.
class CZunpSession : public ThreadBase, public kbl::DTimerHandler, public virtual kbl::DRefObj {
  public:
    explicit CZunpSession(std::shared_ptr<kbl::DNetEngine> engine);

    // Ends the idle check and the thread. Not from the session's own thread.
    bool Stop() override;

    // Starts the idle check. Without a time-out in seconds the ten minutes stay.
    int SetTimeout(int configured, const int* idleSeconds = nullptr);

    int PushMessage(std::unique_ptr<CZunpDataMessage> message);
    // From now on, nothing that was or will be pushed is handed out.
    void IgnoreRest() { m_ignoring = true; }
    // For the end of the connection: runs on the session's thread once all that was pushed
    // before has been handled; never when the session is stopped first.
    void AfterReceived(std::function<void()> action);

    int Bind(int command, COptCallBackBase* handler);
    int Unbind(int command, COptCallBackBase* handler);

    kbl::DSocketId GetSocket() const { return m_socket; }
    int SetSocket(kbl::DSocketId socket);
    // The last socket, also once it is closed: what came on it before is still handed out.
    kbl::DSocketId GetConnection() const { return m_connection; }

    // Sends one piece of a message; the caller keeps other senders out until the message is
    // complete. When sending fails, the connection is closed: the peer could not tell where
    // the next message begins.
    int SendBlock(const void* data, int length);
    int Close();
    uint32_t NextSequence() const { return m_writer.NextSequence(); }

    void OnTimeout() override;

  protected:
    ~CZunpSession() override;

  private:
    using Handlers = std::vector<COptCallBackBase*>;

    int run() override;
    void wake() override;
    std::unique_ptr<CZunpDataMessage> PopMessage();
    std::function<void()> takeLastAction();
    bool decodeBlock(std::string_view block);
    bool dispatchMessage(bool complete);
    Handlers handlersOf(int command);

    kbl::DMutex m_lock;  // guards the queue and the bindings; not held while a handler runs
    std::condition_variable_any m_arrived;
    std::deque<std::unique_ptr<CZunpDataMessage>> m_received;
    std::function<void()> m_lastAction;
    std::map<int, Handlers> m_handlers;  // by command

    const std::shared_ptr<kbl::DNetEngine> m_engine;
    std::shared_ptr<kbl::DTimerMgr> m_timers;
    std::atomic<kbl::DSocketId> m_socket{kbl::kNoSocket};
    std::atomic<kbl::DSocketId> m_connection{kbl::kNoSocket};
    std::atomic<bool> m_ignoring{false};
    std::atomic<int> m_idleSeconds{600};
    std::atomic<int64_t> m_lastActivity{0};  // by a clock that nobody sets, 0: none

    // Used by the session's thread only.
    ZunpFrameReader m_reader;
    uint32_t m_consumeFlags = 0;

    ZunpFrameWriter m_writer;  // guarded by the client's message lock
};

}  // namespace opt_net
