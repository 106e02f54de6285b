#include "platform/infra/LastError.h"
#include "storage/base/net/SockAddrStorage.h"
#include "storage/client/session/ServerSession.h"
#include "storage/client/session/SessionLog.h"

// How a session gets its link and its login, at first and again.
namespace Norvale::ZELK {

namespace {

constexpr uint32_t kConnectTimeoutMs = 5000;
constexpr auto kLoginWait = std::chrono::seconds(5);
constexpr unsigned kHeartbeatPeriodMs = 2000;
constexpr unsigned kCallbackTimeoutMs = 60000;
constexpr int kMaxHeartbeatCredit = 5;

}  // namespace

int ServerSession::login(const char* address, uint32_t port, uint32_t timeoutMs) {
    m_timeout = timeoutMs;
    int result = startConnection(address, port);
    if (result == 0) result = waitForFirstLogin();
    if (result != 0) Infra::setLastError(result);
    return result;
}

int ServerSession::startConnection(const char* address, uint32_t port) {
    NetFramework::CSockAddrStorage remote;
    bool isUsable = port <= UINT16_MAX && remote.SetAddr(address, port) == 0;
    std::shared_ptr<CStream> stream;
    {
        Lock lock(m_mutex);
        if (m_state != init || m_stream) {
            SESSION_LOG(Error, kErrorUnsupported, "state is not init");
            return kErrorUnsupported;
        }
        if (!isUsable) {
            SESSION_LOG(Error, kErrorParameter, "invalid address of %s", m_texts.server);
            return kErrorParameter;
        }
        stream = m_stream = std::make_shared<CStream>();
    }
    stream->setAutoReconnect(-1, {&ServerSession::loginReqProc, this},
                             {&ServerSession::loginRspProc, this});
    stream->setConnectOption(kConnectTimeoutMs, false);
    if (stream->connect({&ServerSession::stateProc, this}, &remote) >= 0) return 0;

    SESSION_LOG(Error, m_texts.networkError, "connected to %s fail, addr: %s:%u.", m_texts.server,
                address, port);
    Lock lock(m_mutex);
    m_stream.reset();
    m_changed.notify_all();
    return m_texts.networkError;
}

int ServerSession::waitForFirstLogin() {
    std::shared_ptr<CStream> stream;
    int result;
    {
        Lock lock(m_mutex);
        m_changed.wait_for(lock, kLoginWait, [this] { return m_loginResult || !m_stream; });
        result = m_loginResult.value_or(m_texts.networkError);
        if (result == 0) {
            m_heartbeatTimer.start({&ServerSession::timerProc, this}, kHeartbeatPeriodMs,
                                   kHeartbeatPeriodMs, 0, kCallbackTimeoutMs);
            return 0;
        }
        if (m_state != closing && m_state != closed) m_state = loginFailed;
        stream = m_stream;
    }
    SESSION_LOG(Error, result, "%s login failed. errno = %d.", m_texts.login, result);
    if (stream) stream->close();  // its closed event ends the session
    return result;
}

void ServerSession::whenLoginFinished(int result) {
    if (!m_loginResult) m_loginResult = result;
    m_changed.notify_all();
}

// On a thread of the reactor, as the two procedures of the login.
void ServerSession::stateProc(int event, PacketPtr) {
    SESSION_LOG(Info, 0, "STATE PROC. CStream state: %d", event);
    std::shared_ptr<CStream> ended;
    Lock lock(m_mutex);
    if (event == StreamConnected && !isEnding()) {
        SESSION_LOG(Info, 0, "prepare login to %s", m_texts.service);
        m_state = loggingIn;
    } else if (event == StreamLinkError) {
        SESSION_LOG(Error, 0, "connect to %s error", m_texts.service);
        if (!isEnding()) {
            SESSION_LOG(Error, 0, "prepare reconnect to %s. retry count:%u", m_texts.service,
                        ++m_reconnectCount);
            m_state = reconnecting;
        }
        whenLoginFinished(m_texts.networkError);
        (CSdkStat::instance()->*m_texts.countReconnect)();
    } else if (event == StreamClosed) {
        ended.swap(m_stream);
        m_state = m_state == reconnecting ? disconnected : closed;
    }
    // The session may be gone as soon as the lock is left.
    m_changed.notify_all();
}

bool ServerSession::loginReqProc(int step, PacketPtr& request) {
    SESSION_LOG(Debug, 0, "%s login request  step %d", m_texts.service, step);
    request = makeLoginRequest(step);
    return true;
}

bool ServerSession::loginRspProc(int step, PacketPtr& response) {
    SESSION_LOG(Debug, 0, "%s login response step %d", m_texts.service, step);
    int result = onLoginAnswer(step, response);
    if (result != 0) {
        SESSION_LOG(Error, result, "%s step login error", step == 0 ? "first" : "second");
        response->printPacket();
        Infra::setLastError(result);
        Lock lock(m_mutex);
        m_isRefused = true;
        whenLoginFinished(result);
        return true;
    }
    if (step == 0) return false;

    SESSION_LOG(Info, 0, "%s login success.", m_texts.service);
    {
        Lock lock(m_mutex);
        if (isEnding()) return true;
        m_state = loggedIn;
        m_isRefused = false;
        m_heartbeatCredit = kMaxHeartbeatCredit;
        m_reconnectCount = 0;
        ++m_loginCount;
        if (m_connectState == kNone) m_toldState = kConnected;  // login() tells the first one
        m_connectState = kConnected;
        whenLoginFinished(0);
        tellConnectState(lock);
    }
    onLoggedIn();
    return true;
}

// One thread at a time tells the owner, in order, until he knows the latest state.
void ServerSession::tellConnectState(Lock& lock) {
    if (m_isTelling) return;
    m_isTelling = true;
    while (m_toldState != m_connectState) {
        SESSION_LOG(Warn, 0, "%s state changed: %d -> %d.", m_texts.service, m_toldState,
                    m_connectState);
        ConnectState state = m_toldState = m_connectState;
        lock.unlock();
        if (m_connectStateProc) m_connectStateProc(state);
        lock.lock();
    }
    m_isTelling = false;
    m_changed.notify_all();
}

// Every two seconds, on the timer's thread.
void ServerSession::timerProc(unsigned long) {
    if (sendHeartbeat()) {
        resendAllReq();
    } else {
        checkAllReq();
        renewLink();
    }
}

bool ServerSession::sendHeartbeat() {
    {
        Lock lock(m_mutex);
        if (m_state != loggedIn) {
            SESSION_LOG(Warn, 0, "state %d is not connected", m_state);
            return false;
        }
        if (m_heartbeatCredit == 0) {
            SESSION_LOG(Warn, 0, "heartbeat is 0");
            return false;
        }
        --m_heartbeatCredit;
    }
    if (callLater(makeHeartbeat(), {&ServerSession::handleHeartBeat, this}) > 0)
        SESSION_LOG(Debug, 0, "heartbeat to %s success", m_texts.heart);
    else
        SESSION_LOG(Warn, 0, "send heartbeat to %s failed", m_texts.heart);
    return true;
}

void ServerSession::handleHeartBeat(PacketPtr, PacketPtr response) {
    if (!response || !isHeartbeatAnswer(*response)) {
        SESSION_LOG(Warn, 0, "receive heart beat from %s timeout.", m_texts.service);
        return;
    }
    SESSION_LOG(Debug, 0, "receive heart beat from %s ok.", m_texts.service);
    Lock lock(m_mutex);
    m_heartbeatCredit = kMaxHeartbeatCredit;
}

// At a tick without a heartbeat: gives up a link that is silent, or a login that was refused.
void ServerSession::renewLink() {
    Lock lock(m_mutex);
    bool isSilent = m_state == loggedIn && m_heartbeatCredit == 0;  // no new login meanwhile
    if (isSilent || (m_state == loggingIn && m_isRefused)) {
        SESSION_LOG(Warn, 0, "heartbeats all timeout, reset the stream connect.");
        m_state = reconnecting;
        m_isRefused = false;
        std::shared_ptr<CStream> stream = m_stream;
        lock.unlock();
        stream->reset();
        stream.reset();
        lock.lock();
    }
    if (m_state == reconnecting) {
        m_connectState = kDisconnected;
        tellConnectState(lock);
    }
}

}  // namespace Norvale::ZELK
