#include "storage/protocol/transport/Connection.h"

#include <algorithm>
#include <cerrno>
#include <climits>
#include <utility>

#include "storage/base/net/Event.h"
#include "storage/base/net/SockAddrStorage.h"
#include "storage/protocol/runtime/Log.h"

namespace Norvale::ZELK {

using namespace NetFramework;
using Infra::CGuard;

namespace {

constexpr uint32_t kMinSendSize = 16384;
constexpr int kNoEvent = -1;

constexpr uint32_t kMaxTimeout = INT_MAX / 1000;  // milliseconds, given in microseconds
constexpr uint32_t kReactorGone = 1000;           // a time-out so late will not come any more

}  // namespace

CConnection::CConnection(const StateProc& stateProc)
    : m_stateProc(stateProc), m_recvSize(m_parser.getLength()) {}

void CConnection::raise(int event, const Packet& packet) {
    if (event != kNoEvent) m_stateProc(event, packet);
}

int CConnection::setConnectOption(uint32_t timeoutMs, bool sync) {
    CGuard guard(m_mutex);
    if (m_state != connInit || m_sock.IsValid()) return 0;
    m_connectTimeout = timeoutMs;
    m_syncConnect = sync;
    return 1;
}

int CConnection::setSendBufSize(uint32_t size) {
    CGuard guard(m_mutex);
    m_sendSize = std::max(size, kMinSendSize);
    if (m_sock.IsValid()) m_sock.SetSockSendBuf(m_sendSize);
    return 1;
}

int CConnection::setRecvBufSize(uint32_t size) {
    CGuard guard(m_mutex);
    m_recvSize = size;
    if (!m_sock.IsValid() || applyRecvSize()) return 1;
    zelkLogWarn("#%d,CConnection::setRecvBufSize %d error!\n", 0, __LINE__);
    return 0;
}

int CConnection::setNoDelay(bool on) {
    CGuard guard(m_mutex);
    m_noDelay = on;
    if (m_sock.IsValid()) m_sock.SetSockNoDelay(on);
    return 1;
}

bool CConnection::applyRecvSize() {
    if (m_sock.SetSockRecvBuf(m_recvSize) != 0) return false;
    if (int reported = m_sock.GetSockRecvBuf(); reported > 0) m_recvSize = reported;
    return true;
}

int CConnection::connect(const CSockAddr* remote, const CSockAddr* local) {
    if (!remote) return -1;
    uint32_t timeout;
    {
        CGuard guard(m_mutex);
        recordRemote(*remote);
        if (m_state != connInit || m_sock.IsValid()) {
            zelkLogWarn(
                "#%d,CConnection::connect %d error, the sock is valid or state is not connInit, "
                "remote ip:%s, remote port:%d!\n",
                0, __LINE__, m_remoteIp, m_remotePort);
            return -1;
        }
        if (m_sock.Connect(*remote, local) != 0) {
            zelkLogError("#%d,CConnection::connect %d, connect error!\n", 0, __LINE__);
            return -1;
        }
        m_state = connConnecting;
        timeout = std::min(m_connectTimeout, kMaxTimeout);
        if (RegisterSock(m_sock, kSockOutput | kSockException, static_cast<int>(timeout) * 1000)) {
            m_sock.Close();
            m_state = connDisconnected;
            errno = ECANCELED;  // no reactor
            return -1;
        }
        if (!m_syncConnect) return 0;
    }
    // A handler ends the wait, also after the time-out, unless the reactor ends before.
    if (timeout == 0)
        m_connectDone.pend();
    else
        m_connectDone.pend(timeout + kReactorGone);
    CGuard guard(m_mutex);
    if (m_state == connConnecting) linkBroken();
    if (m_state == connConnected) return 0;
    errno = m_connectError;
    return -1;
}

int CConnection::attach(CSockStream& sock) {
    CGuard guard(m_mutex);
    if (m_state != connInit || !sock.IsValid()) {
        zelkLogWarn(
            "#%d,CConnection::attach %d error, the sock is valid or state is not connInit!\n", 0,
            __LINE__);
        return -1;
    }
    m_sock.Attach(sock.Detach());
    CSockAddrStorage remote;
    if (m_sock.GetRemoteAddr(&remote) == 0) recordRemote(remote);
    m_sock.SetSockNoDelay(m_noDelay);
    m_state = connConnected;
    if (RegisterSock(m_sock, kSockInput | kSockException, 0) == 0) return 0;
    m_sock.Close();
    m_state = connDisconnected;
    return -1;
}

void CConnection::recordRemote(const CSockAddr& remote) {
    switch (remote.GetType()) {
        case SOCKADDR_TYPE_IPV4:
            return recordText(static_cast<const CSockAddrIPv4&>(remote));
        case SOCKADDR_TYPE_IPV6:
            return recordText(static_cast<const CSockAddrIPv6&>(remote));
        case SOCKADDR_TYPE_STORAGE:
            return recordText(static_cast<const CSockAddrStorage&>(remote));
    }
}

template <typename Address>
void CConnection::recordText(const Address& remote) {
    remote.GetIpStr(m_remoteIp, sizeof m_remoteIp);
    m_remotePort = remote.GetPort();
}

void CConnection::dropSocket() {
    if (!m_sock.IsValid()) return;
    RemoveSock(m_sock);
    m_sock.Close();
}

bool CConnection::close() {
    {
        CGuard guard(m_mutex);
        if (m_state == connClosed) return true;
        m_state = connClosing;
    }
    return Close();
}

int CConnection::handle_close(CNetHandler*) {
    {
        std::deque<Queued> dropped;
        CGuard guard(m_mutex);
        dropSocket();
        if (m_state == connConnecting) m_connectError = ECANCELED;
        if (m_syncConnect) m_connectDone.post();
        dropped.swap(m_sendList);
        m_queuedBytes = 0;
        m_state = connClosed;
    }
    StateProc stateProc = m_stateProc;
    stateProc(ConnClosed, nullptr);  // may delete this connection
    return 0;
}

int CConnection::handle_exception(int fd) {
    handle_input(fd);  // what the peer sent before the link broke
    int event = kNoEvent;
    {
        CGuard guard(m_mutex);
        if (!isMine(fd)) return 0;
        if (m_state == connConnecting) {
            if (m_sock.GetConnectStatus() != 0) m_connectError = errno;
            zelkLogWarn("#%d,CConnection::handle_exception %d, %p connect to:%s exception!\n", 0,
                        __LINE__, static_cast<void*>(this), m_remoteIp);
        }
        event = linkBroken();
    }
    raise(event);
    return 0;
}

int CConnection::handle_output_timeout(int fd) {
    int event = kNoEvent;
    {
        CGuard guard(m_mutex);
        if (!isMine(fd) || m_state != connConnecting) return -1;
        zelkLogWarn("#%d,CConnection::handle_output_timeout %d, %p connect to:%s timeout!\n", 0,
                    __LINE__, static_cast<void*>(this), m_remoteIp);
        event = linkBroken();
    }
    raise(event);
    return -1;
}

// The end of a connect or of a link. Returns the event to raise: none when connect() waits for
// the outcome or the owner has closed the connection.
int CConnection::linkBroken() {
    dropSocket();
    bool waited = m_syncConnect && m_state == connConnecting;
    bool known = m_state != connConnecting && m_state != connConnected;
    if (!known) m_state = connDisconnected;
    if (waited) m_connectDone.post();
    return waited || known ? kNoEvent : ConnDisconnected;
}

int CConnection::handle_output(int fd) {
    int event = kNoEvent;
    int result = -1;
    {
        CGuard guard(m_mutex);
        if (!isMine(fd)) return -1;
        if (m_state == connConnecting)
            event = finishConnect();
        else if (m_state == connConnected)
            result = writeQueued(event);
    }
    raise(event);
    return result;
}

int CConnection::finishConnect() {
    if (m_sock.GetConnectStatus() != 0) {
        m_connectError = errno;
        zelkLogWarn("#%d,CConnection::finishConnect %d, %p connect to:%s error!\n", 0, __LINE__,
                    static_cast<void*>(this), m_remoteIp);
        return linkBroken();
    }
    m_state = connConnected;
    m_sock.SetSockNoDelay(m_noDelay);
    m_sock.SetSockSendBuf(m_sendSize);
    applyRecvSize();
    UnregisterSock(m_sock, kSockOutput);
    RegisterSock(m_sock, kSockInput, 0);
    if (!m_syncConnect) return ConnConnected;
    m_connectDone.post();
    return kNoEvent;
}

}  // namespace Norvale::ZELK
