#pragma once

#include <atomic>
#include <condition_variable>
#include <functional>
#include <list>
#include <memory>
#include <mutex>
#include <optional>

#include "platform/infra/Timer.h"
#include "storage/client/session/Answer.h"
#include "storage/client/session/ZelkError.h"
#include "storage/protocol/runtime/SdkStat.h"
#include "storage/protocol/transport/Stream.h"
#include "storage/protocol/wire/ErrorCode.h"

namespace Norvale::ZELK {

// In what the clients of the two login services differ, besides their messages.
struct ServerTexts {
    const char* client;   // the class, in log lines: "CMDSClient"
    const char* service;  // "mds"
    const char* server;   // "MDS"
    const char* login;    // whose login failed, "MDS"
    const char* heart;    // whom heartbeats go to, "mds"
    const char* timer;    // the name of the heartbeat's timer
    int networkError;
    void (CSdkStat::*countTimeout)();
    void (CSdkStat::*countReconnect)();
};

// A logged-in link to a storage service. It logs in by two steps, keeps the link alive with
// heartbeats, comes back by itself after a loss, and sends again later what must not be lost.
//
// m_mutex guards the state and the pointer to the stream, and is never held while a server is
// asked or an owner called. Operations count themselves; only close() waits for them. So a lost
// link blocks no thread of the reactor, and an operation outlives a short loss.
//
// A session ends with close(), which returns when no thread is inside it any more. The most
// derived class calls end() in its destructor, since events still reach its hooks until then.
class ServerSession {
  public:
    enum State {
        init = 0,
        reconnecting = 1,
        disconnected = 2,
        loggingIn = 3,
        loggedIn = 4,
        loginFailed = 5,
        closing = 6,
        closed = 7,
    };
    enum ConnectState { kNone = 0, kConnected = 1, kDisconnected = 2 };
    using ConnectStateProc = std::function<void(ConnectState)>;

    ServerSession(const ServerSession&) = delete;
    ServerSession& operator=(const ServerSession&) = delete;

    // Before the login. It is called without a lock, never twice at once and never with the same
    // state again; the first login isn't told.
    void setStateProc(ConnectStateProc proc) { m_connectStateProc = std::move(proc); }

    void close();
    void setTimeout(uint32_t ms) { m_timeout = ms; }
    uint32_t getTimeout() const { return m_timeout; }
    uint32_t getSequence() { return ++m_sequence; }
    State getState() const;

    // At process exit, before the reactor ends: closes the sessions that are still open.
    static void closeAll();

  protected:
    explicit ServerSession(const ServerTexts& texts);
    virtual ~ServerSession();
    void end();

    // Connects, logs in and starts the heartbeat: 0 or the error code, also set as last error.
    int login(const char* address, uint32_t port, uint32_t timeoutMs);

    // Sends a request and waits for its answer, after waiting for a login that is under way. Each
    // wait takes the session's time-out at most. A failure is logged and set as last error.
    template <class Response>
    Answer<Response> ask(const PacketPtr& request, const CallTexts& texts) {
        CallResult result = call(request);
        Answer<Response> answer{dynamic_pointer_cast<Response>(result.response)};
        int errorType = 0;
        if constexpr (requires { answer->getErrorType(); })
            if (answer.response && answer->isError() != 0)
                errorType = answer->getErrorType() != 0 ? answer->getErrorType() : kErrorFailed;
        answer.isDelivered = bool(result.response);
        answer.isRepeated = result.isRepeated;
        answer.error = judge(result, bool(answer.response), errorType, texts);
        return answer;
    }

    // Whether the server did what it was asked for. A request that went out twice may be refused
    // because of its first success: `isThere` then looks for its effect.
    template <class Response, class Look>
    static bool isDone(const Answer<Response>& answer, Look isThere) {
        if (answer || (answer.isRepeated && answer.isDelivered && isThere())) return true;
        setZOSError(answer.error);
        return false;
    }

    // Without waiting. `proc` is called once after a result above 0, with a null response when
    // none came. Fails when the session is not logged in.
    int callLater(const PacketPtr& request, const CStream::ResponseProc& proc);
    int sendNotify(const PacketPtr& notify);

    // Keeps a request until it can be delivered; what comes of it reaches onLateAnswer. False when
    // the session has ended.
    bool putRequest(const PacketPtr& request);
    // The answer to a request that was sent with callLater. The request is kept when the link is
    // being made again, else it goes on to onLateAnswer.
    void handleRsp(PacketPtr request, PacketPtr response);

    // The steps of the login, 0 and 1. onLoginAnswer returns 0 when the step is passed, else the
    // error code with which the login ends.
    virtual PacketPtr makeLoginRequest(int step) = 0;
    virtual int onLoginAnswer(int step, const PacketPtr& response) = 0;
    virtual void onLoggedIn() {}  // after every login, the first included
    virtual void onClosing() {}   // stops what else uses the session
    virtual PacketPtr makeHeartbeat() = 0;
    virtual bool isHeartbeatAnswer(const CPacketBase& response) const = 0;
    // A null response: the server did not answer, or the session closes.
    virtual void onLateAnswer(const PacketPtr& request, const PacketPtr& response) = 0;
    // Of a kept request, asked at each heartbeat without a login. An expired one gets a null
    // answer.
    virtual bool isExpired(const PacketPtr&) const { return false; }
    // Of a kept request, asked at each heartbeat with m_retryMutex held.
    enum Resending { kNow, kLater, kNever };
    virtual Resending whenToResend(const PacketPtr&) const { return kNow; }

    // Held while kept requests are sent; taken before m_mutex and those of the stream.
    std::mutex m_retryMutex;

  private:
    using Lock = std::unique_lock<std::mutex>;

    CallResult call(const PacketPtr& request);
    int judge(const CallResult& result, bool isExpectedClass, int errorType,
              const CallTexts& texts) const;
    template <class Use>
    int useStream(Use use);
    bool waitForLogin(Lock& lock);
    bool isEnding() const { return m_state >= loginFailed; }

    int startConnection(const char* address, uint32_t port);
    int waitForFirstLogin();
    void whenLoginFinished(int result);
    void stateProc(int event, PacketPtr packet);
    bool loginReqProc(int step, PacketPtr& request);
    bool loginRspProc(int step, PacketPtr& response);
    void tellConnectState(Lock& lock);

    void timerProc(unsigned long);
    bool sendHeartbeat();
    void renewLink();
    void handleHeartBeat(PacketPtr request, PacketPtr response);
    void resendAllReq();
    bool resend(const PacketPtr& request);
    void checkAllReq();
    void dropAllReq();

    const ServerTexts& m_texts;
    ConnectStateProc m_connectStateProc;
    std::atomic<uint32_t> m_timeout{0};
    std::atomic<uint32_t> m_sequence{0};

    mutable std::mutex m_mutex;
    std::condition_variable m_changed;  // with m_mutex: anything of what follows
    State m_state = init;
    std::shared_ptr<CStream> m_stream;
    int m_operations = 0;              // that are inside the session right now
    std::optional<int> m_loginResult;  // of the login that login() waits for
    bool m_isRefused = false;          // by a server that came back
    unsigned m_loginCount = 0;
    unsigned m_reconnectCount = 0;  // since the last login
    int m_heartbeatCredit;
    ConnectState m_connectState = kNone;
    ConnectState m_toldState = kNone;
    bool m_isTelling = false;

    std::list<PacketPtr> m_retryList;  // guarded by m_retryMutex, as what follows
    bool m_isRetryOver = false;

    Infra::CTimer m_heartbeatTimer;
};

}  // namespace Norvale::ZELK
