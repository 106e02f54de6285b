#include "storage/base/net/SockStream.h"

#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <sys/uio.h>

#include <algorithm>
#include <cerrno>
#include <cstring>

#include "platform/infra/Time.h"
#include "storage/base/net/Log.h"
#include "storage/base/net/SockAddrStorage.h"

namespace Norvale::NetFramework {

namespace {

int familyOf(const CSockAddr& address) {
    int type = address.GetType();
    if (type == SOCKADDR_TYPE_STORAGE)
        type = static_cast<const CSockAddrStorage&>(address).GetInputType();
    if (type == SOCKADDR_TYPE_IPV4) return AF_INET;
    if (type == SOCKADDR_TYPE_IPV6) return AF_INET6;
    return AF_UNSPEC;
}

bool wouldBlock() {
    return errno == EINTR || errno == EAGAIN;
}

// A time limit in microseconds for a whole transfer. A negative limit never ends.
class Limit {
  public:
    explicit Limit(int microseconds) : m_limit(microseconds) {}

    bool over() const { return m_limit >= 0 && left() == 0; }

    // Waits until the socket has an event or the limit is over; results as of poll.
    int wait(pollfd& socket) const {
        timespec time{left() / 1000000, left() % 1000000 * 1000};
        return ::ppoll(&socket, 1, m_limit < 0 ? nullptr : &time, nullptr);
    }

  private:
    int64_t left() const {
        auto used = static_cast<int64_t>(Infra::CTime::getCurrentMicroSecond() - m_start);
        return std::max<int64_t>(m_limit - used, 0);
    }

    int64_t m_limit;
    uint64_t m_start = Infra::CTime::getCurrentMicroSecond();
};

}  // namespace

int CSockStream::Connect(const CSockAddr& remote, const CSockAddr* local) {
    int family = familyOf(remote);
    if (family == AF_UNSPEC || (local && familyOf(*local) != family)) {
        NET_ERROR("%s : SockAddr type error", __func__);
        return -1;
    }
    Close();
    m_fd = ::socket(family, SOCK_STREAM | SOCK_CLOEXEC, 0);
    if (m_fd < 0) {
        NET_ERROR("%s : create socket failed! %s", __func__, strerror(errno));
        return -1;
    }
    if (set_block_opt() != 0) return -1;

    sockaddr_storage address{};
    auto* raw = reinterpret_cast<sockaddr*>(&address);
    if (local && ::bind(m_fd, local->GetAddr(raw), local->GetAddrLen()) != 0) {
        NET_ERROR("%s : bind failed! %s", __func__, strerror(errno));
        return -1;
    }
    if (::connect(m_fd, remote.GetAddr(raw), remote.GetAddrLen()) == 0) return 0;
    if (errno == EINPROGRESS || errno == EAGAIN) return 0;
    NET_ERROR("%s : connect faield! %s", __func__, strerror(errno));
    Close();
    return -1;
}

int CSockStream::GetConnectStatus() {
    int error = 0;
    socklen_t length = sizeof error;
    if (::getsockopt(m_fd, SOL_SOCKET, SO_ERROR, &error, &length) != 0) {
        NET_ERROR("%s : getsockopt error, %s", __func__, strerror(errno));
        return -2;
    }
    if (error == 0) return 0;
    NET_ERROR("%s : error: %d", __func__, error);
    errno = error;
    return -2;
}

int CSockStream::Send(const void* data, unsigned length) {
    if (!data) return -1;
    return sendResult(::send(m_fd, data, length, 0), __func__);
}

int CSockStream::WriteV(const iovec* pieces, int count) {
    if (!pieces) return -1;
    return sendResult(::writev(m_fd, pieces, count), __func__);
}

int CSockStream::sendResult(ssize_t sent, const char* caller) {
    if (sent >= 0) return static_cast<int>(sent);
    if (wouldBlock()) return 0;
    if (errno != EPIPE) NET_ERROR("%s : send failed! %s", caller, strerror(errno));
    return -1;
}

int CSockStream::Recv(void* buffer, unsigned length) {
    if (!buffer) return -1;
    return recvResult(::recv(m_fd, buffer, length, 0), __func__);
}

int CSockStream::ReadV(const iovec* pieces, int count) {
    if (!pieces) return -1;
    return recvResult(::readv(m_fd, pieces, count), __func__);
}

int CSockStream::recvResult(ssize_t received, const char* caller) {
    if (received > 0) return static_cast<int>(received);
    if (received == 0) {
        errno = ECONNRESET;
        return -1;
    }
    if (wouldBlock()) return 0;
    if (errno != ECONNRESET) NET_ERROR("%s : recv failed, %s", caller, strerror(errno));
    return -1;
}

int CSockStream::Send_n(const void* data, unsigned length, int timeout) {
    int sent = Send(data, length);
    if (sent < 0) return sent;
    Limit limit(timeout);
    while (static_cast<unsigned>(sent) < length && !limit.over()) {
        pollfd socket{m_fd, POLLOUT | POLLPRI, 0};
        int ready = limit.wait(socket);
        if (ready == 0) return sent;
        if (ready < 0) {
            if (errno == EINTR) continue;
            NET_ERROR("%s : Send_n failed, %s", __func__, strerror(errno));
            return -1;
        }
        if (socket.revents & POLLPRI) {
            NET_ERROR("%s : Send_n error, socket exception!", __func__);
            return -1;
        }
        if (!(socket.revents & (POLLOUT | POLLERR))) return -1;
        ssize_t more = ::send(m_fd, static_cast<const char*>(data) + sent, length - sent, 0);
        if (more >= 0) {
            sent += static_cast<int>(more);
        } else if (!wouldBlock()) {
            NET_ERROR("%s : send error, %s", __func__, strerror(errno));
            return -1;
        }
    }
    return sent;
}

int CSockStream::Recv_n(void* buffer, unsigned length, int timeout) {
    if (!buffer) return -1;
    int received = 0;
    Limit limit(timeout);
    while (static_cast<unsigned>(received) < length && !limit.over()) {
        pollfd socket{m_fd, POLLIN | POLLPRI, 0};
        int ready = limit.wait(socket);
        if (ready == 0) return received;
        if (ready < 0) {
            if (errno == EINTR) continue;
            return -1;
        }
        if (socket.revents & POLLPRI) {
            NET_ERROR("%s : Recv_n error, socket exception!", __func__);
            return -1;
        }
        if (!(socket.revents & (POLLIN | POLLHUP | POLLERR))) return -1;
        ssize_t more = ::recv(m_fd, static_cast<char*>(buffer) + received, length - received, 0);
        if (more > 0) {
            received += static_cast<int>(more);
        } else if (more == 0) {
            return received > 0 ? received : -1;
        } else if (!wouldBlock()) {
            if (errno != ECONNRESET) NET_ERROR("%s : recv error %s", __func__, strerror(errno));
            return -1;
        }
    }
    return received;
}

int CSockStream::SetSockNoDelay(bool on) {
    return setOption(IPPROTO_TCP, TCP_NODELAY, on, __func__);
}
int CSockStream::SetSockKeepAlive(bool on) {
    return setOption(SOL_SOCKET, SO_KEEPALIVE, on, __func__);
}
int CSockStream::SetSockSendBuf(unsigned size) {
    return setOption(SOL_SOCKET, SO_SNDBUF, static_cast<int>(size), __func__);
}
int CSockStream::SetSockRecvBuf(unsigned size) {
    return setOption(SOL_SOCKET, SO_RCVBUF, static_cast<int>(size), __func__);
}
int CSockStream::GetSockSendBuf() {
    return getOption(SO_SNDBUF, __func__);
}
int CSockStream::GetSockRecvBuf() {
    return getOption(SO_RCVBUF, __func__);
}

int CSockStream::setOption(int level, int option, int value, const char* caller) {
    if (::setsockopt(m_fd, level, option, &value, sizeof value) == 0) return 0;
    NET_ERROR("%s : setsockopt failed! %s", caller, strerror(errno));
    return -1;
}

int CSockStream::getOption(int option, const char* caller) {
    int value = 0;
    socklen_t length = sizeof value;
    if (::getsockopt(m_fd, SOL_SOCKET, option, &value, &length) == 0) return value;
    NET_ERROR("%s : getsockopt failed! %s", caller, strerror(errno));
    return -1;
}

}  // namespace Norvale::NetFramework
