#include <utility>

#include "storage/protocol/runtime/Assert.h"
#include "storage/protocol/runtime/Log.h"
#include "storage/protocol/runtime/TimerWheel.h"
#include "storage/protocol/transport/StreamCore.h"

namespace Norvale::ZELK {

using namespace NetFramework;

namespace {

constexpr int kSlotsToReconnect = 2;

template <typename Address>
void copyAddr(const Address& from, CSockAddrStorage& to) {
    char text[64];
    to.SetAddr(from.GetIpStr(text, sizeof text), from.GetPort());
}

// An address of another kind leaves `to` unset; the connection attempt then fails.
void getSockAddr(const CSockAddr& from, CSockAddrStorage& to) {
    switch (from.GetType()) {
        case SOCKADDR_TYPE_IPV4:
            return copyAddr(static_cast<const CSockAddrIPv4&>(from), to);
        case SOCKADDR_TYPE_IPV6:
            return copyAddr(static_cast<const CSockAddrIPv6&>(from), to);
        case SOCKADDR_TYPE_STORAGE:
            to = static_cast<const CSockAddrStorage&>(from);
    }
}

}  // namespace

CStreamCore::~CStreamCore() {
    if (m_timer_id != 0) CTimer::internalInstance()->detach(m_timer_id, true);
}

// Calls a procedure of the owner. False when the connection or the state is another afterwards.
template <typename Call>
bool CStreamCore::callOwner(Lock& lock, Call call) {
    unsigned attempt = m_attempt;
    int state = m_state;
    lock.unlock();
    call();
    lock.lock();
    return m_attempt == attempt && m_state == state;
}

int CStreamCore::setAutoReconnect(int count, const LoginProc& loginReqProc,
                                  const LoginProc& loginRspProc) {
    if (loginReqProc.empty() || loginRspProc.empty()) return 0;
    Lock lock(m_mutex);
    m_reconnect_count = count;
    m_login_req_proc = loginReqProc;
    m_login_rsp_proc = loginRspProc;
    return 1;
}

int CStreamCore::setConnectOption(uint32_t timeoutMs, bool sync) {
    Lock lock(m_mutex);
    if (m_state != StreamStateInit) return 0;
    m_connect_timeout = timeoutMs;
    m_sync_connect = sync;
    return 1;
}

int CStreamCore::setSendBufSize(uint32_t size) {
    Lock lock(m_mutex);
    m_send_buf_size = size;
    if (m_conn) m_conn->setSendBufSize(size);
    return 1;
}

int CStreamCore::setRecvBufSize(uint32_t size) {
    Lock lock(m_mutex);
    m_recv_buf_size = size;
    if (m_conn) m_conn->setRecvBufSize(size);
    return 1;
}

int CStreamCore::setNoDelay(bool on) {
    Lock lock(m_mutex);
    m_no_delay = on;
    if (m_conn) m_conn->setNoDelay(on);
    return 1;
}

int CStreamCore::connect(const StateProc& stateProc, const CSockAddr* remote,
                         const CSockAddr* local) {
    if (stateProc.empty() || !remote) return -1;
    auto self = shared_from_this();
    Lock lock(m_mutex);
    if (m_state != StreamStateInit || m_conn) {
        zelkLogError("#%d,CStreamCore::connect %d error, can not connect again!\n", 0, __LINE__);
        return -1;
    }
    getSockAddr(*remote, m_remote_addr);
    if (local) {
        m_local_addr = std::make_unique<CSockAddrStorage>();
        getSockAddr(*local, *m_local_addr);
    }
    m_state_proc = stateProc;
    if (initConnection(lock, false)) return 0;

    zelkLogError("#%d,CStreamCore::connect %d error, init connection error!\n", 0, __LINE__);
    if (m_state != StreamStateClosing && m_state != StreamStateClosed) {
        m_state = StreamStateLinkError;  // until close()
        m_state_proc = {};
    }
    return -1;
}

bool CStreamCore::initConnection(Lock& lock, bool reconnect) {
    if (m_reconnect_count > 0) --m_reconnect_count;
    m_init_step = 0;
    newConnection();
    bool sync = m_sync_connect && !reconnect;
    if (m_conn->setConnectOption(m_connect_timeout, sync) != 1 ||
        m_conn->setSendBufSize(m_send_buf_size) != 1 ||
        m_conn->setRecvBufSize(m_recv_buf_size) != 1 || m_conn->setNoDelay(m_no_delay) != 1 ||
        m_conn->connect(&m_remote_addr, m_local_addr.get()) != 0)
        return false;
    if (sync) return handleConnected(lock, false);
    m_state = StreamStateConnecting;
    attachTimer();
    return true;
}

void CStreamCore::newConnection() {
    m_conn = std::make_unique<CConnection>(StateProc(&CStreamCore::connStateProc, this));
    m_self = shared_from_this();
    ++m_attempt;
}

void CStreamCore::attachTimer() {
    if (m_timer_id != 0) return;
    m_timer_id = CTimer::internalInstance()->attach({&CStreamCore::timeSlotProc, this});
}

void CStreamCore::connStateProc(int event, Packet packet) {
    auto self = shared_from_this();
    Lock lock(m_mutex);
    bool ending = m_state == StreamStateClosing || m_state == StreamStateLinkError;
    if (ending && event != ConnPacket && event != ConnClosed) return;  // it crossed the end
    switch (event) {
        case ConnConnected:
            handleConnected(lock, true);
            break;
        case ConnPacket:
            if (m_state == StreamStateSessionInit)
                handleLoginPacket(lock, packet);
            else
                handlePktArrive(lock, packet);
            break;
        case ConnDisconnected:
            handleLinkError(lock, true);
            break;
        case ConnClosed:
            handleConnClosed(lock);
            break;
        case ConnWritable:
            sendPkt();
            break;
        default:
            ZELK_ASSERT(false);
    }
}

bool CStreamCore::handleConnected(Lock& lock, bool raise) {
    zelkLogInfo("CStreamCore::handleConnected %d, current state:%d\n", __LINE__, m_state);
    m_state = StreamStateConnected;
    if (raise) {
        auto tell = [proc = m_state_proc] { proc(StreamConnected, nullptr); };
        if (!callOwner(lock, tell)) return false;
    }
    return !hasLogin() || sendLoginRequest(lock, raise);
}

bool CStreamCore::sendLoginRequest(Lock& lock, bool raise) {
    Packet request;
    auto make = [&, proc = m_login_req_proc, step = m_init_step] { proc(step, request); };
    if (!callOwner(lock, make)) return false;
    if (!request) {
        zelkLogInfo("CStreamCore::sendLoginRequest %d, session init step:%d get req error!\n",
                    __LINE__, m_init_step);
        zelkLogFatal("Assert fail:%s, file %s, function %s, line %d\n", "0", __FILE_NAME__,
                     __func__, __LINE__);
    }
    m_state = StreamStateSessionInit;
    if (!request || m_conn->send(request) < 1) {
        handleLinkError(lock, raise);
        return false;
    }
    m_init_slots = m_connect_timeout / kSlotMs + 1;
    attachTimer();
    return true;
}

void CStreamCore::handleLoginPacket(Lock& lock, const Packet& packet) {
    bool complete = false;
    auto examine = [&, proc = m_login_rsp_proc, step = m_init_step, answer = packet]() mutable {
        complete = proc(step, answer);
    };
    if (!callOwner(lock, examine)) return;
    if (complete) {
        m_state = StreamStateSessionRunning;
        retry();
    } else {
        ++m_init_step;
        sendLoginRequest(lock, true);
    }
}

void CStreamCore::handleLinkError(Lock& lock, bool raise) {
    zelkLogInfo("CStreamCore::handleLinkError %d, current state:%d\n", __LINE__, m_state);
    m_state = StreamStateLinkError;
    if (raise) {
        auto tell = [proc = m_state_proc] { proc(StreamLinkError, nullptr); };
        bool same = callOwner(lock, tell);
        zelkLogInfo("CStreamCore::handleLinkError %d, after call back function current state:%d\n",
                    __LINE__, m_state);
        if (!same) return;
    }
    if (m_reconnect_count != 0) closeConnection(lock);
}

// The closed handling follows on the reactor's thread, or here when there is no reactor.
void CStreamCore::closeConnection(Lock& lock) {
    m_state = StreamStateClosing;
    if (!m_conn->close()) handleConnClosed(lock);
}

void CStreamCore::handleConnClosed(Lock& lock) {
    zelkLogInfo("CStreamCore::handleConnClosed %d, current state:%d\n", __LINE__, m_state);
    m_conn.reset();
    m_self.reset();
    m_state = StreamStateClosed;
    if (m_user_closed) {
        closeForGood(lock);
    } else if (m_reconnect_count != 0) {
        attachTimer();
        m_reconnect_wait = kSlotsToReconnect;
    }
}

void CStreamCore::closeForGood(Lock& lock) {
    std::map<uint32_t, CallPktNode> calls = std::exchange(m_call_map, {});
    std::deque<CallPktNode> waiting = std::exchange(m_send_list, {});
    long timerId = std::exchange(m_timer_id, 0);
    callOwner(lock, [&, proc = m_state_proc] {
        if (timerId != 0) CTimer::internalInstance()->detach(timerId, true);
        for (auto& [sequence, node] : calls) node.responseProc(node.packet, nullptr);
        for (CallPktNode& node : waiting)
            if (!node.responseProc.empty()) node.responseProc(node.packet, nullptr);
        if (!proc.empty()) proc(StreamClosed, nullptr);
    });
}

void CStreamCore::close() {
    auto self = shared_from_this();
    Lock lock(m_mutex);
    bool first = !std::exchange(m_user_closed, true);
    if (m_state == StreamStateClosing) {
        // Ends in the final close, which is left to do here when the reactor has gone meanwhile.
        if (!m_conn->close()) handleConnClosed(lock);
        return;
    }
    if (m_state == StreamStateClosed && !first) return;
    // A connection that never connects brings the final close to the reactor's thread.
    if (!m_conn) newConnection();
    closeConnection(lock);
}

void CStreamCore::reset() {
    auto self = shared_from_this();
    Lock lock(m_mutex);
    if (m_conn && m_state != StreamStateClosing) closeConnection(lock);
}

void CStreamCore::timeSlotProc(long) {
    auto self = weak_from_this().lock();
    if (!self) return;  // the destructor waits for this pass
    Lock lock(m_mutex);
    if (m_user_closed) return;
    if (m_state == StreamStateClosed && m_reconnect_wait > 0 && --m_reconnect_wait == 0) {
        if (!initConnection(lock, true)) {
            if (m_reconnect_count == 0)
                m_state = StreamStateLinkError;
            else
                closeConnection(lock);
        }
        zelkLogInfo("CStreamCore::timeSlotProc %d, current state:%d\n", __LINE__, m_state);
    } else if (m_state == StreamStateSessionInit && --m_init_slots == 0) {
        zelkLogWarn("#%d,CStream::timeSlotProc %d, session init timeout, step:%d\n", 0, __LINE__,
                    m_init_step);
        handleLinkError(lock, true);
    }
    if (!m_user_closed) expireCalls(lock);
}

}  // namespace Norvale::ZELK
